/** The demo's camera: a stand-in on the serial link, and a drawn clip in place of the browser's video devices. */
import type { Desk } from '../controllers';
import { plugCameraIn } from '../controllers/camera';
import { drawFrame } from '../controllers/clip';

function playClip(): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 });
  const context = canvas.getContext('2d')!;
  const stream = canvas.captureStream();
  let frame = 0;
  const timer = setInterval(() => {
    if (!stream.active) clearInterval(timer);
    context.putImageData(new ImageData(drawFrame(++frame, 60 * Math.sin(frame / 10)), 640), 0, 0);
  }, 100);
  return stream;
}

export function addDemoCamera(desk: Desk): void {
  if (!['Sarvik', 'FlennController'].includes(desk.brain.type)) window.sensor = plugCameraIn(desk);
  const devices = navigator.mediaDevices;
  if (!devices) return;
  const ask = devices.getUserMedia.bind(devices);
  Object.assign(devices, {
    enumerateDevices: async () => [{ kind: 'videoinput', deviceId: 'demo', label: 'AI Vision Sensor' }],
    getUserMedia: async (wanted: MediaStreamConstraints) => (wanted.video ? playClip() : ask(wanted)),
  });
}
