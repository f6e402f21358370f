/** File > New project offers the arm beside the brain. Its stand-in is on the desk too. */
import { appState } from '../../src/AppInfo';
import { showArm } from './arm';
import { isAsked, startControllerDemo, wheeled } from './controllerDemo';

const isForArm = () => appState.getAppState().hardwareTarget === 'arm';
// Nobody sees a list of ports here. The arm's right one is chosen at once.
startControllerDemo(
  { type: 'Torra', arm: { userPortFirst: true } },
  { ...wheeled, isThere: () => !isForArm() },
);
window.desk.server.publish({ product: 'WENDAL', firmware: [1, 0, 0, 32] });
if (isAsked('update')) window.desk.server.publish({ product: 'WENDAL', firmware: [1, 2, 0, 0] });
showArm(window.desk.arm!, isForArm);
