/** The kit's buttons that have one fixed use. */
import { ButtonBase, type ButtonProps, classes } from './ButtonBase';

interface ToolBoxCollapseButtonProps {
  /** The palette is put away. */
  collapse: boolean;
  spokenLabel: string;
  togglePaneHandler: () => void;
}

export const ToolBoxCollapseButton = (props: ToolBoxCollapseButtonProps) => (
  <ButtonBase
    domClassName={classes('toolboxcollapse', props.collapse && 'off')}
    icon={props.collapse ? 'showToolbox' : 'hideToolbox'}
    spokenLabel={props.spokenLabel}
    onClickCallback={props.togglePaneHandler}
  />
);

/** Words that open a page outside the program. */
export const OutsideLink = (props: { label: string; address: string }) => (
  <ButtonBase {...props} domClassName="outside_link" />
);

/** Only a picture, without ground or border. @public */
export const ProgramControlButton = (
  props: Pick<ButtonProps, 'iconPath' | 'spokenLabel' | 'onClickCallback' | 'isActive'>,
) => <ButtonBase {...props} domClassName="program_control_btn" />;

/** @public */
export const HomeButton = ({ id }: Pick<ButtonProps, 'id'>) => <ButtonBase id={id} label="home" />;

/** @public */
export const CodeViewerButton = (props: ButtonProps) => <ButtonBase {...props} icon="code" />;
