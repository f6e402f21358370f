/** The live picture: it follows the camera's link, draws each frame, and asks the camera once a frame what it sees. */
import { log } from '../../log';
import { AIConnectionState, type AIVisionSerialInterface } from '../AIVisionSerialInterface';
import type { VideoControl } from '../AIVisionSession';
import type { Rect } from '../detection/colorModel';
import { Observable } from '../Observable';
import type { AIVisionVideoRender } from './AIVisionVideoRender';
import { followCameraStream, type VideoProblem } from './CameraStream';
import { describeSighting } from './sightings';

/** Milliseconds: the wait for a first frame, the pace where a video cannot call back, and that of the list in words. */
const STREAM_TIMEOUT = 10_000;
const frameInterval = 100;
const wordsInterval = 300;

export interface VideoState {
  /** The test pattern's text; empty while there is a picture. */
  waitingText: string;
  problem?: VideoProblem;
  /** What the picture shows, in words. */
  seen: string[];
  /** The marked area, once it is large enough. */
  selection?: Rect;
}

/**
 * Frames come by one of two ways: from a stream that `followCameraStream` finds, or from the
 * port's `newVideoFrame` event. Both end in `onFrame`, which hands the picture to the renderer and
 * then asks the port for the objects in it. Every change of link or source goes through
 * `onStream`, which first undoes what the one before had set up.
 */
export class AIVisionVideo extends Observable<VideoState> implements VideoControl {
  private renderer?: AIVisionVideoRender;
  private element?: HTMLVideoElement;
  private isCameraConnected = false;
  private isPaused = false;
  private endSearch?: () => void;
  private stopFrameCapture?: () => void;
  private streamTimer?: ReturnType<typeof setTimeout>;

  constructor(private readonly visionPort: AIVisionSerialInterface) {
    // A space, not an empty text: `onFrame` takes an empty one to mean that a picture is already
    // showing.
    super({ waitingText: ' ', seen: [] });
  }

  /** Answers the operation that lets go of the camera, the timers and the port. */
  start(renderer: AIVisionVideoRender, element: HTMLVideoElement): () => void {
    const port = this.visionPort;
    this.renderer = renderer;
    this.element = element;
    port.on('connectionStateChange', this.onConnectionStateChange);
    port.on('newVideoFrame', this.onFrame);
    // The event tells of later changes only, so the present state is read once here.
    this.isCameraConnected = port.isConnected;
    this.restart();
    const words = setInterval(() => this.tellSightings(), wordsInterval);
    return () => {
      port.off('connectionStateChange', this.onConnectionStateChange);
      port.off('newVideoFrame', this.onFrame);
      clearInterval(words);
      // With this false, the restart ends the search and the capture and begins neither a new
      // search nor a new timeout. The renderer must go last, because `onStream` returns early
      // without one and would leave the capture running.
      this.isCameraConnected = false;
      this.restart();
      this.renderer = undefined;
    };
  }

  private onConnectionStateChange = (state: AIConnectionState): void => {
    const isConnected = state === AIConnectionState.Connected;
    // Steps between two unconnected states, or a repeated report, must not restart a running
    // picture.
    if (isConnected === this.isCameraConnected) return;
    this.isCameraConnected = isConnected;
    this.restart();
  };

  /** Also on the person's wish, after a problem. */
  restart = (): void => {
    this.endSearch?.();
    // Without a stream this stops the old capture and shows the test pattern until a new source
    // delivers.
    this.onStream();
    const isOwnDevice = this.isCameraConnected && !this.visionPort.framesProvidedByInterface;
    this.endSearch = isOwnDevice
      ? followCameraStream(this.onStream, (problem) => this.set({ problem }))
      : undefined;
  };

  private onStream = (stream?: MediaStream): void => {
    const { element, renderer } = this;
    if (!element || !renderer) return;
    this.stopFrameCapture?.();
    clearTimeout(this.streamTimer);
    element.srcObject = stream ?? null;
    renderer.setDetectedObjects([]);
    this.set({
      waitingText: renderer.renderTestPattern(this.isCameraConnected),
      problem: undefined,
      selection: undefined,
    });
    // The timeout also runs while no stream has been found, and for frames that come through the
    // port. A problem that the search has already named is kept, as it says more than the general
    // one.
    if (this.isCameraConnected)
      this.streamTimer = setTimeout(
        () => this.set({ problem: this.state.problem ?? 'vision.noVideo' }),
        STREAM_TIMEOUT,
      );
    if (!stream) return;
    element.play().catch((error) => log.info('the video did not play:', error));
    this.startFrameCapture(element);
  };

  private startFrameCapture(element: HTMLVideoElement): void {
    // Without the callback the element is looked at ten times a second, and skipped while it holds
    // no decoded frame.
    if (!element.requestVideoFrameCallback) {
      const timer = setInterval(
        () => element.readyState >= element.HAVE_CURRENT_DATA && this.onFrame(element),
        frameInterval,
      );
      this.stopFrameCapture = () => clearInterval(timer);
      return;
    }
    const updateFrameCapture = () => {
      // A request is good for one frame, so each call makes the next. It does so before the frame
      // is handled, so an error there does not end the chain, and `request` is always the one to
      // cancel.
      request = element.requestVideoFrameCallback(updateFrameCapture);
      this.onFrame(element);
    };
    let request = element.requestVideoFrameCallback(updateFrameCapture);
    this.stopFrameCapture = () => element.cancelVideoFrameCallback(request);
  }

  private onFrame = (frame: CanvasImageSource): void => {
    // The text is still set until the first frame after a restart, and that frame passes even
    // while paused. Later ones are dropped until the pause ends.
    const isFirst = this.state.waitingText !== '';
    // A test pattern is not worth freezing.
    if (!this.isCameraConnected || (this.isPaused && !isFirst)) return;
    clearTimeout(this.streamTimer);
    if (isFirst) this.set({ waitingText: '', problem: undefined });
    this.renderer?.setVideo(frame);
    // Not awaited: a slow or failed answer from the camera does not hold up the picture.
    this.pullDetectedObjectsFromSensor().catch((error) => log.warn('no objects:', error));
  };

  private async pullDetectedObjectsFromSensor(): Promise<void> {
    const objects = await this.visionPort.grabDetectedObjects();
    // The link may have gone or a pause begun during the wait, so both are checked again. Without
    // an answer the earlier objects stay.
    if (objects && this.isCameraConnected && !this.isPaused) this.renderer?.setDetectedObjects(objects);
  }

  private tellSightings(): void {
    const seen = this.renderer?.sightings.map(describeSighting) ?? [];
    // Observers are told only when the words differ, not at each tick.
    if (seen.join() !== this.state.seen.join()) this.set({ seen });
  }

  private tell(what: string, change: (renderer: AIVisionVideoRender) => void): void {
    if (!this.renderer)
      return void log.error(`unable to set ${what} information as the renderer is undefined`);
    change(this.renderer);
    // While paused no new frame comes to show the change, so the frozen image is processed again.
    if (this.isPaused) this.renderer.processCurrentImage();
  }

  setColors: VideoControl['setColors'] = (colors) =>
    this.tell('color', (renderer) => renderer.setColorNames(colors));
  setCodes: VideoControl['setCodes'] = (codes) =>
    this.tell('code', (renderer) => renderer.setCodeNames(codes));
  updateModelMetadata: VideoControl['updateModelMetadata'] = (model) =>
    this.renderer?.updateModelMetadata(model);

  setPauseCameraFrameUpdates(paused: boolean): void {
    // The stream and its capture go on during a pause; `onFrame` and late answers look at this
    // flag.
    this.isPaused = paused;
  }

  select = (selection?: Rect): void => this.set({ selection });

  /** A mark that has taught its colour is gone: the box that was found takes its place. */
  grabColorInformation() {
    // Null without a mark, without a renderer, or when the area yields no colour. The mark then
    // stays, so it can be moved and tried again.
    const color = (this.state.selection && this.renderer?.colorOf(this.state.selection)) ?? null;
    if (color) this.select();
    return color;
  }

  /** These two answer whether it worked. */
  copyImageToClipboard = () => this.attempt('copy', this.renderer?.copyImage());
  saveImage = (download: Parameters<AIVisionVideoRender['saveImage']>[0]) =>
    this.attempt('save', this.renderer?.saveImage(download));

  private async attempt(what: string, work?: Promise<void>): Promise<boolean> {
    try {
      // Awaited inside the `try`, so that a rejected promise becomes false and does not reach the
      // caller.
      await work;
      return true;
    } catch (error) {
      log.debug(`Failed to ${what} image: `, error);
      return false;
    }
  }
}
