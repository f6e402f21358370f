/** What draws the inside of a dialog: one row for each kind of content. The large ones are loaded when they are first shown. */
import type { ComponentType } from 'react';
import type { DialogBody, DialogView } from '../../controls/dialogs';
import { late } from '../late';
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
  newProject: late(async () => (await import('./NewProjectLanguageSelect')).default),
  myBlocks: late(async () => (await import('./MyBlockDialog')).default),
  updateNotice: late(async () => (await import('./UpdateNotification')).default),
  desktopUpdate: late(async () => (await import('./UpdateNotificationDesktop')).default),
  aiVision: late(async () => (await import('./AIVisionDialog')).default),
  credits: late(async () => (await import('./Credits')).default),
  keldaSounds: late(async () => (await import('../../layout/controller/sounds/KeldaSoundEditUI')).default),
  mediaPicker: late(async () => (await import('../../layout/control/MediaPicker')).default),
  developerMenu: late(async () => (await import('./DevMenuDialog')).default),
  feedback: late(async () => (await import('../feedbackCollector/SlackFeedback')).default),
  speechSettings: late(async () => (await import('../../Accessibility/SpeechSettingsUI')).default),
  brainScanList: late(async () => (await import('../../layout/robot/scanLists/BrainScanList')).default),
  desktopBrainScanList: late(
    async () => (await import('../../layout/robot/scanLists/DesktopBrainScanList')).default,
  ),
};

export function DialogBodyView(props: BodyProps<DialogView> & { body: DialogBody }) {
  const Body = bodies[props.body.view] as ComponentType<BodyProps<DialogView>>;
  return <Body {...props} />;
}
