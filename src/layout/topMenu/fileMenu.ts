/** The File menu: where projects begin, come from and go to. */
import { appState } from '../../AppInfo';
import { desktopUpdatePort } from '../../controls/desktopUpdate';
import { MODALCONTROL } from '../../controls/dialogs';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { i18n } from '../../i18n';
import type { MenuOption } from '../../widget/DropdownMenu';
import { cachedList } from './cachedList';

export interface ProjectActions {
  newProject(): void;
  newTextProject(): void;
  open(): void;
  openRecent(index: number): void;
  save(): void;
  saveAs(): void;
  exportPDF(): void;
}

export interface FileMenuSource {
  /** The newest first. What was used at an unknown time comes last. */
  recentFiles(): readonly { name: string; use?: { time: number } | undefined; place?: string | undefined }[];
  savesToFileReference(): boolean;
}

/** The dialog tells what has been found, if anything. */
async function checkForUpdate(): Promise<void> {
  // Awaited first, so that the dialog opens once the check is over and not while it is still going
  // on.
  await desktopUpdatePort.current?.checkForUpdateAndDownload(true);
  MODALCONTROL.showUpdateAvailableDesktop();
}

/** These fit on a small laptop's screen, with some months below them. Hundreds would take an old computer seconds. */
const mostNewest = 12;

/**
 * Both lists come from the same builder: getFileMenuOptions keeps its answer until the key below
 * changes, while buildFileMenuOptions makes a new one at each call.
 */
export function createFileMenu(source: FileMenuSource, actions: ProjectActions) {
  /** The newest lie open, and so do all files, which are few. What a class has left in the browser before them lies under its month. */
  function recentOptions(): MenuOption[] {
    // Month and year together are both the label and the mark of a group, so May of two different
    // years gives two groups.
    const { format } = new Intl.DateTimeFormat(i18n.language, { month: 'long', year: 'numeric' });
    const open: MenuOption[] = [];
    const months: MenuOption[] = [];
    // The index is the place in recentFiles(), and openRecent gets that same number. Sorting or
    // filtering before this loop would make rows open the wrong project.
    for (const [index, { name, use, place }] of source.recentFiles().entries()) {
      const id = `recent_${index}`;
      const row = { id, label: name, rule: false, callback: () => actions.openRecent(index) };
      // Counting starts at 0, so index 12 is the thirteenth project. Of 15 projects that all have
      // a place and a time, 12 lie open and the last three go under their months. One without a
      // place lies open however far down it is.
      const isAway = index >= mostNewest && place !== undefined;
      const month = isAway && use?.time ? format(use.time) : undefined;
      // Only the latest group is compared, which is enough because the newest come first. In
      // another order the same month could appear twice.
      const last = months.at(-1);
      if (!month) open.push(row);
      else if (last?.label === month) last.submenu?.push(row);
      else months.push({ id: `${id}_month`, label: month, rule: false, submenu: [row] });
    }
    return [...open, ...months];
  }

  // What is read here and decides about rows, such as the mode, has to be in the key as well, or
  // the kept list goes on showing the old rows.
  function buildFileMenuOptions(): MenuOption[] {
    const recent = recentOptions();
    const { t } = i18n;
    const { mode } = appState.getAppState();
    const newText: MenuOption[] = appState.getTextEnabled(true)
      ? [
          {
            id: 'file_new_text',
            label: t('text.newProject'),
            icon: 'code',
            rule: false,
            callback: actions.newTextProject,
          },
        ]
      : [];
    const update: MenuOption[] = desktopUpdatePort.current
      ? [
          {
            id: 'file_update',
            label: t('Check for updates'),
            icon: 'download',
            callback: () => void checkForUpdate(),
          },
        ]
      : [];
    return [
      { id: 'file_new', label: t('New project'), icon: 'new', rule: false, callback: actions.newProject },
      ...newText,
      { id: 'file_open', label: t('Open ...'), icon: 'open', rule: false, callback: actions.open },
      {
        id: 'file_recent',
        label: t('Open recent'),
        icon: 'clock',
        disabled: recent.length === 0,
        submenu: recent.length > 0 ? recent : undefined,
      },
      {
        id: 'file_examples',
        label: t('Examples'),
        icon: 'examples',
        rule: false,
        callback: () => SCENEPORTALCONTROL.showScene('examples', mode),
      },
      {
        id: 'file_tutorials',
        label: t('Tutorials'),
        icon: 'tutorial',
        callback: () => SCENEPORTALCONTROL.showScene('tutorials', mode),
      },
      { id: 'file_save', label: t('Save'), icon: 'save', rule: false, callback: actions.save },
      { id: 'file_save_as', label: t('Save as ...'), icon: 'copy', callback: actions.saveAs },
      {
        id: 'file_pdf',
        label: t(mode === 'Text' ? 'text.saveSource' : 'Save as PDF'),
        icon: 'pdf',
        callback: actions.exportPDF,
      },
      ...update,
    ];
  }

  // With English, blocks, two projects a and b, saving to a file and no desktop updates, this
  // gives "en-Blocks-2-a|b-true-false". The count keeps a single project named "a|b" apart from
  // those two.
  const key = () => {
    const recent = source.recentFiles();
    const names = recent.map(({ name }) => name).join('|');
    return [
      i18n.language,
      appState.getAppState().mode,
      recent.length,
      names,
      source.savesToFileReference(),
      desktopUpdatePort.current !== undefined,
    ].join('-');
  };
  return { getFileMenuOptions: cachedList(key, buildFileMenuOptions), buildFileMenuOptions };
}
