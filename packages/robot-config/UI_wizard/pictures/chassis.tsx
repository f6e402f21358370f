/** A robot seen from above, with its front at the top. */
const Chassis = () => (
  <>
    <rect className="body" x="40" y="30" width="120" height="140" rx="12" />
    {[20, 162].flatMap((x) =>
      [40, 120].map((y) => (
        <rect key={`${x} ${y}`} className="solid" x={x} y={y} width="18" height="40" rx="6" />
      )),
    )}
  </>
);

/**
 * These paths are tied to the wheels drawn by Chassis. The width runs from x 29 to 171, the
 * middles of the left and right wheels, and the wheelbase from y 60 to 140, the middles of the
 * front and rear ones. Moving a wheel means redrawing them.
 */
const measureLines = {
  width: 'M29 100h142M39 92l-10 8 10 8M161 92l10 8-10 8M29 82v36M171 82v36',
  wheelbase: 'M100 60v80M92 70l8-10 8 10M92 130l8 10 8-10M42 60h116M42 140h116',
};

/**
 * The view box starts at y 20 and is 160 high, which trims the empty bands above and below the
 * chassis.
 */
export const ChassisPicture = ({ measure }: { measure: keyof typeof measureLines }) => (
  <svg className="rc_picture" viewBox="0 20 200 160" aria-hidden="true">
    <Chassis />
    <path className="arrow" d={measureLines[measure]} />
  </svg>
);

interface MarkerPlace {
  /** In percent of the marker's size. */
  x: number;
  /**
   * The sign is already turned for the screen, so a negative value moves the marker towards the
   * robot's front.
   */
  y: number;
  /**
   * In degrees, clockwise when positive. The transform lists the shift before the rotation, so the
   * marker moves along the picture's axes whatever its angle.
   */
  angle: number;
  /**
   * markerPlace sets this for 0, 180 and -180 only; at 360 the guides stay hidden, although the
   * marker looks the same as at 0.
   */
  showsGuides: boolean;
}

/** The sensor on the robot; its camera points the way it looks. */
export const GPSDisplay = ({ x, y, angle, showsGuides }: MarkerPlace) => (
  <svg className="rc_picture" viewBox="0 0 200 200" aria-hidden="true">
    <Chassis />
    <path className="faint" d="M100 190V16M94 23l6-7 6 7M8 100h182M183 94l7 6-7 6" />
    <text x="192" y="88">
      x
    </text>
    <text x="86" y="20">
      y
    </text>
    {showsGuides && (
      <>
        <circle className="faint" cx="100" cy="100" r="40" strokeDasharray="2 6" />
        <text x="120" y="20">
          0°
        </text>
        <text x="126" y="190">
          180°
        </text>
      </>
    )}
    <g className="rc_marker" style={{ transform: `translate(${x}%, ${y}%) rotate(${angle}deg)` }}>
      <rect x="84" y="84" width="32" height="32" stroke="none" />
      <path
        className="chosen"
        d="M88 95h24a3 3 0 0 1 3 3v12a3 3 0 0 1-3 3H88a3 3 0 0 1-3-3V98a3 3 0 0 1 3-3ZM96 95l-4-10h16l-4 10"
      />
    </g>
  </svg>
);
