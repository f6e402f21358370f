/**
 * The one place where the block library is imported. What this program needs of it is offered by `BlockEditor`; types are
 * taken from here.
 */
import * as Blockly from 'blockly/core';
import * as words from 'blockly/msg/en';

Blockly.setLocale({ ...words } as unknown as Record<string, string>);

export { Blockly };
