export { type DeclarationBlock, showDeclaration } from './declaration';
export { offerMyBlocks } from './section';
export { Procedures, settleArguments } from './upkeep';
