import type { ReactNode } from 'react';
import { Button } from 'react-aria-components/Button';
import {
  Keyboard,
  Menu,
  MenuItem,
  MenuTrigger,
  Separator,
  SubmenuTrigger,
  Text,
} from 'react-aria-components/Menu';
import { menuStore, TOPMENU_FUNCS } from '../controls/topMenu';
import { leadsNowhere, openLink } from '../helpers';
import { useStore } from '../useStore';
import { classes } from './ButtonBase';
import { Icon, type IconName } from './Icon';
import { Popup } from './Popup';

/** One row of a menu. */
export interface MenuOption {
  id: string;
  /** Already translated. */
  label: string;
  icon?: IconName;
  /** The row's key combination, shown at its end. */
  keybindings?: string;
  /** A thin rule is drawn under the row unless this is false. */
  rule?: boolean;
  disabled?: boolean;
  value?: unknown;
  callback?: () => void;
  /** A page outside the program, which the row opens. */
  address?: string;
  /** In a list of which one is chosen: whether it is this one. */
  isSelected?: boolean;
  /** The rows of the menu that opens beside this one. */
  submenu?: MenuOption[];
}

/** On a phone there is no room beside a menu, and on a small laptop none beside two: their rows' menus open over them. */
const placeBeside = (isSecond: boolean) =>
  window.matchMedia(`(max-width: ${isSecond ? 1200 : 640}px)`).matches ? 'bottom' : undefined;

/** What covers a menu comes for a press, or when the mouse rests on its row for so many milliseconds, and not as it passes. */
const restOfMouse = 1000;

const Row = ({ option }: { option: MenuOption }) => {
  return (
    <MenuItem
      id={option.id}
      className="option"
      textValue={option.label}
      isDisabled={option.disabled}
      onAction={() => {
        option.callback?.();
        if (option.address) void openLink(option.address);
      }}
    >
      {option.icon && <Icon name={option.icon} sizeStyle="22px" />}
      <Text slot="label" className="option_label">
        {/* Names of projects keep their signs in place in any language. */}
        <bdi>{option.label}</bdi>
      </Text>
      {option.keybindings && <Keyboard className="icon_submenu">{option.keybindings}</Keyboard>}
      {option.submenu && <Icon name="chevronEnd" sizeStyle="18px" />}
      {option.isSelected && <Icon name="check" sizeStyle="18px" />}
    </MenuItem>
  );
};

interface OptionsProps {
  options: MenuOption[];
  label: string;
  /** It has opened from a row of another menu. */
  isSecond?: boolean;
}

function Options({ options: given, label, isSecond = false }: OptionsProps) {
  const options = given.filter(({ address }) => !leadsNowhere(address));
  const isChoice = options.some((option) => option.isSelected !== undefined);
  const place = placeBeside(isSecond);
  const chosen = options.filter((option) => option.isSelected).map((option) => option.id);
  return (
    <Menu
      className="dropdownmenu_options"
      aria-label={label}
      selectionMode={isChoice ? 'single' : 'none'}
      selectedKeys={chosen}
    >
      {options.flatMap((option, index) => {
        const row = option.submenu ? (
          <SubmenuTrigger key={option.id} delay={place && restOfMouse}>
            <Row option={option} />
            <Popup placement={place}>
              <Options options={option.submenu} label={option.label} isSecond />
            </Popup>
          </SubmenuTrigger>
        ) : (
          <Row key={option.id} option={option} />
        );
        const hasRule = option.rule !== false && index < options.length - 1;
        return hasRule ? [row, <Separator key={`${option.id}.rule`} className="option_rule" />] : [row];
      })}
    </Menu>
  );
}

interface DropdownMenuProps {
  /** Names the menu for those who open and close it from elsewhere, such as the guided tour. */
  id: string;
  label: string;
  icon?: IconName;
  options: MenuOption[];
  domClassName?: string;
  children?: ReactNode;
}

/** A button and the list of actions that it opens. */
export function DropdownMenu({ id, label, icon, options, domClassName, children }: DropdownMenuProps) {
  const { openMenu, isOnlyShown } = useStore(menuStore);
  const isOpen = openMenu === id;
  const isExhibit = isOpen && isOnlyShown;
  return (
    <MenuTrigger
      isOpen={isOpen}
      onOpenChange={(open) => isExhibit || TOPMENU_FUNCS.changeMenuState(id, open ? 'open' : 'close')}
    >
      <Button id={id} className={classes('mij active', domClassName)}>
        {icon && <Icon name={icon} />}
        <span className="mij_label">{label}</span>
        {children ?? <Icon name="chevronDown" sizeStyle="16px" />}
      </Button>
      <Popup className={classes(isExhibit && 'is_exhibit')} placement="bottom start" isNonModal={isExhibit}>
        <div inert={isExhibit}>
          <Options options={options} label={label} />
        </div>
      </Popup>
    </MenuTrigger>
  );
}
