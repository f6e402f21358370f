export { DispatcherEvent } from '@pelmora/basics';
