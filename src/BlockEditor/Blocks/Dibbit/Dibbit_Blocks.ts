/** The whole block set of the Dibbit floor robot. */
import { createCommentBlock } from '../Common/Common_Comment';
import { createCommonConsoleBlocks } from '../Common/Common_Console';
import { createCommonControlBlocks } from '../Common/Common_Control';
import { createCommonEventBlocks } from '../Common/Common_Events';
import { createCommonListBlocks } from '../Common/Common_Lists';
import { createCommonOperatorBlocks } from '../Common/Common_Operators';
import { variableAliases } from '../Common/variableHooks';
import { defineAliases, defineBlocks, dropdown, row } from '../defineBlocks';
import { createToolbox } from './Dibbit_Toolbox';
import { createActionBlocks } from './Orvane_Dibbit_Action';
import { createDrivetrainBlocks } from './Orvane_Dibbit_Drivetrain';
import { buttons } from './Orvane_Dibbit_Dropdown';
import { createSensingBlocks } from './Orvane_Dibbit_Sensing';
import { createSoundsBlocks } from './Orvane_Dibbit_Sounds';
import { createOrvaneDibbitVariableBlocks, variablesPrefix } from './Orvane_Dibbit_Variables';

/** The line's names for common blocks; the common name follows where it is not the part after "dibbit_". */
const aliases = Object.fromEntries(
  (
    [
      ['events_when_started'],
      ['events_when_timer'],
      ['events_when_broadcasted'],
      ['events_broadcast'],
      ['events_broadcast_and_wait'],
      ['control_wait'],
      ['control_repeat'],
      ['control_forever'],
      ['control_if'],
      ['control_if_else'],
      ['control_if_elseif_else'],
      ['control_wait_until'],
      ['control_repeat_until'],
      ['control_while'],
      ['control_break'],
      ['control_stop_project'],
      ['operator_math'],
      ['operator_random', 'mibo_operator_random'],
      ['operator_comparison'],
      ['operator_range'],
      ['operator_logic'],
      ['operator_not'],
      ['operator_round', 'mibo_operator_round'],
      ['operator_remainder', 'mibo_operator_remainder'],
      ['operator_remainder_image'],
      ['operator_function'],
      ['operator_function_atan2'],
      ['operator_join'],
      ['operator_find'],
      ['operator_length'],
      ['operator_contains'],
      ['operator_convert'],
      ['console_print'],
      ['console_next_row'],
      ['console_clear'],
      ['console_set_print_precision'],
      ['console_set_font_color'],
    ] satisfies ([string] | [string, string])[]
  ).map(([name, common = name]) => [`dibbit_${name}`, common]),
);

/** Registers every type, the palette and the variable hooks. Done again, it replaces them. */
export function createDibbitBlocks(): void {
  createCommonConsoleBlocks();
  createCommonControlBlocks();
  createCommonEventBlocks();
  createCommonOperatorBlocks();
  createCommonListBlocks();
  defineAliases({ ...aliases, ...variableAliases(variablesPrefix, true) });

  createActionBlocks();
  createDrivetrainBlocks();
  createSensingBlocks();
  createSoundsBlocks();
  createOrvaneDibbitVariableBlocks();
  defineBlocks('event', [row.hat('dibbit_events_when_button', dropdown('BUTTONS', buttons))]);
  createCommentBlock('dibbit_other_comment');
  createToolbox();
}
