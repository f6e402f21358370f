/*
 * Shows a live picture of the robot's screen while it is on a cable, and otherwise a drawing of a
 * plug with a note. A stream captures the screen and publishes each capture in its store, from
 * where it is painted on a canvas. Clicks on the canvas go back to the robot as touches.
 */
import { type MouseEvent, useEffect, useMemo, useRef } from 'react';
import type { SarvikInterface } from '../../HardwareInterface/DownloadPlatform/Sarvik/SarvikInterface';
import { pixelsOf, SCREEN_SIDE } from '../../HardwareInterface/DownloadPlatform/Sarvik/sarvikFiles';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { isPlaying } from '../toolbar/runControl';
import { runControl } from '../toolbar/runs';
import { explain } from './dialogs';
import { createScreenStream } from './screenStream';

function LiveScreen({ robot, isShowing }: { robot: SarvikInterface; isShowing: boolean }) {
  // Kept for as long as the robot stays the same; a new stream on each drawing would restart the
  // effects below.
  const stream = useMemo(() => createScreenStream(() => robot.captureScreen()), [robot]);
  const { capture, hasFailed } = useStore(stream.store);
  const isRunning = isPlaying(useStore(runControl.store).phase);
  const canvas = useRef<HTMLCanvasElement>(null);
  // Effects run in the order they are written, so the stream has started before it is first told
  // whether anyone is watching.
  useEffect(() => stream.start(), [stream]);
  useEffect(() => stream.setWatched(isShowing), [stream, isShowing]);
  // Painting waits for an effect because the canvas exists only after the first drawing. Without a
  // capture it stays blank.
  useEffect(() => {
    if (capture)
      canvas.current?.getContext('2d')?.putImageData(new ImageData(pixelsOf(capture), SCREEN_SIDE), 0, 0);
  }, [capture]);

  function onScreenClick({ clientX, clientY, currentTarget, detail }: MouseEvent): void {
    // Measured at each click, since the page may show the canvas larger or smaller than its dots:
    // a click 60 pixels from the edge of a 240 pixel wide button lands at a quarter of the
    // screen's side. The width serves both directions because the screen is square.
    const { left, top, width } = currentTarget.getBoundingClientRect();
    // A key touches the middle.
    const dot = (offset: number) => (detail === 0 ? 0.5 : offset / width) * SCREEN_SIDE;
    robot.sendRemoteTouch(dot(clientX - left), dot(clientY - top)).catch(explain('media.robotFailed'));
  }

  // A running program's note takes precedence over this one, even after a failed capture.
  const resting = hasFailed ? 'screen.failed' : 'screen.live';
  return (
    <>
      <button
        type="button"
        className="robot_screen"
        // What two touches mean is the program's affair.
        data-each-press
        aria-label={i18n.t('screen.touch')}
        onClick={onScreenClick}
      >
        <canvas ref={canvas} width={SCREEN_SIDE} height={SCREEN_SIDE} />
      </button>
      <p className="control_note">{i18n.t(isRunning ? 'screen.running' : resting)}</p>
    </>
  );
}

/** The robot's round screen. `robot` is there while it is on its cable. */
export const SarvikScreenshotComponent = ({
  robot,
  isShowing,
}: {
  robot?: SarvikInterface;
  isShowing: boolean;
}) => (
  <section className="control_screen" aria-label={i18n.t('screen.title')}>
    {robot ? (
      <LiveScreen robot={robot} isShowing={isShowing} />
    ) : (
      <>
        <div className="robot_screen is_unplugged">
          <img
            src="static/img/ui_imgs/usb-plug.svg"
            alt={i18n.t('Robot is not connected')}
            draggable={false}
          />
        </div>
        <p className="control_note">{i18n.t('screen.needsCable')}</p>
      </>
    )}
  </section>
);
