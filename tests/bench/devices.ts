/*
 * Adds devices to the robot of the running block editor, and for motors counts how often the
 * toolbox is set meanwhile. Both functions end only after a pause of four debounce times, so that
 * a delayed refresh still falls within the call.
 */
import { getCurrentMainController } from '../../src/BlockEditor/BlockEditorController';
import { REFRESH_DEBOUNCE_MS } from '../../src/toolboxController';
import { addDevice } from '../robots/configured';

const atRest = () => new Promise((resolve) => setTimeout(resolve, 4 * REFRESH_DEBOUNCE_MS));

export async function addMotors(names: string[]): Promise<number> {
  const controller = getCurrentMainController();
  if (!controller) throw new Error('there is no block editor');
  // A refresh that is still pending from before would otherwise be counted as the motors' own.
  await atRest();
  let rebuilds = 0;
  const setToolbox = controller.setToolbox.bind(controller);
  // Replaced on this one controller; the bound original still does the work.
  controller.setToolbox = (toolbox) => {
    rebuilds += 1;
    setToolbox(toolbox);
  };
  for (const [index, name] of names.entries()) {
    addDevice('Motor', [index + 1], { name, setting: { fwd: `${name} up`, rev: `${name} down` } });
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  await atRest();
  return rebuilds;
}

/** What the controller's program of the bench names. Blocks of devices that are missing are switched off, and make no code. */
export async function addDevices(): Promise<void> {
  addDevice('Drivetrain', [1, 2], { name: 'Drivetrain', setting: { gyroType: 'none' } });
  for (const [index, name] of ['Lift', 'Claw'].entries()) addDevice('Motor', [index + 3], { name });
  await atRest();
}
