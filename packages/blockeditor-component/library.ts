/**
 * The one place where the block library is imported. What this program needs of it is offered by `BlockEditor`; types are
 * taken from here.
 */
import * as Blockly from 'blockly/core';

export { Blockly };
