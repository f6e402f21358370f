import { pelloController } from '../../HardwareInterface/controllers/OrvanePelloController';
import { createRemoteSession } from './remoteSession';

/** One for the page: the choices are still there when the Drive tab is shown again. */
export const session = createRemoteSession(pelloController);
