export { type ArgumentBlock, isSigned, prototypesIn, type SignedBlock } from './blocks';
export { type DeclarationBlock, partPictures, showDeclaration } from './declaration';
export { offerMyBlocks } from './section';
export { inputsOf, type MyBlockInput, toProcCode, wordsOf } from './signature';
export { Procedures, settleArguments } from './upkeep';
