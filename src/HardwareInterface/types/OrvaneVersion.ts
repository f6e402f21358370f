export { OrvaneVersion } from '@pelmora/device-vocabulary';
