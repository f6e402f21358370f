export {
  OrvaneAIObjectTypes,
  OrvaneAIVisionAIModelUpdateStates,
  OrvaneAIVisionUpdateStates,
  OrvaneBrainUpdateStates,
  OrvaneControllerUpdateStates,
  OrvaneFlennUpdateStates,
  OrvaneSarvikUpdateStates,
  OrvaneSerialDeviceConnectionStates,
  UpdateNeededOptions,
} from '@pelmora/device-vocabulary';
