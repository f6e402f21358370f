/** The block machine's vocabulary for extensions. */
export { /** @public */ ArgumentType as ArgumentTypes, BlockType as BlockTypes } from '@pelmora/blockvm';
