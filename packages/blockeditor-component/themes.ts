/** Block themes: colours of blocks and palette categories, and which variant of the pictures on blocks goes with them. */
import { Blockly } from './library';

declare module 'blockly/core' {
  interface Theme {
    /** Names the picture variant: "_DARK" in high-contrast themes, else empty. */
    suffix: string;
  }
}

export interface BlockColours {
  colourPrimary: string;
  /** Shadow blocks and the inside of inputs. */
  colourSecondary: string;
  /** Outlines. */
  colourTertiary: string;
}

export interface ThemeDefinition {
  /** Names the picture variant: "_DARK" in high-contrast themes, else empty. */
  suffix: '' | '_DARK';
  /** By style name, such as "drivetrain_blocks". */
  blockStyles: Record<string, BlockColours>;
  /** By style name, such as "drivetrain_category". The icon is the strokes of its sign, on a 24 px grid. */
  categoryStyles: Record<string, { colour: string; icon?: string }>;
  componentStyles?: Blockly.Theme.ComponentStyle;
  fontStyle?: Blockly.Theme.FontStyle;
}

/** Words on blocks. The size is in points at normal zoom. */
const fontStyle = {
  family:
    'Nunito, "Noto Sans", "Noto Sans Arabic", "Segoe UI", "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif',
  weight: '700',
  size: 12,
};

/** The outline of the selected block, on the light blocks of high-contrast themes. */
const darkGlow = { selectedGlowColour: '#b3009e', selectedGlowSize: 1 };

/** Every theme that the program offers, by the name under which the choice is stored. */
export const Themes: Record<string, Blockly.Theme> = {};

function makeTheme(name: string, definition: ThemeDefinition): Blockly.Theme {
  const { suffix, componentStyles, ...styles } = definition;
  const theme = Blockly.Theme.defineTheme(name, {
    name,
    fontStyle,
    ...styles,
    componentStyles: { ...(suffix === '_DARK' && darkGlow), ...componentStyles },
    startHats: true,
  } as unknown as Parameters<typeof Blockly.Theme.defineTheme>[1]);
  theme.suffix = suffix;
  return theme;
}

/** Enters a theme into the table, or replaces it. It is made when it is first looked up: most people only ever see one. */
export function defineTheme(name: string, define: () => ThemeDefinition): void {
  let theme: Blockly.Theme | undefined;
  Object.defineProperty(Themes, name, {
    get: () => (theme ??= makeTheme(name, define())),
    enumerable: true,
    configurable: true,
  });
}
