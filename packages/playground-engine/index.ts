/** The playground engine as a page sees it. The world, the drawing and the scenes are loaded through their addresses. */
export { engineAddresses, withParameter } from './addresses';
export { EngineContext } from './context';
export { DefaultMaze } from './maze';
export * from './protocol';
