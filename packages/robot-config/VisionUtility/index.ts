export { OrvaneVisionUtility } from './OrvaneVisionUtility';
