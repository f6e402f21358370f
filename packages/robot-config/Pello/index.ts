export { gearQuotient } from '../Declarations/drivetrain';
export { PelloPresets } from './PelloPresets';
