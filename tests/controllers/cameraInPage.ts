/** Runs in a page after the desk is there: the AI vision sensor is `window.sensor`. */
import { plugCameraIn } from './camera';

window.sensor = plugCameraIn(window.desk);
