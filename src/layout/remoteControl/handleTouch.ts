import type { TouchEvent } from 'react';
import { PlatformIsIOS } from '../../platformInfo';

/**
 * The iOS app takes quick taps and long presses for the wish to select text, and shows its menu over the sticks. A selection in a
 * field that is gone at once ends that. It waits for the last finger, since a held button lets go when it loses the keyboard.
 */
export function handleTouch({ touches }: TouchEvent): void {
  if (!PlatformIsIOS || touches.length > 0) return;
  const before = document.activeElement as HTMLElement | null;
  // Read-only, so that no keyboard comes up.
  const field = Object.assign(document.createElement('input'), { readOnly: true, className: 'only_spoken' });
  document.body.append(field);
  field.select();
  field.remove();
  before?.focus({ preventScroll: true });
}
