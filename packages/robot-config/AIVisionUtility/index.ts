/** What a host needs to reach an AI camera and to draw what it sees. The dialog is in `views`. */
export * from './AIVisionSerialInterface';
export * from './models';
export * from './sensorSettings';
export * from './video/sightings';
