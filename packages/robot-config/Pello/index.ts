export { PelloPresets } from './PelloPresets';
