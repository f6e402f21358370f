/*
 * Puts together the logo, the File and Tools menus, the field with the project's name and the
 * buttons for undo and redo. The menus' options are computed anew at each drawing, so TopMenu
 * listens to stores whose values it does not use. The undo buttons read one of two stores,
 * depending on the mode. The one for blocks is brought up to date through manageUndoRedo when the
 * program changes, the undo stack is emptied or a project loads.
 */
import { useEffect, useMemo } from 'react';
import { off, on } from '../BlockEditor/BlockEditorController';
import { getMainWorkspace } from '../BlockEditor/Core/registry';
import { blockEditorPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { textHistoryStore } from '../controls/textEditor';
import { menuStore } from '../controls/topMenu';
import { recentListStore } from '../FileSys/recentList';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { useAppState } from '../useAppState';
import { useStore } from '../useStore';
import { ButtonBase } from '../widget/ButtonBase';
import { DropdownMenu } from '../widget/DropdownMenu';
import { openOwnFile, projectActions, renameProject } from './projectActions';
import { redo, undo } from './topMenu/history';
import { createLogoClicks } from './topMenu/logoClicks';
import { getFileMenuOptions, getToolsMenuOptions } from './topMenu/menus';
import { ProjectNameField } from './topMenu/ProjectNameField';
import { manageUndoRedo, undoStore } from './topMenu/undoRedo';

const Logo = () => {
  // Made once for each mounting, so that whatever the handler keeps between clicks outlives a
  // redraw.
  const handleClickIconHack = useMemo(() => createLogoClicks(MODALCONTROL.showDevMenu), []);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: nothing happens here that people look for; support staff know it
    // biome-ignore lint/a11y/noStaticElementInteractions: as above
    <div className="topmenu_logo" data-each-press onClick={handleClickIconHack}>
      <img src="./static/img/icon.svg" alt="Pelmora" draggable={false} />
    </div>
  );
};

function UndoButtons() {
  // The mode picks the store, not whether a hook is called, so the order of hooks stays the same
  // when the mode changes.
  const { canUndo, canRedo } = useStore(useAppState().mode === 'Text' ? textHistoryStore : undoStore);
  useEffect(() => {
    // Looks the workspace up at each call, because another one may have taken its place since the
    // effect ran.
    const update = () => manageUndoRedo(getMainWorkspace());
    const stopProgram = blockEditorPort.follow((editor) => editor.onProgramChange(update));
    on('emptyUndoStack', update);
    const stopLoads = GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', update);
    // Ends all three subscriptions. The last needs the very function that was given to on, which
    // is why update has a name.
    return () => {
      stopProgram();
      stopLoads();
      off('emptyUndoStack', update);
    };
  }, []);
  return (
    <div className="topmenu_undo">
      <ButtonBase
        eachPress
        icon="undo"
        spokenLabel={i18n.t('Undo')}
        isActive={canUndo}
        onClickCallback={undo}
      />
      <ButtonBase
        eachPress
        icon="redo"
        spokenLabel={i18n.t('Redo')}
        isActive={canRedo}
        onClickCallback={redo}
      />
    </div>
  );
}

/** The project's part of the top bar. */
export function TopMenu() {
  // An opened menu shows how things are now.
  useStore(menuStore);
  // Called for the redraw alone: a change of the recent list makes the options below be computed
  // again.
  useStore(recentListStore);
  return (
    <>
      <Logo />
      <nav className="topmenu_menus" aria-label={i18n.t('Menus')}>
        <DropdownMenu id="file_menu" label={i18n.t('File')} icon="file" options={getFileMenuOptions()} />
        <DropdownMenu id="tools_menu" label={i18n.t('Tools')} icon="tools" options={getToolsMenuOptions()} />
      </nav>
      <ProjectNameField onRename={renameProject} onSave={projectActions.save} onRead={openOwnFile} />
      <UndoButtons />
    </>
  );
}
