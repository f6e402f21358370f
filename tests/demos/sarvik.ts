import { startControllerDemo } from './controllerDemo';

startControllerDemo({ type: 'Sarvik', name: 'Sunny' });
