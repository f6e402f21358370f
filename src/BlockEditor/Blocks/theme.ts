/**
 * The colours of the blocks. One colour for each family of blocks is chosen by hand, dark enough for white words; the
 * themes are made from them by rule.
 */
import { type BlockColours, BlockEditor, type ThemeDefinition } from '../BlockEditorAccess';
import { CLASSIC_THEME, CONTRAST_THEME, STANDARD_THEME } from '../Core/themeChoice';
import { categorySigns } from './categorySigns';

/** Each family's colour, and the beginnings of the style names that have it: "drivetrain" for "drivetrain_blocks". */
const families: [colour: string, ...styles: string[]][] = [
  [
    '#1f6fe0',
    'drivetrain',
    'drivetrain_sensing',
    'motion',
    'motion_sensing',
    'movement',
    'arm',
    'arm_sensing',
  ],
  ['#d1306f', 'actions', 'magnet', 'message'],
  ['#a93fc7', 'sounds'],
  ['#7355e0', 'looks', 'pen', 'leds', 'screen'],
  ['#0a7f93', 'sensing', 'inertial', 'vision', 'ai_vision', 'brain', 'controller', 'timer'],
  ['#51657e', 'console', 'mixed', 'text'],
  ['#a86200', 'event'],
  ['#c94a12', 'control'],
  ['#23853b', 'operators'],
  ['#c23030', 'data'],
  ['#a8283f', 'data_lists'],
  ['#b0357f', 'myblocks'],
  ['#636b78', 'comment'],
];

/** The colour of a family, for what belongs with its blocks. */
export const colourOfStyle = (style: string): string =>
  families.find((family) => family.includes(style))?.[0] ?? black;

/** The first colour with the given part of the second. */
function mix(colour: string, other: string, part: number): string {
  const channel = (text: string, index: number) =>
    Number.parseInt(text.slice(1 + index * 2, 3 + index * 2), 16);
  const mixed = [0, 1, 2].map((index) =>
    Math.round(channel(colour, index) * (1 - part) + channel(other, index) * part),
  );
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}

type Shades = (colour: string) => BlockColours;

const black = '#000000';
const white = '#ffffff';

const bright: Shades = (colour) => ({
  colourPrimary: colour,
  colourSecondary: mix(colour, black, 0.14),
  colourTertiary: mix(colour, black, 0.3),
});

/** The quiet, darker colours of the first versions. */
const classic: Shades = (colour) => bright(mix(colour, '#27313d', 0.32));

/** Black words and outlines on light blocks. */
const contrast: Shades = (colour) => ({
  colourPrimary: mix(colour, white, 0.66),
  colourSecondary: white,
  colourTertiary: black,
});

function theme(shades: Shades, suffix: ThemeDefinition['suffix'], workspace: string): ThemeDefinition {
  const all = families.flatMap(([colour, ...styles]) => {
    const colours = shades(colour);
    return styles.map((style) => [style, colours] as const);
  });
  return {
    suffix,
    blockStyles: Object.fromEntries(
      all.flatMap(([style, colours]) => [
        [`${style}_blocks`, colours],
        [`${style}_blocks_hat`, colours],
      ]),
    ),
    categoryStyles: Object.fromEntries(
      all.map(([style, { colourPrimary }]) => [
        `${style}_category`,
        { colour: colourPrimary, icon: categorySigns[style] },
      ]),
    ),
    componentStyles: { workspaceBackgroundColour: workspace },
  };
}

export function createThemes(): void {
  BlockEditor.defineTheme(STANDARD_THEME, () => theme(bright, '', '#ffffff'));
  BlockEditor.defineTheme(CLASSIC_THEME, () => theme(classic, '', '#f4f6f8'));
  BlockEditor.defineTheme(CONTRAST_THEME, () => theme(contrast, '_DARK', '#ffffff'));
}
