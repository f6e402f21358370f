import { ButtonBase, type ButtonProps, classes } from '../widget/ButtonBase';

interface SidePanelControlBtnProps extends ButtonProps {
  isVisible?: boolean;
}

/** Chooses a display of the side panel. The editor area and the side panel's header each have a set of these, which take turns. */
export const SidePanelControlBtn = ({ isVisible = true, domClassName, ...rest }: SidePanelControlBtnProps) =>
  isVisible && <ButtonBase {...rest} domClassName={classes('side_panel_btn', domClassName)} />;
