import type { ReactElement, ReactNode, Ref } from 'react';
import { leadsNowhere, openLink } from '../helpers';
import { Icon, type IconName } from './Icon';

export interface ButtonProps {
  /** Further style classes, separated by blanks. */
  domClassName?: string;
  /** The button takes clicks. */
  isActive?: boolean;
  label?: string;
  /** Shows the label as a caption under the picture, not beside it. */
  labelAsCaption?: boolean;
  icon?: IconName;
  /** The path of a picture file in place of an icon. */
  iconPath?: string;
  /** A ready picture in place of an icon. */
  svgComp?: ReactElement;
  iconSizeStyle?: string;
  onClickCallback?: () => void;
  /** A page outside the program, which the button opens. */
  address?: string;
  id?: string;
  tabIndex?: number;
  /** What screen readers say, where the label is missing or too short. */
  spokenLabel?: string;
  /** For buttons that stay pressed. */
  isPressed?: boolean;
  /** For buttons that open and close something. */
  isExpanded?: boolean;
  /** The button that a dialog's Enter key presses and that takes the focus when the dialog has no field. */
  isDefault?: boolean;
  /** Pressing again at once means again, as with Undo. */
  eachPress?: boolean | 'always';
  ref?: Ref<HTMLButtonElement>;
  children?: ReactNode;
}

/** Joins the style classes that are given. */
export const classes = (...names: (string | false | null | undefined)[]): string =>
  names.filter(Boolean).join(' ');

/** What every button of the program is made of: a picture, a label, or both. */
export function ButtonBase(props: ButtonProps) {
  const { isActive = true, label, labelAsCaption, icon, iconPath, svgComp } = props;
  const hasPicture = Boolean(icon || iconPath || svgComp);
  if (leadsNowhere(props.address)) return null;
  const press = () => {
    props.onClickCallback?.();
    if (props.address) void openLink(props.address);
  };
  return (
    <button
      type="button"
      ref={props.ref}
      id={props.id}
      className={classes('mij', props.domClassName, isActive && 'active')}
      // Not "disabled": the button keeps the keyboard's focus when the press itself has switched it off.
      aria-disabled={!isActive || undefined}
      tabIndex={props.tabIndex}
      aria-label={props.spokenLabel}
      title={props.spokenLabel}
      aria-pressed={props.isPressed}
      aria-expanded={props.isExpanded}
      data-default={props.isDefault || undefined}
      // Holding Enter presses only once. Otherwise it would also press what appears next, unread.
      onKeyDown={(event) => event.key === 'Enter' && event.repeat && event.preventDefault()}
      data-each-press={props.eachPress}
      onClick={() => isActive && press()}
    >
      {hasPicture && (
        <Icon
          name={icon}
          src={svgComp ?? iconPath}
          sizeStyle={props.iconSizeStyle}
          caption={labelAsCaption ? label : undefined}
        />
      )}
      {label && !(labelAsCaption && hasPicture) && (
        <span className="mij_label" dir="auto">
          {label}
        </span>
      )}
      {props.children}
    </button>
  );
}
