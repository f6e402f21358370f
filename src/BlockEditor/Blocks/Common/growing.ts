/** Blocks with several branches. Two buttons add a branch and take the last one away. */
import { clamp } from '@pelmora/basics';
import { i18n } from '../../../i18n';
import { type BlockArgument, BlockEditor, type Blockly } from '../../BlockEditorAccess';
import type { BlockLine } from '../defineBlocks';
import { uiPictures } from '../pictures';
import { changeShape, type ShapedBlock } from './shape';

export interface GrowingBlock extends ShapedBlock {
  /** Of a decision: its conditions, without the else branch. */
  branchCount: number;
  setBranchCount(branches: number, skipEvents?: boolean): void;
  addBranch(skipEvents?: boolean): void;
  removeBranch(position: number, skipEvents?: boolean): void;
  updateBranchButtons(): void;
}

/** What one kind of them has of its own. Branches are counted from 1. */
interface Growth {
  fewest: number;
  most: number;
  /** The keys of the buttons' words begin with it. */
  prefix: string;
  inputsOf(position: number): string[];
  append(block: GrowingBlock, position: number): void;
  /** Moves what is written in the later branches one up. Their blocks move by themselves. */
  moveTextsUp?(block: GrowingBlock, position: number): void;
}

export const branchIcons = {
  add: `${uiPictures}elseif_add.png`,
  remove: `${uiPictures}elseif_remove.png`,
  blank: `${uiPictures}elseif_blank.png`,
};

const button = (name: string) => (): BlockArgument => ({
  type: 'field_image',
  name,
  src: branchIcons.blank,
  width: 32,
  height: 32,
  alt: '',
});

/** The block's last line. */
export const branchButtons: BlockLine = {
  args: [button('BRANCH_REMOVE'), button('BRANCH_ADD')],
  align: 'RIGHT',
};

export function growingMutator({ fewest, most, prefix, inputsOf, append, moveTextsUp }: Growth) {
  /**
   * Takes out what stands in the branches after the position, and answers how to put it one branch further up: only the last
   * branch is ever taken away.
   */
  function liftLaterBranches(block: GrowingBlock, position: number): () => void {
    const lifted: [input: string, plug: Blockly.Connection][] = [];
    for (let later = position + 1; later <= block.branchCount; later += 1) {
      for (const [index, name] of inputsOf(later - 1).entries()) {
        const inner = block.getInputTargetBlock(inputsOf(later)[index] ?? '');
        const plug = inner?.outputConnection ?? inner?.previousConnection;
        if (!plug) continue;
        inner?.unplug(false);
        lifted.push([name, plug]);
      }
    }
    return () => {
      for (const [input, plug] of lifted) block.getInput(input)?.connection?.connect(plug);
    };
  }

  return {
    mutationToDom(this: GrowingBlock): Element {
      const element = BlockEditor.Xml.createElement('mutation');
      element.setAttribute('branches', String(this.branchCount));
      return element;
    },

    domToMutation(this: GrowingBlock, element?: Element): void {
      this.setBranchCount(Number.parseInt(element?.getAttribute('branches') ?? '', 10), true);
    },

    setBranchCount(this: GrowingBlock, branches: number, skipEvents = false): void {
      const count = clamp(Math.trunc(branches) || fewest, fewest, most);
      while (this.branchCount < count) this.addBranch(skipEvents);
      while (this.branchCount > count) this.removeBranch(this.branchCount, skipEvents);
      this.updateBranchButtons();
    },

    addBranch(this: GrowingBlock, skipEvents = false): void {
      if (this.branchCount >= most) return;
      const add = () => append(this, ++this.branchCount);
      if (skipEvents) add();
      else changeShape(this, [], add);
    },

    removeBranch(this: GrowingBlock, position: number, skipEvents = false): void {
      if (position < 1 || position > this.branchCount || this.branchCount <= fewest) return;
      const { inOneStep, withoutEvents } = BlockEditor.Events;
      (skipEvents ? withoutEvents : inOneStep)(() => {
        const putBack = liftLaterBranches(this, position);
        moveTextsUp?.(this, position);
        changeShape(this, inputsOf(position), () => {
          for (const name of inputsOf(this.branchCount--)) this.removeInput(name, true);
        });
        putBack();
      });
    },

    /** A button that can do nothing is blank. */
    updateBranchButtons(this: GrowingBlock): void {
      const show = (name: string, action: 'add' | 'remove', allowed: boolean, press: () => void) => {
        const field = BlockEditor.asImage(this.getField(name));
        // No change of the program: nothing to undo.
        field?.setValue(allowed ? branchIcons[action] : branchIcons.blank, false);
        field?.setAlt(allowed ? i18n.t(`blockeditor:${prefix}_${action}_branch`) : '');
        field?.setOnClickHandler(() => {
          press();
          this.updateBranchButtons();
        });
      };
      show('BRANCH_ADD', 'add', this.branchCount < most, () => this.addBranch());
      show('BRANCH_REMOVE', 'remove', this.branchCount > fewest, () => this.removeBranch(this.branchCount));
    },
  };
}
