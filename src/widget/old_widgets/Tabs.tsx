/** Tabs for the program's own panel. What they hold stays drawn while another tab is shown. */
import { Children, cloneElement, isValidElement, type ReactNode } from 'react';
import { classes } from '../ButtonBase';
import { createTabFamily } from '../tabbedPanels';

/** @public */
export const { TabControllerDispatcher, tabControlllerDispatcher, TabbedPanelBase, TABCONTROL_UNSAFE } =
  createTabFamily('currTabIndex', 'warn');

interface TabContentProps {
  id?: string;
  isShowing: boolean;
  children?: ReactNode;
}

/** Whoever in it asks whether it is shown is told so. @public */
export const TabContent = ({ id, isShowing, children }: TabContentProps) => (
  <div id={id} className={classes('tab_content_wrapper', isShowing && 'is_showing')}>
    {Children.map(children, (child) =>
      isValidElement<{ isShowing?: boolean }>(child) && 'isShowing' in child.props
        ? cloneElement(child, { isShowing })
        : child,
    )}
  </div>
);

/** What a panel's menu offers beside its tabs. @public */
export const TabMiscMenu = ({ children }: { children?: ReactNode }) => children;
