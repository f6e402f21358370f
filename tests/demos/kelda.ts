/*
 * Starts the controller demo for `Kelda` with the shared `wheeled` settings.
 */
import { startControllerDemo, wheeled } from './controllerDemo';

startControllerDemo({ type: 'Kelda' }, wheeled);
