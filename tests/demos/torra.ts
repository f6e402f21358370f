import { startControllerDemo } from './controllerDemo';

startControllerDemo({ type: 'Torra' });
