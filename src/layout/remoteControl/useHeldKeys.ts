import { useEffect, useState } from 'react';
import { isDialogShown } from '../../controls/dialogs/host';
import { GlobalEventSystem } from '../../GlobalEventSystem';

/** These use the arrow keys and letters themselves. */
const ownsKeys = 'input, textarea, select, [role="menu"]';

/** Stop was pressed, or the window has lost the focus and will hear of no release. */
export function useLetGo(letGo: () => void): void {
  useEffect(() => GlobalEventSystem.subscribe('RemoteControl.LetGo', letGo));
}

/** Which of these keys are down, by their place on the keyboard. */
export function useHeldKeys(codes: readonly string[]): ReadonlySet<string> {
  const [held, setHeld] = useState<ReadonlySet<string>>(new Set());
  useLetGo(() => setHeld(new Set()));
  const wanted = codes.join(' ');
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    const onDown = (event: KeyboardEvent) => {
      const { code, target, ctrlKey, metaKey, altKey, repeat } = event;
      const isTaken = ctrlKey || metaKey || altKey || (target instanceof Element && target.closest(ownsKeys));
      if (!wanted.split(' ').includes(code) || isTaken || isDialogShown()) return;
      event.preventDefault();
      if (!repeat) setHeld((keys) => new Set(keys).add(code));
    };
    const onUp = ({ code }: KeyboardEvent) =>
      setHeld((keys) => (keys.has(code) ? new Set([...keys].filter((key) => key !== code)) : keys));
    window.addEventListener('keydown', onDown, { signal });
    window.addEventListener('keyup', onUp, { signal });
    return () => listening.abort();
  }, [wanted]);
  return held;
}
