import { ButtonBase, type ButtonProps, classes } from './ButtonBase';

/** A large button of the robot toolbar: a picture with its name under it. */
export const ToolBarButton = ({ domClassName, ...rest }: ButtonProps) => (
  <ButtonBase
    iconSizeStyle="26px"
    labelAsCaption
    {...rest}
    domClassName={classes('toolbar_btn', domClassName)}
  />
);

/** Stands between two groups of these buttons. */
export const ToolBarDivider = () => <span className="toolbar_divider" />;
