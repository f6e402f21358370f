import { startControllerDemo } from './controllerDemo';

startControllerDemo({ type: 'FlennController' });
