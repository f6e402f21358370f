/** Versions, enumerations and errors of the devices. Small and apart, so that a first screen can name them without the protocol. */

export * from './camera';
export * from './enums';
export * from './errors';
export { OrvaneVersion } from './OrvaneVersion';
