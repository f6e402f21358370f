/** File > New project offers the arm beside the brain. Its stand-in is on the desk too, and has an update waiting. */
import { appState } from '../../src/AppInfo';
import { showArmCard } from './armCard';
import { startControllerDemo } from './controllerDemo';

startControllerDemo({ type: 'Torra', arm: {} });
window.desk.server.publish({ product: 'WENDAL', firmware: [1, 0, 0, 32] });
window.desk.server.publish({ product: 'WENDAL', firmware: [1, 2, 0, 0] });
showArmCard(window.desk.arm!, () => appState.getAppState().hardwareTarget === 'arm');
