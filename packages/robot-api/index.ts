/** The robots' own libraries, written down once. A line's rows lie in a folder of their own: `@pelmora/robot-api/kelda`. */
export * from './define';
export * from './programs';
export * from './queries';
export * from './types';
