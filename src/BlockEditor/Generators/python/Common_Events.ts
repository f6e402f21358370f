/*
 * Turns messages, timers and controller events into Python handlers. Each row pairs a handler with
 * the event that it listens to, and the timer rows differ only in where a robot keeps its timer.
 */
import { isForArm } from '../../../AppInfo';
import { BlockEditor } from '../../BlockEditorAccess';
import { messageRows, timerHat } from '../events';
import { defineGenerators, field, hat } from '../rows';
import { lowerCaseFirstLetter } from './Common_Helpers';

/**
 * Changes the first letter only: `LeftUp` would become `leftUp`. Handler name and event both use
 * it, so they stay in step.
 */
const member = field(lowerCaseFirstLetter);

export function defineCommonEventBlocksToPython(): void {
  defineGenerators(BlockEditor.Python, [
    ...messageRows('.broadcast()', '.broadcast_and_wait()'),
    timerHat('events_when_timer', () => (isForArm() ? 'brain.timer_event' : 'brain.timer.event')),
    timerHat('pg_events_when_timer', 'brain.timer_event'),
    // These robots have no brain: their timer stands alone.
    timerHat(['pello_events_when_timer', 'sarvik_logic_when_timer', 'flenn_logic_when_timer'], 'timer.event'),
    hat(
      'events_when_controller_button',
      { name: 'controller{BUTTON}_{EVENTTYPE}', event: 'controller.{BUTTON}.{EVENTTYPE}' },
      { BUTTON: member },
    ),
    hat(
      'events_when_controller_axis',
      { name: 'controller_{AXIS}_changed', event: 'controller.{AXIS}.changed' },
      { AXIS: member },
    ),
  ]);
}
