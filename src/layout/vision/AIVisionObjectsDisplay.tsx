/** What Sarvik's camera finds just now, between two rulers that count as the blocks do. */

import { clamp } from '@pelmora/basics';
import { CAMERA_FIELD, type DetectedObject } from '@pelmora/device-vocabulary';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { AIVisionObjectRender } from '../../AIVisionUtility/AIVisionObjectRender';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import type { SarvikInterface } from '../../HardwareInterface/DownloadPlatform/Sarvik/SarvikInterface';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { ActionButton } from '../../widget/ActionButton';
import './vision.css';

const log = getLogger('AIVisionObjectsDisplay');

/** Pixels beside the picture, and milliseconds between two drawings. */
const rulerWidth = 50;
/**
 * Updates may come faster than this; those between two ticks are never drawn, apart from the
 * newest.
 */
const refreshInterval = 100;

/**
 * Draws a mark for every 10 units of the camera's field and a number at every 40, stretched over
 * `length` pixels. With `most` 320 and `length` 640, the mark for 160 lies at 0.5 * 637.25 + 1 =
 * 319.625 pixels.
 */
function Ruler({ axis, most, length }: { axis: 'x' | 'y'; most: number; length: number }) {
  // One more than the number of steps, so that both 0 and the end get a mark: 320 gives 33 values.
  // A fraction is cut off, so 245 would end at 240.
  const values = Array.from({ length: most / 10 + 1 }, (_, index) => index * 10);
  return (
    <div className={`vision_ruler is_${axis}`} aria-hidden="true">
      {values.map((value) => (
        <span
          key={value}
          className={value % 40 === 0 ? 'is_major' : undefined}
          style={{ [axis === 'x' ? 'left' : 'top']: (value / most) * (length - 2.75) + 1 }}
        >
          {value % 40 === 0 && <small>{value}</small>}
        </span>
      ))}
    </div>
  );
}

/** `robot` is there while it is connected. It is asked only while somebody can see the answer. */
export function AIVisionObjectsDisplay({ robot, visible }: { robot?: SarvikInterface; visible: boolean }) {
  const container = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  // A ref, since the renderer may report new words at each drawing and these need no new render.
  // They are read only when the picture is frozen.
  const label = useRef('');
  // Kept as state and not as a ref: the canvas exists only after the first render, and setting
  // this runs the effects that depend on the renderer again.
  const [renderer, setRenderer] = useState<AIVisionObjectRender>();
  const [width, setWidth] = useState<number>(CAMERA_FIELD.width);
  /** Set while the picture stands still: what it shows, in words. */
  const [stillLabel, setStillLabel] = useState<string>();
  const paused = stillLabel !== undefined;
  // Keeps the proportions of the camera's field, in whole pixels as a canvas needs them.
  const height = Math.trunc((width * CAMERA_FIELD.height) / CAMERA_FIELD.width);

  useEffect(() => {
    const made = new AIVisionObjectRender(canvas.current!, (words) => {
      label.current = words;
    });
    const configure = () => made.updateConfigurations();
    const element = container.current!;
    // A container of 600 pixels gives a picture of 550, one of 200 still gives 240, and one of
    // 1000 gives 800. The observer also reports once when observing starts, which sets the first
    // width.
    const watcher = new ResizeObserver(() => setWidth(clamp(element.clientWidth - rulerWidth, 240, 800)));
    const endings = [
      GlobalEventSystem.subscribe('ProjectData.AIVisionConfigUpdate', configure),
      GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', configure),
    ];
    // A project may have been loaded before this component was there, and no event would tell of
    // it any more.
    configure();
    watcher.observe(element);
    setRenderer(made);
    return () => {
      watcher.disconnect();
      for (const end of endings) end();
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a canvas that gets a new size is empty
  useLayoutEffect(() => renderer?.renderFrame(), [renderer, width]);

  // Losing the robot, hiding the view or freezing the picture runs the cleanup, which ends the
  // polling. The last drawing stays on the canvas.
  useEffect(() => {
    if (!robot || !visible || paused) return undefined;
    let newest: DetectedObject[] | undefined;
    const endListening = GlobalEventSystem.subscribe('HWInterface.SarvikVisionObjectsUpdate', (objects) => {
      newest = objects;
    });
    const timer = setInterval(() => {
      if (newest) renderer?.setDetectedObjects(newest);
      // Emptied after each tick, so an unchanged answer is not drawn again.
      newest = undefined;
    }, refreshInterval);
    // Not awaited: if the robot refuses, the failure is only logged and objects are polled all the
    // same.
    robot.setTagDetection(true).catch((error: unknown) => log.info('tags stay as they are:', error));
    robot.startPollingVisionObjects();
    return () => {
      robot.stopPollingVisionObjects();
      clearInterval(timer);
      endListening();
    };
  }, [robot, visible, paused, renderer]);

  return (
    <div ref={container} className="vision_objects">
      <div
        className={`vision_field ${robot ? '' : 'is_away'}`}
        style={{ gridTemplateColumns: `${rulerWidth - 14}px ${width}px` }}
      >
        <Ruler axis="x" most={CAMERA_FIELD.width} length={width} />
        <Ruler axis="y" most={CAMERA_FIELD.height} length={height} />
        <canvas
          ref={canvas}
          width={width}
          height={height}
          role="img"
          aria-label={stillLabel ?? i18n.t('generic live video feed message')}
        />
        {!robot && <p dir="auto">{i18n.t('vision.connectRobot')}</p>}
      </div>
      {(robot || paused) && (
        <ActionButton
          icon={paused ? 'play' : 'stop'}
          label={paused ? i18n.t('vision.resume') : i18n.t('vision.freeze')}
          onClickCallback={() => setStillLabel(paused ? undefined : label.current)}
        />
      )}
    </div>
  );
}
