/** The whole block set of the simulator edition. */
import { BlockEditor } from '../../BlockEditorAccess';
import { variablesPrefixOf } from '../aliases';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { createTimerBlocks } from '../Common/Common_Timer';
import { setVariableHooks } from '../Common/variableHooks';
import { pressedOrReleased } from '../Controllers/events';
import { defineBlocks, dropdown, numberInput, row } from '../defineBlocks';
import { createKeldaBlocks } from '../Kelda/Kelda_Blocks';
import { createMiboBlocks } from '../Mibo/Mibo_Blocks';
import { createDrivetrainBlocks } from './PG_Drivetrain';
import { PG_Dropdown as lists } from './PG_Dropdown';
import { createLooksBlocks } from './PG_Looks';
import { createSensingBlocks } from './PG_Sensing';

const { statement, hat } = row;

/** The playground's variables and lists hold numbers only. Its other variable blocks are the common ones. */
export function createpgVariableBlocks(): void {
  // Each type is paired with the name of the input to restrict. The name must match the one the
  // common block gives it, or the check is never set.
  for (const [type, socket] of [
    ['pg_variables_set_variable', 'VALUE'],
    ['pg_variables_set_item_of_array', 'ITEM'],
  ] as const) {
    // The earlier definition has to be held before the next statement replaces it. Looking it up
    // inside `init` would find the new one, and `init` would call itself without end.
    const common = BlockEditor.Blocks[type];
    BlockEditor.Blocks[type] = {
      init() {
        // The inputs exist only after the common `init` has built them on this very block, hence
        // `call(this)` and hence its place ahead of `getInput`.
        common?.init.call(this);
        this.getInput(socket)?.setCheck('Number');
      },
    };
  }
  setVariableHooks(variablesPrefixOf('pg'));
}

function createActionBlocks(): void {
  defineBlocks('actions', [
    statement('pg_actions_interact_with_minerals', dropdown('ACTION', lists.foodActions)),
    statement('pg_actions_interact_with_enemy'),
    statement('pg_actions_standby', numberInput('AMOUNT')),
    statement('pg_magnet_set_magnet_state', dropdown('ACTION', lists.magnetStates)),
  ]);
  defineBlocks('sound', [statement('pg_sounds_play_sound', dropdown('SOUND', lists.sounds))]);
}

function createEventsBlocks(): void {
  const eye = dropdown('OPTICAL', lists.opticalSensorList);
  defineBlocks('event', [
    hat('pg_events_when_bumper', dropdown('BUMPER', lists.bumperList), pressedOrReleased),
    hat('pg_events_optical_detect_object', eye, dropdown('OPTIONS', lists.eyeEvents)),
    hat('pg_events_when_under_attack'),
    hat('pg_events_when_level_up'),
  ]);
}

/** The Tallyrun robots use Kelda's and Mibo's blocks. The playground's own come last: their variable hooks are the ones that stay. */
export function createPGBlocks(): void {
  createKeldaBlocks();
  createMiboBlocks();
  createCommonBlocks('pg', { watchVariables: true });
  createTimerBlocks();
  createDrivetrainBlocks();
  createActionBlocks();
  createEventsBlocks();
  createLooksBlocks();
  createSensingBlocks();
  // Wraps whatever is registered under its two types at this moment, so it must follow the call
  // that registers the common variable blocks. Run earlier, it would find nothing to wrap, and the
  // later definitions would replace its number check.
  createpgVariableBlocks();
}
