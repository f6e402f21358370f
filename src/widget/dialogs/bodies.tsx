/** What draws the inside of a dialog: one row for each kind of content. The large ones are loaded when they are first shown. */
import { type ComponentType, useEffect } from 'react';
import type { DialogBody, DialogView } from '../../controls/dialogs';
import { atHand } from '../../lateFiles';
import type { Load } from '../../lines/types';
import { useLate } from '../../useLate';
import type { BodyProps } from './bodyProps';
import { Duplicates, ErrorCode, FirmwareHelp, KeyChord, Lines, LinkRow, Loading } from './messages';
import { Progress } from './progress';
import { AskAgain, SizePrompt, TextPrompt } from './prompts';
import { UpdateProgress } from './UpdateProgress';

/**
 * The mapped type asks for a row for each DialogView and checks that its component takes the body
 * of that view. Adding a view without a row here does not compile.
 */
export const bodies: { [View in DialogView]: Load<ComponentType<BodyProps<View>>> } = {
  lines: atHand(Lines),
  errorCode: atHand(ErrorCode),
  link: atHand(LinkRow),
  duplicates: atHand(Duplicates),
  loading: atHand(Loading),
  keyChord: atHand(KeyChord),
  firmwareHelp: atHand(FirmwareHelp),
  textPrompt: atHand(TextPrompt),
  sizePrompt: atHand(SizePrompt),
  askAgain: atHand(AskAgain),
  progress: atHand(Progress),
  updateProgress: atHand(UpdateProgress),
  // From here on each row has its own import, which runs when the row is asked for. The modules
  // export their component as default, which is unwrapped here.
  newProject: async () => (await import('./NewProjectLanguageSelect')).default,
  myBlocks: async () => (await import('./MyBlockDialog')).default,
  updateNotice: async () => (await import('./UpdateNotification')).default,
  desktopUpdate: async () => (await import('./UpdateNotificationDesktop')).default,
  aiVision: async () => (await import('./AIVisionDialog')).default,
  credits: async () => (await import('./Credits')).default,
  keldaSounds: async () => (await import('../../layout/controller/sounds/KeldaSoundEditUI')).default,
  mediaPicker: async () => (await import('../../layout/control/MediaPicker')).default,
  developerMenu: async () => (await import('./DevMenuDialog')).default,
  feedback: async () => (await import('../feedbackCollector/SlackFeedback')).default,
  speechSettings: async () => (await import('../../Accessibility/SpeechSettingsUI')).default,
  brainScanList: async () => (await import('../../layout/robot/scanLists/BrainScanList')).default,
  desktopBrainScanList: async () =>
    (await import('../../layout/robot/scanLists/DesktopBrainScanList')).default,
};

/**
 * Here the view is known only at run time, so body may be any of the kinds.
 */
interface BodyViewProps extends BodyProps<DialogView> {
  body: DialogBody;
  /** Content may come after its window. */
  onArrive: () => void;
}

export function DialogBodyView({ onArrive, ...props }: BodyViewProps) {
  // Looking up by a view that may be any loses the tie between component and body, hence the cast.
  // It holds because the same body.view chooses the row and goes on to the component.
  const Body = useLate<unknown>(bodies[props.body.view]) as ComponentType<BodyProps<DialogView>> | undefined;
  // Runs once the component is there, so the window can look for a field to focus that did not
  // exist while loading. onArrive has to stay the same function between renders, as DialogWindow's
  // useCallback sees to; a new one each time would claim the keyboard again while someone types.
  useEffect(() => {
    if (Body) onArrive();
  }, [Body, onArrive]);
  // An element holds the place until the content has come.
  return Body ? <Body {...props} /> : <div className="dialog_waiting" />;
}
