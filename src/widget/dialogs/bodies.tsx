/** What draws the inside of a dialog: one row for each kind of content. The large ones are loaded when they are first shown. */
import { type ComponentType, lazy } from 'react';
import type { DialogBody, DialogView } from '../../controls/dialogs';
import type { BodyProps } from './bodyProps';
import { Duplicates, ErrorCode, FirmwareHelp, KeyChord, Lines, LinkRow, Loading } from './messages';
import { Progress } from './progress';
import { AskAgain, SizePrompt, TextPrompt } from './prompts';
import { UpdateProgress } from './UpdateProgress';

const bodies: { [View in DialogView]: ComponentType<BodyProps<View>> } = {
  lines: Lines,
  errorCode: ErrorCode,
  link: LinkRow,
  duplicates: Duplicates,
  loading: Loading,
  keyChord: KeyChord,
  firmwareHelp: FirmwareHelp,
  textPrompt: TextPrompt,
  sizePrompt: SizePrompt,
  askAgain: AskAgain,
  progress: Progress,
  updateProgress: UpdateProgress,
  newProject: lazy(() => import('./NewProjectLanguageSelect')),
  myBlocks: lazy(() => import('./MyBlockDialog')),
  updateNotice: lazy(() => import('./UpdateNotification')),
  desktopUpdate: lazy(() => import('./UpdateNotificationDesktop')),
  aiVision: lazy(() => import('./AIVisionDialog')),
  credits: lazy(() => import('./Credits')),
  keldaSounds: lazy(() => import('../../layout/controller/sounds/KeldaSoundEditUI')),
  mediaPicker: lazy(() => import('../../layout/control/MediaPicker')),
  developerMenu: lazy(() => import('./DevMenuDialog')),
  feedback: lazy(() => import('../feedbackCollector/SlackFeedback')),
  speechSettings: lazy(() => import('../../Accessibility/SpeechSettingsUI')),
  brainScanList: lazy(() => import('../../layout/robot/scanLists/BrainScanList')),
  desktopBrainScanList: lazy(() => import('../../layout/robot/scanLists/DesktopBrainScanList')),
};

export function DialogBodyView(props: BodyProps<DialogView> & { body: DialogBody }) {
  const Body = bodies[props.body.view] as ComponentType<BodyProps<DialogView>>;
  return <Body {...props} />;
}
