import { startControllerDemo } from './controllerDemo';

// With "?first" at the end of the page's address the brain is one of the first generation.
startControllerDemo({ type: new URLSearchParams(location.search).has('first') ? 'Mibo' : 'Mibo2' });
