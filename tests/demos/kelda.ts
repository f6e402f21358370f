import { startControllerDemo } from './controllerDemo';

startControllerDemo({ type: 'Kelda' });
