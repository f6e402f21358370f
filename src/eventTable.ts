export { EventTable } from '@pelmora/basics';
