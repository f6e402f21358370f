/*
 * Draws the small pictures of the feedback dialog as inline SVG, chosen by name. SVGIcon makes the
 * frame and takes the strokes from getPath, while getViewBox supplies the box unless the caller
 * passes one. An unknown name leaves the frame empty and raises no error.
 */
import type { CSSProperties, ReactElement } from 'react';

/**
 * Once the disc is filled, eyes and mouth change to the surface colour, or they would vanish in
 * it.
 */
const face = (mouth: string, fill: string, isSelected: boolean) => (
  <>
    <circle cx="15.4" cy="15.4" r="13.9" fill={isSelected ? fill : 'none'} stroke={fill} strokeWidth="2.4" />
    <g
      fill="none"
      stroke={isSelected ? 'var(--color-surface)' : fill}
      strokeWidth="2.6"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <path d="M10.6 12v.4M20.2 12v.4" strokeWidth="3.4" />
      <path d={mouth} />
    </g>
  </>
);

/**
 * The frown is this curve turned over: y grows downwards, so control points 4.4 below the ends
 * make a smile, and 4.4 above them a frown.
 */
const smile = 'M9.4 18.6c3 4.4 9 4.4 12 0';
const frown = 'M9.4 21.6c3-4.4 9-4.4 12 0';

/** The pictures of the feedback dialog. A face is filled while it is the chosen one. */
function getPath(name: string, fill: string, selectedName: string): ReactElement | null {
  switch (name) {
    case 'smile':
      return face(smile, fill, selectedName === 'smile');
    case 'frown':
      return face(frown, fill, selectedName === 'frown');
    // These two are filled whatever selectedName says.
    case 'smileSelected':
      return face(smile, fill, true);
    case 'frownSelected':
      return face(frown, fill, true);
    case 'checkmark':
      return (
        <path d="m6 16 6.5 6.5L25 9" fill="none" stroke={fill} strokeWidth="3.4" strokeLinecap="round" />
      );
    case 'closeButton':
      return <path d="m3 3 10.2 10.2M13.2 3 3 13.2" stroke={fill} strokeWidth="2.4" strokeLinecap="round" />;
    default:
      return null;
  }
}

/**
 * The cross runs from 3 to 13.2, which is centred in a box of 16.19; in the larger one it would
 * sit in a corner.
 */
export const getViewBox = (name: string): string =>
  name === 'closeButton' ? '0 0 16.19 16.19' : '0 0 30.85 30.85';

interface SVGIconProps {
  name?: string;
  style?: CSSProperties;
  fill?: string;
  viewBox?: string;
  width?: string;
  height?: string;
  className?: string;
  title?: string;
  selectedName?: string;
  aspectRatio?: string;
}

/**
 * Without a title the picture is hidden from screen readers, so the control around it needs a name
 * of its own.
 */
export const SVGIcon = ({
  name = '',
  style = {},
  fill = '#000',
  viewBox = '',
  width = '100%',
  height = '100%',
  className = '',
  title = '',
  selectedName = '',
  aspectRatio = '',
}: SVGIconProps) => (
  <svg
    width={width}
    height={height}
    style={style}
    className={className}
    viewBox={viewBox || getViewBox(name)}
    preserveAspectRatio={aspectRatio || undefined}
    aria-hidden={!title}
  >
    <title>{title}</title>
    {getPath(name, fill, selectedName)}
  </svg>
);
