export {
  /** @public */ OrvaneAIObjectTypes,
  OrvaneAIVisionAIModelUpdateStates,
  OrvaneAIVisionUpdateStates,
  /** @public */ OrvaneBrainUpdateStates,
  /** @public */ OrvaneControllerUpdateStates,
  OrvaneFlennUpdateStates,
  OrvaneSarvikUpdateStates,
  OrvaneSerialDeviceConnectionStates,
  /** @public */ UpdateNeededOptions,
} from '@pelmora/device-vocabulary';
