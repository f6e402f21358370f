import { ActionButtonColors } from '../controls/dialogs';
import { ButtonBase, type ButtonProps, classes } from './ButtonBase';

export { ActionButtonColors };

interface ActionButtonProps extends ButtonProps {
  color?: ActionButtonColors;
  /** "blocky" has slightly curved corners, "flat" is pill-shaped with smaller text. */
  style?: 'blocky' | 'flat';
  /** A width class that the calling panel's styles define. */
  buttonWidth?: string;
}

/** A choice in a dialog or panel, painted in the colour of what it does. */
export const ActionButton = ({ color, style, buttonWidth, domClassName, ...rest }: ActionButtonProps) => (
  <ButtonBase {...rest} domClassName={classes('action_btn', color, style, buttonWidth, domClassName)} />
);
