/**
 * The library looks up what the control key is called before it has any texts, and then says "Control" in every language. Only what
 * it knows by its code is called by the texts of the moment.
 */
import { Blockly } from '../library';

const { registry } = Blockly.ShortcutRegistry;
const keysOf = registry.getKeyCodesByShortcutName.bind(registry);
const controlKey = String(Blockly.utils.KeyCodes.CTRL);

registry.getKeyCodesByShortcutName = (name) =>
  keysOf(name).map((keys) => keys.replace('Control', controlKey));
