import { inPage, type Peer } from '../visit';
import type { DeskOptions } from '.';

/** For browser tests: `visit({ line, peers: [controllerOnDesk({ type: 'Torra' })] })`. In the page it is `window.desk`. */
export const controllerOnDesk = (deskOptions: DeskOptions = {}): Peer =>
  inPage(new URL('./inPage.ts', import.meta.url), { deskOptions });
