/** The demo's camera: a stand-in on the serial link, and a drawn clip in place of the browser's video devices. */
import { tag } from '../../tools/examples/cameraRobotPictures.mjs';
import type { Desk } from '../controllers';
import { plugCameraIn } from '../controllers/camera';
import { drawFrame } from '../controllers/clip';
import type { Rover } from '../controllers/rover';
import { wallTag } from '../controllers/roverCalls';

const tagPicture = Object.assign(new Image(), {
  src: `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="80" height="80">${tag(40, 40, wallTag.id, 10)}</svg>`)}`,
});

/** Some shapes whose colours people can teach it, and what stands before the robot. */
function playClip(rover: Rover): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 });
  const context = canvas.getContext('2d')!;
  const stream = canvas.captureStream();
  let frame = 0;
  const timer = setInterval(() => {
    if (!stream.active) clearInterval(timer);
    context.putImageData(new ImageData(drawFrame(++frame, 60 * Math.sin(frame / 10)), 640), 0, 0);
    for (const { color, originX, originY, width, height } of rover.sights) {
      // The camera counts in units of two dots.
      const box = [2 * originX, 2 * originY, 2 * width, 2 * height] as const;
      context.fillStyle = color;
      if (color) context.fillRect(...box);
      else context.drawImage(tagPicture, ...box);
    }
  }, 100);
  return stream;
}

/** It sees what stands before the robot. */
export function addDemoCamera(desk: Desk, rover: Rover): void {
  if (!['Sarvik', 'FlennController'].includes(desk.brain.type)) {
    window.sensor = plugCameraIn(desk, ['red cube', 'green cube', 'blue cube']);
    window.sensor.device.rover = rover;
  }
  const devices = navigator.mediaDevices;
  if (!devices) return;
  const ask = devices.getUserMedia.bind(devices);
  Object.assign(devices, {
    enumerateDevices: async () => [{ kind: 'videoinput', deviceId: 'demo', label: 'AI Vision Sensor' }],
    getUserMedia: async (wanted: MediaStreamConstraints) => (wanted.video ? playClip(rover) : ask(wanted)),
  });
}
