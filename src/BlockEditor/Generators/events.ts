/** The hats and messages that every line has, in any language. */
import { variableIn } from './common';
import { type GeneratorRow, hat, milliseconds, type Slot, statement, type Template, value } from './rows';

const message: Slot = (block, _name, generator) =>
  generator.getVariableName(variableIn(block, 'BROADCAST_OPTION').getId());

/** The start hat, and all about messages. The two texts follow a message's name. */
export const messageRows = (broadcast: string, broadcastAndWait: string): GeneratorRow[] => [
  hat(['events_when_started', 'event_started'], { kind: 'started' }),
  hat('events_when_broadcasted', { kind: 'user', name: '{message}' }, { message }),
  statement('events_broadcast', `{message}${broadcast}`, { message }),
  statement('events_broadcast_and_wait', `{message}${broadcastAndWait}`, { message }),
  value('event_broadcast_menu', '{message}', 'ATOMIC', { message }),
];

export const timerHat = (types: string | string[], event: Template, name = 'event_timer'): GeneratorRow =>
  hat(types, { name, event, argument: '{AMOUNT}' }, { AMOUNT: milliseconds });
