export { BlockEditorMyBlockWorkspaceController } from './BlockEditorMyBlockWorkspaceController';
export {
  BlockEditorWorkspaceBaseController,
  type ControllerLog,
  setControllerLog,
} from './BlockEditorWorkspaceBaseController';
export { BlockEditorWorkspaceController } from './BlockEditorWorkspaceController';
export { cloneStack } from './farStacks';
