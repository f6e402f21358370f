import { BlockEditor } from '../../BlockEditorAccess';
import { type Argument, defineBlocks, row, value } from '../defineBlocks';

/** Messages are variables of a kind of their own: renaming one renames it in every block. */
const message: Argument = () => ({
  type: 'field_variable',
  name: 'BROADCAST_OPTION',
  variableTypes: [BlockEditor.BROADCAST_MESSAGE_VARIABLE_TYPE],
  defaultType: BlockEditor.BROADCAST_MESSAGE_VARIABLE_TYPE,
  variable: BlockEditor.Msg.DEFAULT_BROADCAST_MESSAGE_NAME_SARVIK,
});

export function createCommonEventBlocks(): void {
  defineBlocks(
    'event',
    [
      row.hat('events_when_started'),
      // Only a typed-in amount fits: a timer's time is known before the program runs.
      row.hat('events_when_timer', value('AMOUNT', 'NumberOnly')),
      row.hat('events_when_broadcasted', message),
      row.statement('events_broadcast', message),
      row.statement('events_broadcast_and_wait', message),
    ],
    'com_',
  );
  defineBlocks(null, [
    {
      type: 'event_broadcast_menu',
      shape: 'plainText',
      args: [message],
      textKey: '',
      style: 'event_blocks',
      output: 'BROADMENU',
    },
  ]);
}
