import { Popover, type PopoverProps } from 'react-aria-components/Popover';
import { classes } from './ButtonBase';
import { isSecondClick } from './oneClick';

/** A menu or a small window that hangs from a button. A double click on that button opens it, and leaves it open. */
export const Popup = ({ className, ...rest }: PopoverProps & { className?: string }) => (
  <Popover
    {...rest}
    className={classes('dropdownmenu_popover', className)}
    shouldCloseOnInteractOutside={() => !isSecondClick()}
  />
);
