/**
 * The small pictures on blocks, as strokes on a 24 px grid. Each is written once in white, for the
 * coloured blocks, and once in black, for the light blocks of the high-contrast theme.
 */

/** Signs in the drop-downs of arithmetic and comparison. */
export const signs = {
  'math-plus': 'M12 5v14M5 12h14',
  'math-minus': 'M5 12h14',
  'math-multiplication': 'M6.5 6.5l11 11M17.5 6.5l-11 11',
  'math-division': 'M5 12h14M12 6.1v-.2M12 18.1v-.2M11.9 6h.2M11.9 18h.2',
  'math-equal': 'M5 9h14M5 15h14',
  'math-less-than': 'M18 5.5 6 12l12 6.5',
  'math-greater-than': 'M6 5.5 18 12 6 18.5',
  'math-less-than-or-equal-to': 'M18 3.5 6 9l12 5.5M6 19.5h12',
  'math-greater-than-or-equal-to': 'M6 3.5 18 9 6 14.5M6 19.5h12',
};

/** The robot's own buttons. */
export const buttons = {
  ifbuttonleft: 'M11 5.5 4.5 12l6.5 6.5M5 12h14.5',
  ifbuttonright: 'M13 5.5l6.5 6.5-6.5 6.5M19 12H4.5',
  ifbuttonup: 'M5.5 11 12 4.5l6.5 6.5M12 5v14.5',
  ifbuttonsound:
    'M9 17.5V5.5l10-2v12M9 17.5a2.75 2.75 0 1 1-5.5 0 2.75 2.75 0 0 1 5.5 0ZM19 15.5a2.75 2.75 0 1 1-5.5 0 2.75 2.75 0 0 1 5.5 0Z',
};

/** At the end of a loop's last line: back to its top. */
export const repeat = 'M3 17.5h10.5a4.5 4.5 0 0 0 4.5-4.5V5M14 9l4-4 4 4';

/** The buttons that change how many questions a block asks, on a round disc. */
export const branchButtons = {
  elseif_add: 'M12 7v10M7 12h10',
  elseif_remove: 'M7 12h10',
  elseif_blank: '',
};

export const drawing = (path, colour, width = 2.4) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="0 0 24 24"><path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/></svg>\n`;
