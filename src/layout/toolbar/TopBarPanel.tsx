import { type ReactNode, useEffect } from 'react';
import { DialogTrigger } from 'react-aria-components/Dialog';
import { menuStore, TOPMENU_FUNCS } from '../../controls/topMenu';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';
import { useStore } from '../../useStore';

const id = 'robot_panel';
const close = () => TOPMENU_FUNCS.changeMenuState(id, 'close');

/** What the button says while a press on it finds a robot. Hints name it so. */
export const findButtonStore = createStore({ words: '' });

interface TopBarPanelProps {
  words: string;
  textKey: TextKey;
  /** Done at once in place of opening. */
  onPress?: () => unknown;
  children: ReactNode;
}

/** The robot's button and what it opens. That counts as one of the top bar's menus: one is open at a time, and Stop closes it. */
export function TopBarPanel({ words, textKey, onPress, children }: TopBarPanelProps) {
  const { openMenu } = useStore(menuStore);
  // The panel of a robot that has gone must not come back with it.
  useEffect(() => close, []);
  const isToFind = textKey === 'robot.find' || textKey === 'robot.lost';
  useEffect(() => findButtonStore.set({ words: isToFind ? words : '' }), [isToFind, words]);
  const open = () => (onPress ? void onPress() : TOPMENU_FUNCS.changeMenuState(id, 'open'));
  return (
    <DialogTrigger isOpen={openMenu === id} onOpenChange={(opens) => (opens ? open() : close())}>
      {children}
    </DialogTrigger>
  );
}
