/** A stand-in for the drone's controller, with the drone on the floor beside it. */
import { PYTHON_VM_FILE, VID } from '../../packages/device-link/protocol/values';
import { Brain, type BrainOptions } from './brain';
import { fitCamera } from './camera';

export class DroneController extends Brain {
  isFlying = false;

  constructor(options?: BrainOptions) {
    super('FlennController', options);
    fitCamera(this, true);
    this.volumes.put({ vid: VID.FLENN_VM, name: PYTHON_VM_FILE, bytes: new Uint8Array(1) });
  }

  override hearCall(call: string): void {
    if (/^Drone\.take_off\(/.test(call)) this.isFlying = true;
    if (/^Drone\.land\(/.test(call)) this.isFlying = false;
  }

  /** However a program ends, the controller brings the drone down. */
  override stop(): void {
    super.stop();
    this.isFlying = false;
  }
}
