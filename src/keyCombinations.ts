/** Key combinations such as "Mod+Shift+S". "Mod" is the key that commands begin with: Ctrl, on Apple systems ⌘. */
import { i18n } from './i18n';
import { OSisiOS, OSisMac } from './platformInfo';

/** Stop works wherever the keyboard is, also in a playground's own page. */
export const stopKeys = 'Mod+Shift+Space';

const isApple = OSisMac || OSisiOS;

/** Keys that a combination names by a word, with what the browser reports for them. */
const namedKeys: Record<string, readonly string[]> = {
  Space: [' '],
  // The plus sign shares its key with "=" on many keyboards.
  Plus: ['+', '='],
  Minus: ['-'],
};
const appleSigns: Record<string, string> = { Mod: '⌘', Shift: '⇧', Alt: '⌥', Enter: '↩' };
const signs: Record<string, string> = { Plus: '+', Minus: '-' };

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>;

/** Where a keyboard has no Latin letter or no digit on the key, the key's place counts. */
const isSign = (press: KeyPress, sign: string) =>
  press.key.toUpperCase() === sign ||
  (!/^[ -~]/.test(press.key) && [`Key${sign}`, `Digit${sign}`].includes(press.code));

export function matches(press: KeyPress, combination: string, apple = isApple): boolean {
  const modifiers = combination.split('+');
  const key = modifiers.pop() ?? '';
  const wants = (modifier: string) => modifiers.includes(modifier);
  const [command, other] = apple ? [press.metaKey, press.ctrlKey] : [press.ctrlKey, press.metaKey];
  const isKey =
    namedKeys[key]?.includes(press.key) ?? (key.length === 1 ? isSign(press, key) : press.key === key);
  return (
    isKey &&
    command === wants('Mod') &&
    !other &&
    press.altKey === wants('Alt') &&
    (press.shiftKey === wants('Shift') || key === 'Plus')
  );
}

/** The combination as this system's own menus write it. */
export function describeKeys(combination: string, apple = isApple): string {
  const parts = combination.split('+');
  const nameOf = (part: string) => signs[part] ?? (i18n.exists(`key.${part}`) ? i18n.t(`key.${part}`) : part);
  if (!apple) return parts.map(nameOf).join('+');
  // Apple writes ⌘ right before the key.
  const order = ['Alt', 'Shift', 'Mod'];
  const modifiers = order.filter((modifier) => parts.includes(modifier));
  return [...modifiers, parts.at(-1) ?? ''].map((part) => appleSigns[part] ?? nameOf(part)).join('');
}
