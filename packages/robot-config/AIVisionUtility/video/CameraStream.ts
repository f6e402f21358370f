/** Finds the robot's camera among the computer's video devices, and keeps its stream open. */
import { log } from '../../log';
import { RCSettings } from '../../settings';
import { FRAME } from '../detection/colorModel';

/** Keys of the texts that say what to do. */
export type VideoProblem =
  'vision.cameraRefused' | 'vision.cameraMissing' | 'vision.cameraBusy' | 'vision.noVideo';

/** Milliseconds between two looks: the video device may come a while after the serial port. */
const searchInterval = 1000;

const release = (stream?: MediaStream) => {
  for (const track of stream?.getTracks() ?? []) track.stop();
};

const isOurs = ({ label }: MediaDeviceInfo): boolean =>
  /AI ?Vision/i.test(label) ||
  (RCSettings.builtInCamera !== null && label.includes(RCSettings.TARGET_PLATFORM));

const videoDevices = async () =>
  (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');

async function open(): Promise<MediaStream | undefined> {
  let devices = await videoDevices();
  let first: MediaStream | undefined;
  try {
    // Names are blank until some camera has been allowed; some browsers tell them only while it is open.
    if (devices.some(({ label }) => label === '')) {
      first = await navigator.mediaDevices.getUserMedia({ video: true });
      devices = await videoDevices();
    }
  } finally {
    release(first);
  }
  const found = devices.find(isOurs);
  return (
    found && navigator.mediaDevices.getUserMedia({ video: { deviceId: { exact: found.deviceId }, ...FRAME } })
  );
}

const problems: Record<string, VideoProblem> = {
  NotAllowedError: 'vision.cameraRefused',
  SecurityError: 'vision.cameraRefused',
  NotReadableError: 'vision.cameraBusy',
};

/**
 * Looks until it has the stream, and again whenever that ends; `onStream` hears of both. Only a refusal ends the search, as
 * nobody should be asked twice. Answers the operation that ends it all and lets go of the camera.
 */
export function followCameraStream(
  onStream: (stream?: MediaStream) => void,
  onProblem: (problem: VideoProblem) => void,
): () => void {
  let isOver = false;
  let stream: MediaStream | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const lookLater = () => {
    timer = setTimeout(look, searchInterval);
  };

  async function look(): Promise<void> {
    let problem: VideoProblem = 'vision.cameraMissing';
    stream = await open().catch((error: Error) => {
      log.info('no video:', error);
      problem = problems[error?.name] ?? problem;
      return undefined;
    });
    if (isOver) return release(stream);
    if (stream) {
      stream.getTracks()[0]?.addEventListener('ended', () => {
        if (isOver) return;
        onStream();
        lookLater();
      });
      return onStream(stream);
    }
    onProblem(problem);
    if (problem !== ('vision.cameraRefused' as VideoProblem)) lookLater();
  }

  void look();
  return () => {
    isOver = true;
    clearTimeout(timer);
    release(stream);
  };
}
