import { isAsked, startControllerDemo, wheeled } from './controllerDemo';

// With "?first" at the end of the page's address the brain is one of the first generation.
startControllerDemo({ type: isAsked('first') ? 'Mibo' : 'Mibo2' }, wheeled);
