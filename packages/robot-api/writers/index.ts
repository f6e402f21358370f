/** Stand-ins for the robots' libraries, made from their interfaces: for tests, demos and the stand-in compiler. */
export { cppHeader } from './cppHeader';
export { RECORDED_CALL, recordingModules } from './recordingModules';
