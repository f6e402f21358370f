/** The program's one family of pictures: a 24 px grid, round strokes 2 px wide, in the colour of the text around them. */
import type { ReactElement, ReactNode } from 'react';

/**
 * Each entry is only the inside of a picture: the svg element around it, with its 24 by 24
 * viewBox, stroke and round ends, comes from picture(). Shapes inherit fill="none" from there, so
 * a solid one such as play or stop has to set fill="currentColor" itself. A line of almost no
 * length, such as "M12 17h.01", shows as a round dot because of the round line ends, and its
 * strokeWidth is the dot's diameter: 2.6 units under the question mark of help. The elements are
 * made once, when the module loads, and shared by all icons that show them.
 */
const drawings = {
  // Programs and runs
  play: (
    <path
      d="M7 4.6v14.8a1 1 0 0 0 1.5.9l12-7.4a1 1 0 0 0 0-1.8l-12-7.4a1 1 0 0 0-1.5.9Z"
      fill="currentColor"
    />
  ),
  stop: <rect x="5" y="5" width="14" height="14" rx="2.5" fill="currentColor" />,
  step: (
    <>
      <path
        d="M4 5.6v12.8a.8.8 0 0 0 1.2.7l9.6-6.4a.8.8 0 0 0 0-1.4L5.2 4.9a.8.8 0 0 0-1.2.7Z"
        fill="currentColor"
      />
      <path d="M20 5v14" strokeWidth="3" />
    </>
  ),
  undo: <path d="M8.5 4 4 8.5 8.5 13M4 8.5h10a5.5 5.5 0 0 1 0 11H9" />,
  redo: <path d="M15.5 4 20 8.5 15.5 13M20 8.5H10a5.5 5.5 0 0 0 0 11h5" />,
  build: (
    <path d="M14.5 6.5 17.5 9.5 21 6a6 6 0 0 1-8 7.3l-6.6 7a2.1 2.1 0 0 1-3-3l7.2-6.5A6 6 0 0 1 18 3Z" />
  ),
  hideToolbox: <path d="M4 4v16M20 12H9M13.5 7.5 9 12l4.5 4.5" />,
  showToolbox: <path d="M4 4v16M9 12h11M15.5 7.5 20 12l-4.5 4.5" />,
  hexagon: <path d="M12 2.8 20 7.4v9.2l-8 4.6-8-4.6V7.4Z" />,
  code: <path d="m8 7-5 5 5 5M16 7l5 5-5 5M13.5 5l-3 14" />,

  // Files
  file: <path d="M13 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V9ZM13 3v6h6" />,
  new: <path d="M13 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V9ZM13 3v6h6M12 12v6M9 15h6" />,
  open: (
    <path d="M3 18V6a2 2 0 0 1 2-2h4l2.5 3H18a2 2 0 0 1 2 2v1M3 18l2.7-7a1.5 1.5 0 0 1 1.4-1h13.4a1 1 0 0 1 .9 1.3L19 19a1.5 1.5 0 0 1-1.4 1H5a2 2 0 0 1-2-2Z" />
  ),
  save: <path d="M5 3h11l5 5v11a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2ZM7 3v5h8V3M7 21v-7h10v7" />,
  clock: <path d="M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM12 7v5l3.5 2" />,
  examples: <path d="M4 4h7v7H4ZM13 4h7v7h-7ZM4 13h7v7H4ZM16.5 13v7M13 16.5h7" />,
  tutorial: (
    <path d="M12 6.5C10 4.8 7 4.2 3 4.5v14c4-.3 7 .3 9 2 2-1.7 5-2.3 9-2v-14c-4-.3-7 .3-9 2ZM12 6.5v14" />
  ),
  pdf: <path d="M13 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V9ZM13 3v6h6M8.5 13h7M8.5 17h5" />,
  share: <path d="M12 15V3M7.5 7 12 3l4.5 4M5 12v7a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-7" />,
  download: <path d="M12 3v12M7.5 11l4.5 4.5 4.5-4.5M4 20h16" />,
  copy: (
    <path d="M10 8h9a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-9a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2ZM16 8V5a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v9a2 2 0 0 0 2 2h3" />
  ),
  trash: (
    <path d="M4 6.5h16M9 6.5V4a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v2.5M6 6.5l.9 12.7a2 2 0 0 0 2 1.8h6.2a2 2 0 0 0 2-1.8L18 6.5M10 11v5.5M14 11v5.5" />
  ),
  pencil: <path d="m15.5 4.5 4 4L8 20l-5 1 1-5ZM13 7l4 4" />,

  // Playground
  playground: <path d="M12 3 21 8v8l-9 5-9-5V8ZM3 8l9 5 9-5M12 13v8" />,
  move: (
    <path d="M12 3v18M3 12h18M9.5 5.5 12 3l2.5 2.5M9.5 18.5 12 21l2.5-2.5M5.5 9.5 3 12l2.5 2.5M18.5 9.5 21 12l-2.5 2.5" />
  ),
  enlarge: <path d="M14 4h6v6M10 20H4v-6M20 4l-6.5 6.5M4 20l6.5-6.5" />,
  shrink: <path d="M20 10h-6V4M4 14h6v6M14 10l6.5-6.5M10 14l-6.5 6.5" />,
  ownWindow: <path d="M10 5H6a2 2 0 0 0-2 2v11a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2v-4M14 3h7v7M21 3l-9 9" />,

  // Robot
  robot: (
    <>
      <path d="M7 8h10a3 3 0 0 1 3 3v5a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3v-5a3 3 0 0 1 3-3ZM12 8V4.5M9.5 15.5h5M1.5 12v3M22.5 12v3" />
      <path d="M12 3.5h.01M9 12h.01M15 12h.01" strokeWidth="3" />
    </>
  ),
  controller: (
    <path d="M7 7h10a5 5 0 0 1 5 5.5c-.2 3.2-1 5-2.6 5-1.9 0-2.4-2.5-4.4-2.5H9c-2 0-2.5 2.5-4.4 2.5-1.6 0-2.4-1.8-2.6-5A5 5 0 0 1 7 7ZM8 9.5v4M6 11.5h4M16 11.5h.01" />
  ),
  arm: (
    <path d="M4 20.5h9M8.5 20.5v-4M8.5 12.5a2 2 0 1 0 0 4 2 2 0 0 0 0-4ZM9.3 12.7l2-5M12 3.8a2 2 0 1 0 0 4 2 2 0 0 0 0-4ZM13.8 6.7l3.7 2.1M15.6 13c-.6-2.2.5-4.2 1.9-4.2s3 1.4 2.9 3.7" />
  ),
  bluetooth: <path d="m6.5 7.5 11 9L12 21V3l5.5 4.5-11 9" />,
  battery: <path d="M5 7h12a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V9a2 2 0 0 1 2-2ZM22 10.5v3" />,
  link: (
    <path d="M10 14a4.5 4.5 0 0 0 6.4 0l3.2-3.2a4.5 4.5 0 0 0-6.4-6.4L12 5.6M14 10a4.5 4.5 0 0 0-6.4 0l-3.2 3.2a4.5 4.5 0 0 0 6.4 6.4L12 18.4" />
  ),
  unlink: (
    <path d="M15.5 14.5 19.6 10.8a4.5 4.5 0 0 0-6.4-6.4L12 5.6M8.5 9.5l-4.1 3.7a4.5 4.5 0 0 0 6.4 6.4L12 18.4M3 3l18 18" />
  ),

  // Panels and tools
  tools: (
    <path d="M4 7h9M19 7h1M4 17h1M11 17h9M16 4.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5ZM8 14.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5Z" />
  ),
  help: (
    <>
      <path d="M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM9.3 9.3a2.8 2.8 0 0 1 5.4.9c0 1.9-2.7 2.3-2.7 3.8" />
      <path d="M12 17h.01" strokeWidth="2.6" />
    </>
  ),
  monitor: <path d="M3 18a9.5 9.5 0 1 1 18 0M12 15.5l4-5.5M12 15.5h.01M3 18h3M18 18h3" />,
  console: (
    <path d="M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2ZM7 9l3 3-3 3M13 15h4" />
  ),
  keyboard: (
    <path d="M4 6h16a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2ZM6.5 10h.01M10 10h.01M14 10h.01M17.5 10h.01M8 14h8" />
  ),
  sounds: (
    <path d="M9 18V6l10-2v12M9 18a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0ZM19 16a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0Z" />
  ),
  speech: <path d="M11 5 6.5 9H3v6h3.5l4.5 4ZM15 9a4.5 4.5 0 0 1 0 6M18 6a9 9 0 0 1 0 12" />,
  theme: (
    <>
      <path d="M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18Z" />
      <path d="M12 3a9 9 0 0 1 0 18Z" fill="currentColor" />
    </>
  ),
  language: (
    <path d="M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM3 12h18M12 3c5 5.5 5 12.5 0 18M12 3c-5 5.5-5 12.5 0 18" />
  ),
  logic: <path d="M4 5h6v5H4ZM14 14h6v5h-6ZM7 10v4a2.5 2.5 0 0 0 2.5 2.5H14M14 7.5h6" />,
  gift: (
    <path d="M4 12h16v9H4ZM3 8h18v4H3ZM12 8v13M12 8c-5 0-6.5-5-3.5-5S12 8 12 8ZM12 8c5 0 6.5-5 3.5-5S12 8 12 8Z" />
  ),
  message: <path d="M5 4h14a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-7l-5 4v-4H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2Z" />,
  people: (
    <path d="M9 4.5a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7ZM2.5 20v-1a5 5 0 0 1 5-5h3a5 5 0 0 1 5 5v1M16 4.8a3.5 3.5 0 0 1 0 6.4M18 14.3a5 5 0 0 1 3.5 4.7v1" />
  ),
  book: <path d="M6 3h13v18H6a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2ZM4 18.5A2 2 0 0 1 6 17h13M9 7.5h6" />,
  lightBulb: <path d="M9 17.5c0-2.5-3-3.8-3-8a6 6 0 0 1 12 0c0 4.2-3 5.5-3 8ZM10 21h4" />,
  variable: <path d="M7 4c-3 4.5-3 11.5 0 16M17 4c3 4.5 3 11.5 0 16M9.5 9l5 6M14.5 9l-5 6" />,
  list: <path d="M9 6h12M9 12h12M9 18h12M4 6h.01M4 12h.01M4 18h.01" />,
  eye: (
    <path d="M2.5 12C5 7.5 8.2 5.5 12 5.5s7 2 9.5 6.5c-2.5 4.5-5.7 6.5-9.5 6.5S5 16.5 2.5 12ZM12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6Z" />
  ),

  // Signs
  close: <path d="m6 6 12 12M18 6 6 18" />,
  check: <path d="m4.5 12.5 5 5 10-11" />,
  warning: (
    <>
      <path d="M10.3 4.2 2.7 17.5A2 2 0 0 0 4.4 20.5h15.2a2 2 0 0 0 1.7-3L13.7 4.2a2 2 0 0 0-3.4 0ZM12 9.5v4" />
      <path d="M12 17h.01" strokeWidth="2.6" />
    </>
  ),
  error: (
    <>
      <path d="M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM12 7.5v5" />
      <path d="M12 16.5h.01" strokeWidth="2.6" />
    </>
  ),
  info: (
    <>
      <path d="M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18ZM12 11.5v5" />
      <path d="M12 7.5h.01" strokeWidth="2.6" />
    </>
  ),
  search: <path d="M10.5 3.5a7 7 0 1 0 0 14 7 7 0 0 0 0-14ZM15.6 15.6 21 21" />,
  plus: <path d="M12 5v14M5 12h14" />,
  refresh: <path d="M20 4v5.5h-5.5M4 20v-5.5h5.5M19.5 9.5A8 8 0 0 0 5.3 8M4.5 14.5A8 8 0 0 0 18.7 16" />,
  offline: (
    <path d="M3 3l18 18M5 12.5a10 10 0 0 1 4.5-2.6M2 9a15 15 0 0 1 4.5-2.9M11 5a15 15 0 0 1 11 4M8.5 16a5 5 0 0 1 7 0M12 20h.01" />
  ),
  chevronUp: <path d="m6 15 6-6 6 6" />,
  chevronDown: <path d="m6 9 6 6 6-6" />,
  chevronStart: <path d="m15 6-6 6 6 6" />,
  chevronEnd: <path d="m9 6 6 6-6 6" />,
} satisfies Record<string, ReactElement>;

/**
 * Follows from the keys of the table, so a new drawing is a valid name at once, and a removed or
 * renamed one fails to compile wherever it is still used, the set of directed pictures included.
 * This works because the table is checked with "satisfies": a type annotation of Record<string,
 * ReactElement> would widen the keys to string, and a misspelt name would pass unnoticed.
 */
export type IconName = keyof typeof drawings;

/**
 * Pictures that point along the line of reading, and the question mark: they turn round in languages written right to left.
 * Play and step are the signs of every recorder and look the same everywhere.
 */
const directed = new Set<IconName>([
  'undo',
  'redo',
  'hideToolbox',
  'showToolbox',
  'chevronStart',
  'chevronEnd',
  'list',
  'logic',
  'help',
]);

/**
 * Nothing here is required. When both name and src are given, src wins: ButtonBase hands over its
 * icon as name and its svgComp or iconPath as src, so a button with an icon and a ready picture
 * shows the ready picture. With neither, the wrapper and the box are still drawn, but empty.
 */
interface IconProps {
  /** A picture of the family. */
  name?: IconName;
  /** In its place: the path of a picture file, or a ready picture. */
  src?: string | ReactElement;
  /** The height of the picture's box as a style length; the default is 24 px. */
  sizeStyle?: string;
  /**
   * Stands in a span of its own after the picture's box, and an empty caption leaves that span
   * out. ButtonBase fills it only for labelAsCaption and then drops its own label, or the text
   * would appear twice.
   */
  caption?: ReactNode;
  /**
   * Goes on the outermost span, so it names the picture together with its caption, not the svg or
   * img inside.
   */
  id?: string;
}

/**
 * Chooses between three sources in a fixed order: a file path, a ready element, then a drawing of
 * the family. Icon makes the same typeof test on src for its wrapper class, so "for_img" goes with
 * an img element and "for_svg" with everything else. A new kind of source has to be added in both
 * places, or the styles will not match the content.
 */
function picture({ name, src }: IconProps): ReactNode {
  // The empty alt marks the picture as decoration, so screen readers skip it instead of reading
  // out the file name. Without draggable={false} the browser would let the mouse pull the image
  // away, for instance when a press on a button slips a little.
  if (typeof src === 'string') return <img className="icon" src={src} alt="" draggable={false} />;
  // Covers two cases at once. A ready element is returned untouched: it gets none of the
  // attributes below, neither the line style nor aria-hidden nor the turning class, and must bring
  // what it needs. With no src and no name the result is undefined, which React draws as nothing.
  // Past this line name is certain to be a key of the table.
  if (src || !name) return src;
  // The stroke settings stand once here, and the shapes inherit them unless they set their own.
  // Everything scales with the viewBox: an svg shown 18 px high draws its 2 unit strokes 1.5 px
  // wide. No size is set here, since sizeStyle acts on the span around it. "undo" gets the class
  // icon_directed, while "play" gets no class attribute at all. aria-hidden keeps the drawing from
  // screen readers, and focusable="false" keeps it out of the Tab order in browsers that would
  // stop at an svg.
  return (
    <svg
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={directed.has(name) ? 'icon_directed' : undefined}
      aria-hidden="true"
      focusable="false"
    >
      {drawings[name]}
    </svg>
  );
}

/** A picture beside a text that says the same: screen readers pass over it. */
export const Icon = (props: IconProps) => (
  <span className={`icon_wrapper ${typeof props.src === 'string' ? 'for_img' : 'for_svg'}`} id={props.id}>
    <span className="icon" style={props.sizeStyle ? { blockSize: props.sizeStyle } : undefined}>
      {picture(props)}
    </span>
    {props.caption ? <span className="icon_caption">{props.caption}</span> : null}
  </span>
);
