/*
 * Registers the Python generators of one set of blocks by running seven definers from three
 * modules in turn, so that a caller needs only this one function.
 */
import {
  definePGActionBlocksToPython,
  definePGDrivetrainBlocksToPython,
  definePGEventBlocksToPython,
} from './PG_Drivetrain';
import {
  definePGLooksBlocksToPython,
  definePGMagnetBlocksToPython,
  definePGSoundsBlocksToPython,
} from './PG_Looks';
import { definePGSensingBlocksToPython } from './PG_Sensing';

export function definePGBlocksToPython(): void {
  definePGActionBlocksToPython();
  definePGDrivetrainBlocksToPython();
  definePGEventBlocksToPython();
  definePGLooksBlocksToPython();
  definePGMagnetBlocksToPython();
  definePGSensingBlocksToPython();
  definePGSoundsBlocksToPython();
}
