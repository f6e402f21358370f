/** A sign in the corner of a workspace: its values are being sent to the monitor. */
import { Blockly } from './library';

declare module 'blockly/core' {
  interface WorkspaceSvg {
    showMonitorIcon(): void;
    hideMonitorIcon(): void;
  }
}

const className = 'shows_monitor_icon';
const { prototype } = Blockly.WorkspaceSvg;

prototype.showMonitorIcon = function () {
  this.getInjectionDiv().classList.add(className);
};
prototype.hideMonitorIcon = function () {
  this.getInjectionDiv().classList.remove(className);
};
