import type { BlockPackage, Primitive } from '../engine/types';

/** Notes for people. They do nothing. */
export class BlockVMCommentBlocks implements BlockPackage {
  getPrimitives(): Record<string, Primitive> {
    return { comment_singleline: () => {} };
  }
}
