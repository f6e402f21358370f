export { BlockEditorMyBlockWorkspaceController } from './BlockEditorMyBlockWorkspaceController';
export {
  BlockEditorWorkspaceBaseController,
  setControllerLog,
} from './BlockEditorWorkspaceBaseController';
export { BlockEditorWorkspaceController } from './BlockEditorWorkspaceController';
export { cloneStack } from './farStacks';
export { whenHandsAreFree } from './handsFree';
export { zoomCorner } from './programPlace';
