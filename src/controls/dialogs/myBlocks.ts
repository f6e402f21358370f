import { i18n } from '../../i18n';
import type { DialogHost } from './host';

export const createMyBlocksDialog = ({ renderPrompt }: DialogHost) => ({
  /**
   * The editor for a block of one's own. `data` is what the block editor hands over for the block; the callback gets the
   * block's description, or null when it shall stay as it is.
   */
  ShowMyBlocks(data: Element | null, callback: (mutation: Element | null) => void, rtl: boolean): void {
    renderPrompt({
      title: i18n.t(
        data?.getAttribute('proccode') ? 'blockeditor:change_my_block' : 'blockeditor:make_my_block',
      ),
      body: { view: 'myBlocks', data, rtl, onDone: callback },
      closeOnEscape: true,
      onGone: () => callback(null),
    });
  },
});
