export { getCommonTourSteps, TOUR_STATUS_STORAGE_KEY } from '../../Tour/steps/commonTourSteps';
export { AIVisionUtility } from './AIVisionUtility';
export { ConfigSummary } from './ConfigSummary';
