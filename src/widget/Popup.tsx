import { Popover, type PopoverProps } from 'react-aria-components/Popover';
import { classes } from './ButtonBase';

/** Children press everything twice: the second click of a double click must not close what the first one opened. */
const isNoSecondClick = () => !(window.event instanceof MouseEvent && window.event.detail > 1);

/** A menu or a small window that hangs from a button. */
export const Popup = ({ className, ...rest }: PopoverProps & { className?: string }) => (
  <Popover
    {...rest}
    className={classes('dropdownmenu_popover', className)}
    shouldCloseOnInteractOutside={isNoSecondClick}
  />
);
