import { ButtonBase, type ButtonProps, classes } from '../widget/ButtonBase';
import { isSecondClick } from '../widget/oneClick';

interface SidePanelControlBtnProps extends ButtonProps {
  isVisible?: boolean;
}

/**
 * Chooses a display of the side panel. The editor area and the side panel's header each have a set of these, which take turns:
 * the second click of a double click meets a button of the other set, or closes what the first one opened.
 */
export const SidePanelControlBtn = ({
  isVisible = true,
  domClassName,
  onClickCallback,
  ...rest
}: SidePanelControlBtnProps) =>
  isVisible && (
    <ButtonBase
      {...rest}
      domClassName={classes('side_panel_btn', domClassName)}
      onClickCallback={() => isSecondClick() || onClickCallback?.()}
    />
  );
