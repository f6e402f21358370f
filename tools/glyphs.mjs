/**
 * The small pictures on blocks and on the palette, as strokes on a 24 px grid. Each is written once in white, for the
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

/** The palette's categories, by the theme's style. */
export const categories = {
  drivetrain:
    'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM12 9.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5ZM3.5 10.5l6 .8M20.5 10.5l-6 .8M12 14.5V21',
  actions:
    'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM8.8 9.5h.01M15.2 9.5h.01M8 14c1 1.7 2.4 2.5 4 2.5s3-.8 4-2.5',
  magnet: 'M5 4v8a7 7 0 0 0 14 0V4h-4.5v8a2.5 2.5 0 0 1-5 0V4ZM5 8h4.5M14.5 8H19',
  pen: 'M4 20l1-4.5L16.5 4a2.1 2.1 0 0 1 3.5 3.5L8.5 19ZM14.5 6l3.5 3.5',
  leds: 'M4 19.5h16M6.5 19.5V16a5.5 5.5 0 0 1 11 0v3.5M12 3.5v3M4.5 7l2 2M19.5 7l-2 2',
  inertial: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM15.8 8.2l-2.2 5.4-5.4 2.2 2.2-5.4Z',
  sounds: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5ZM15.5 9a4.2 4.2 0 0 1 0 6M18 6.5a8 8 0 0 1 0 11',
  looks:
    'M9 17.5h6M10 20.5h4M12 3.5a6 6 0 0 0-3.5 10.9c.5.4.7.9.7 1.5v1.6h5.6v-1.6c0-.6.2-1.1.7-1.5A6 6 0 0 0 12 3.5Z',
  sensing:
    'M2.5 12S6 5.8 12 5.8 21.5 12 21.5 12 18 18.2 12 18.2 2.5 12 2.5 12ZM12 9.2a2.8 2.8 0 1 0 0 5.6 2.8 2.8 0 0 0 0-5.6Z',
  mixed: 'm8 7-5 5 5 5M16 7l5 5-5 5M13.5 5l-3 14',
  console:
    'M5 4.5h14a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2ZM7 9l3 3-3 3M12.5 15H17',
  event: 'M6 21V4M6 5c4-2.5 7 2 12 0v9c-5 2-8-2.5-12 0',
  control: 'M17 3l3.5 3.5L17 10M20 6.5H8.5a5 5 0 0 0-5 5M7 21l-3.5-3.5L7 14M4 17.5h11.5a5 5 0 0 0 5-5',
  operators: 'M7 4v6M4 7h6M14.5 7h6M4.8 14.8l4.4 4.4M9.2 14.8l-4.4 4.4M14.5 15.3h6M14.5 18.7h6',
  data: 'M12 3 4 7.2v9.6L12 21l8-4.2V7.2ZM4.3 7.3 12 11.5l7.7-4.2M12 11.5V21',
  myblocks: 'M4 8.5h4.5a2.2 2.2 0 1 1 4.3 0h4.2v4.3a2.2 2.2 0 1 1 0 4.3V20.5H4Z',
  comment:
    'M5 4h14a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-7.5L7 20.5v-4H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2ZM7.5 8.5h9M7.5 12h5.5',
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
