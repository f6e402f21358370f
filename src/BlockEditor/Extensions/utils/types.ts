/** The block machine's vocabulary for extensions. */
export { ArgumentType as ArgumentTypes, BlockType as BlockTypes } from '@pelmora/blockvm';
