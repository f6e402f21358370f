export { BlockEditorMyBlockWorkspaceController } from './BlockEditorMyBlockWorkspaceController';
export {
  BlockEditorWorkspaceBaseController,
  setControllerLog,
} from './BlockEditorWorkspaceBaseController';
export { BlockEditorWorkspaceController } from './BlockEditorWorkspaceController';
export { cloneStack } from './farStacks';
