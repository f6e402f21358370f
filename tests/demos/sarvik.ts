/*
 * Starts a controller demo whose figure and lights are read from the rover at each call, so a
 * changed face, gaze or light shows.
 */
import { sarvik } from '../../tools/examples/cameraRobotPictures.mjs';
import { builtInLights } from '../controllers/roverCalls';
import { startControllerDemo } from './controllerDemo';

startControllerDemo(
  { type: 'Sarvik', name: 'Sunny' },
  {
    looks: (rover) => ({
      figure: () => sarvik(0, 0, rover.face, 1.5, undefined, rover.gaze),
      lights: () => builtInLights.map((name) => rover.lightOf(name).shown),
      things: ['#8fc31f', '#f0a830', '#3b6fd4'],
    }),
  },
);
