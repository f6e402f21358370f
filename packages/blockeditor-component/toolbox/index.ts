/** The palette: categories, their blocks, and the sections that are made when a category opens. */
import './category';
import './flyout';
import './flyoutBlocks';
import './groups';

export { type ToolboxDefinition, toToolboxDefinition } from './definition';
export { offerVariables, VariablesTyped } from './variableSection';
export { setWatching } from './watching';
export { addWatchTarget } from './watchTarget';
