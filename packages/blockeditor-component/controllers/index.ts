export {
  BlockEditorWorkspaceBaseController,
  type ControllerLog,
  setControllerLog,
} from './BlockEditorWorkspaceBaseController';
export { BlockEditorWorkspaceController } from './BlockEditorWorkspaceController';
