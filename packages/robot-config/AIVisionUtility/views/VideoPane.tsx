/** The picture, the layer on which an area is marked, and the buttons below them. */
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { translate as t } from '../../settings';
import type { AIVisionSession } from '../AIVisionSession';
import { FRAME, type Rect } from '../detection/colorModel';
import type { AIVisionVideo } from '../video/AIVisionVideo';
import { AIVisionVideoRender } from '../video/AIVisionVideoRender';
import { afterKey, arrowKeys, getRect, isLargeEnough, type Point } from '../video/selection';
import { IconButton, useObserved, useServices } from './parts';

/**
 * The mark is placed in percent of the frame, so it keeps its place however large the picture is
 * drawn: `percent(40, 160)` gives `25%`.
 */
const percent = (part: number, whole: number) => `${(100 * part) / whole}%`;

/** By selection mode. The pointer shows the shape. A circle is kept as the rectangle around it. */
const shapes = ['plain', 'rectangle', 'circle'] as const;

interface SelectionProps {
  selectionMode: 0 | 1 | 2;
  area?: Rect;
  /**
   * Called without an area, it clears the selection.
   */
  onSelect(area?: Rect): void;
}

/**
 * A drag lives only in this component; `onSelect` is told once, when the pointer is released. The
 * spoken text reads `area` and not the drag, so it does not change while the pointer moves.
 */
function AIVisionVideoSelection({ selectionMode, area, onSelect }: SelectionProps) {
  const [drag, setDrag] = useState<{ from: Point; to: Point }>();
  // A running drag hides the area selected before; if the drag is cancelled, that area shows
  // again.
  const shown = drag ? getRect(drag.from, drag.to) : area;
  // Turns a position in the window into one in the frame, whatever size the element has on screen.
  // With the element 200 pixels wide and its left edge at 50, a pointer at 150 gives half of
  // `FRAME.width`. A captured pointer may lie outside the element, which gives values below zero
  // or beyond the frame.
  const pointOf = ({ currentTarget, clientX, clientY }: PointerEvent): Point => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    return { x: ((clientX - left) * FRAME.width) / width, y: ((clientY - top) * FRAME.height) / height };
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const step = arrowKeys[event.key];
    // Other keys keep their usual effect, such as Tab moving the focus. The deleting keys count
    // only while there is an area to remove.
    if (!step && !(area && ['Escape', 'Delete', 'Backspace'].includes(event.key))) return;
    event.preventDefault();
    // Without a step the key was a deleting one, so `undefined` is passed on and the area goes.
    onSelect(step && afterKey(area, step, event.shiftKey));
  };
  return (
    <div
      className="vision_selection"
      data-shape={shapes[selectionMode]}
      role="application"
      aria-label={t('vision.pictureKeys')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: an area is marked here with the arrow keys
      tabIndex={0}
      onKeyDown={onKeyDown}
      onPointerDown={(event) => {
        // Moves and the release keep coming to this element after the pointer has left it, so a
        // drag can end outside the picture.
        event.currentTarget.setPointerCapture(event.pointerId);
        setDrag({ from: pointOf(event), to: pointOf(event) });
      }}
      onPointerMove={(event) => drag && setDrag({ from: drag.from, to: pointOf(event) })}
      onPointerUp={(event) => {
        // The end is taken from the release itself, not from the last move.
        const dragged = drag && getRect(drag.from, pointOf(event));
        setDrag(undefined);
        // A drag that is not large enough clears the selection instead of marking an area.
        onSelect(dragged && isLargeEnough(dragged) ? dragged : undefined);
      }}
      onPointerCancel={() => setDrag(undefined)}
    >
      {shown && (
        <div
          className="vision_mark"
          style={{
            left: percent(shown.x, FRAME.width),
            top: percent(shown.y, FRAME.height),
            width: percent(shown.width, FRAME.width),
            height: percent(shown.height, FRAME.height),
          }}
        />
      )}
      <span className="vision_spoken" aria-live="polite">
        {area &&
          t('vision.marked', {
            x: area.x / 2,
            y: area.y / 2,
            width: area.width / 2,
            height: area.height / 2,
          })}
      </span>
    </div>
  );
}

export function VideoPane({ video, session }: { video: AIVisionVideo; session: AIVisionSession }) {
  const { waitingText, problem, seen, selection } = useObserved(video);
  const { videoPaused } = session.getState();
  const { downloadFile } = useServices();
  // The key of a translation, not the text itself; empty means there is nothing to say.
  const [news, setNews] = useState('');
  const element = useRef<HTMLVideoElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  // Effects run once the elements are in the page, so both refs are set here. What `start` returns
  // serves React as the cleanup, run when the pane goes or another `video` is passed.
  useEffect(() => video.start(new AIVisionVideoRender(canvas.current!), element.current!), [video]);
  useEffect(() => {
    // A message goes after five seconds. A different one that arrives earlier clears the old timer
    // and so gets its full time.
    const timer = news ? setTimeout(() => setNews(''), 5000) : undefined;
    return () => clearTimeout(timer);
  }, [news]);
  const hasPicture = waitingText === '';
  return (
    <section className="rc_list vision_pane">
      <div className="vision_picture" id="vision_picture">
        <video ref={element} muted playsInline tabIndex={-1} aria-hidden="true" />
        <canvas ref={canvas} role="img" aria-label={waitingText || t('generic live video feed message')} />
        {hasPicture && <AIVisionVideoSelection selectionMode={0} area={selection} onSelect={video.select} />}
        {problem && (
          <div className="vision_trouble" role="alert">
            <p>{t(problem)}</p>
            <IconButton icon="refresh" onClick={video.restart}>
              {t('vision.tryAgain')}
            </IconButton>
          </div>
        )}
      </div>
      <div className="rc_row vision_picture_buttons" id="vision_picture_buttons">
        <IconButton
          icon={videoPaused ? 'play' : 'stop'}
          isEnabled={hasPicture || videoPaused}
          onClick={() => session.setVideoPaused(!videoPaused)}
        >
          {videoPaused ? t('vision.resume') : t('vision.freeze')}
        </IconButton>
        <IconButton
          icon="copy"
          isEnabled={hasPicture}
          onClick={async () =>
            setNews((await video.copyImageToClipboard()) ? 'vision.copied' : 'vision.notCopied')
          }
        >
          {t('vision.copy')}
        </IconButton>
        <IconButton
          icon="download"
          isEnabled={hasPicture}
          onClick={async () => setNews((await video.saveImage(downloadFile)) ? '' : 'vision.notSaved')}
        >
          {t('vision.save')}
        </IconButton>
      </div>
      <p className="vision_note" role="status">
        {news && t(news)}
      </p>
      <ul className="vision_seen" aria-label={t('vision.seen')}>
        {seen.slice(0, 8).map((line, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line has no identity but its place
          <li key={place}>{line}</li>
        ))}
      </ul>
    </section>
  );
}
