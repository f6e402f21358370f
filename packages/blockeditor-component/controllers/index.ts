export { BlockEditorMyBlockWorkspaceController } from './BlockEditorMyBlockWorkspaceController';
export {
  BlockEditorWorkspaceBaseController,
  setControllerLog,
} from './BlockEditorWorkspaceBaseController';
export { BlockEditorWorkspaceController, whenHandsAreFree } from './BlockEditorWorkspaceController';
export { cloneStack } from './farStacks';
export { zoomCorner } from './programPlace';
