/** What steps use to set the window up, and to make their content. */
import { TOPMENU_FUNCS } from '../controls/topMenu';
import type { TourStep } from './tours';

export const introHelperFuncs = {
  /** A menu that a tour opens is only looked at: the keys and presses stay with the tour. */
  changeTopMenuDropdownState: (id: string, state: 'open' | 'close'): void =>
    TOPMENU_FUNCS.changeMenuState(id, state === 'open' ? 'show' : 'close'),
};

export function contentMarkup({ content, picture }: TourStep): string {
  const root = Object.assign(document.createElement('div'), { className: 'tour_intro_root' });
  root.append(Object.assign(document.createElement('p'), { textContent: content }));
  if (picture) root.append(Object.assign(document.createElement('img'), { ...picture, draggable: false }));
  return root.outerHTML;
}
