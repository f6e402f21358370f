import { SideDisplays } from '../controls/panels';
import type { IconName } from '../widget/Icon';

/** The displays that this product line offers in the side panel, in the order of their buttons. */
export const offeredDisplays: { display: SideDisplays; labelKey: string; icon: IconName; name: string }[] = [
  { display: SideDisplays.Help, labelKey: 'Help', icon: 'help', name: 'help' },
  { display: SideDisplays.Monitor, labelKey: 'Monitor', icon: 'monitor', name: 'monitor' },
];
