import { createPort } from './port';

/** What projects and the top bar use of the simulator window. Only the simulator edition connects it. */
export interface SimulatorServices {
  getSceneName(): string;
  sendMazeData(maze: string): void;
  sendImageData(image: string): void;
  sendPlaygroundConfig(config: unknown, notifyReset?: boolean): void;
}

export const simulatorPort = createPort<SimulatorServices>();

/** The scenes of the Tallyrun skills playgrounds. */
export const tallyrunPlaygrounds = [
  'HALVARD22',
  'HALVARD23',
  'HALVARD24',
  'RENDAL25',
  'RENDAL26',
  'MINSTER22',
  'MINSTER23',
  'MINSTER24',
  'MINSTER25',
  'MINSTER26',
];
