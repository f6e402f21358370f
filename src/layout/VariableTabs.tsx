/** Tabs for panels beside the program. */
import type { ReactNode } from 'react';
import type { SideDisplays } from '../controls/panels';
import { createTabFamily } from '../widget/tabbedPanels';

/** @public */
export const { TabControllerDispatcher, tabControlllerDispatcher, TabbedPanelBase, TABCONTROL_UNSAFE } =
  createTabFamily('currTab', 'info');

interface TabContentProps {
  svgComp?: ReactNode;
  isRendered: boolean;
  renderKey: SideDisplays;
  children?: ReactNode;
}

/** @public */
export const TabContent = ({ isRendered, renderKey, children }: TabContentProps) =>
  isRendered && <div key={renderKey}>{children}</div>;

/** What a panel's menu offers beside its tabs. @public */
export const TabMiscMenu = ({ children }: { children?: ReactNode }) => children;
