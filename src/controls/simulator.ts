import { createPort } from './port';

/** What projects and the top bar use of the simulator window. Only the simulator edition connects it. */
export interface SimulatorServices {
  getSceneName(): string;
  sendMazeData(maze: string): void;
  sendImageData(image: string): void;
  sendPlaygroundConfig(config: unknown, notifyReset?: boolean): void;
}

export const simulatorPort = createPort<SimulatorServices>();
