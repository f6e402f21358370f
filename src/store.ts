export { createStore, type Store } from '@pelmora/basics';
