/** File > New project offers the arm beside the brain. Its stand-in is on the desk too. */
import { appState } from '../../src/AppInfo';
import { showArmCard } from './armCard';
import { isAsked, startControllerDemo } from './controllerDemo';

const brainCard = startControllerDemo({ type: 'Torra', arm: {} });
window.desk.server.publish({ product: 'WENDAL', firmware: [1, 0, 0, 32] });
if (isAsked('update')) window.desk.server.publish({ product: 'WENDAL', firmware: [1, 2, 0, 0] });
showArmCard(window.desk.arm!, brainCard, () => appState.getAppState().hardwareTarget === 'arm');
