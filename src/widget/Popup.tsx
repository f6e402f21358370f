import { Popover, type PopoverProps } from 'react-aria-components/Popover';
import { classes } from './ButtonBase';

/** A menu or a small window that hangs from a button. */
export const Popup = ({ className, ...rest }: PopoverProps & { className?: string }) => (
  <Popover {...rest} className={classes('dropdownmenu_popover', className)} />
);
