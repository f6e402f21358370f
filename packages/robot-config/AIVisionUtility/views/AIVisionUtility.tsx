/** The dialog in which an AI camera is taught colours and codes, beside its live picture. */
import { askBeforeLeaving } from '@pelmora/basics';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { learnsColors, RCSettings, translate as t } from '../../settings';
import { Button, DropDown, RCActionButton, Switch } from '../../UI_wizard/controls';
import type { AIVisionSerialInterface } from '../AIVisionSerialInterface';
import { AIVisionSession } from '../AIVisionSession';
import { FirmwareUpdater } from '../FirmwareUpdater';
import { AIVisionModelValues as Model, modelToLabel } from '../models';
import type { AIVisionSensorSettings } from '../sensorSettings';
import { FirmwareUpdateResult } from '../types';
import { AIVisionVideo } from '../video/AIVisionVideo';
import { AIVisionCodes } from './AIVisionCodes';
import { AIVisionColors } from './AIVisionColors';
import { AIVisionUpdater } from './AIVisionUpdater';
import { IconButton, Services, UpdateStatus, useObserved, type VisionServices } from './parts';
import { VideoPane } from './VideoPane';
import '../../UI_wizard/wizard.css';
import './vision.css';

/** A built-in camera keeps the model that its robot came with. */
function offeredModels(): number[] {
  // With nothing on offer, Detection leaves out the whole model choice, even when AI
  // classification is on.
  if (RCSettings.builtInCamera) return [];
  return [
    Model.ClassroomElements,
    ...(RCSettings.targetIsMibo ? [Model.Blendora] : [Model.Pylonix, Model.Shovelry]),
  ];
}

function Detection({ session, isBusy }: { session: AIVisionSession; isBusy: boolean }) {
  const { tags, AIObjects, aiModelDropDownValue: chosen, updateResult, updateProgress } = session.getState();
  const offered = offeredModels();
  // A chosen model that is not on offer for this robot is added at the end, so that the drop-down
  // can still show it. Two offered models and a third one chosen give three rows.
  const ids = chosen === null || offered.includes(chosen) ? offered : [...offered, chosen];
  const rows = ids.map((id): [string, string] => [t(modelToLabel(id)), `${id}`]);
  return (
    <section className="rc_list" id="vision_detection">
      <div className="rc_row">
        <Switch label={t('AprilTags')} isOn={tags} onToggle={(isOn) => session.setSwitch('tags', isOn)} />
        <Switch
          label={t('AI Classification')}
          isOn={AIObjects}
          onToggle={(isOn) => session.setSwitch('AIObjects', isOn)}
        />
      </div>
      {AIObjects && offered.length > 0 && (
        <fieldset className="rc_row vision_model" disabled={isBusy}>
          <DropDown
            label={t('vision.model')}
            rows={chosen === null ? [[t('vision.chooseModel'), ''], ...rows] : rows}
            value={`${chosen ?? ''}`}
            onChoose={(choice) => choice && void session.handleDropdownChange(choice)}
          />
          {session.lacksChosenModel && !isBusy && (
            <IconButton icon="download" onClick={() => void session.updateModel(chosen!)}>
              {t('vision.installModel')}
            </IconButton>
          )}
        </fieldset>
      )}
      <UpdateStatus result={updateResult} progress={updateProgress} isBusy={isBusy} />
    </section>
  );
}

interface Props {
  visionPort: AIVisionSerialInterface;
  /** The settings to begin with, as text or record. They are never changed. */
  config: unknown;
  /**
   * The session takes the model address from here, the help button takes the tour, and the views
   * inside get the whole object through the Services context.
   */
  services: VisionServices;
  /**
   * Receives what the session holds at the click on Done. Until then the caller hears nothing of
   * the changes.
   */
  onAccept(settings: AIVisionSensorSettings): void;
  onCancel(): void;
}

export function AIVisionUtility({ visionPort, config, services, onAccept, onCancel }: Props) {
  // The initialiser makes the three objects once for as long as the dialog is mounted, so they
  // keep their state across renders. A later change of visionPort or config has no effect on them.
  // The updater gets the session's meetCamera, which is how the two are linked.
  const [{ session, video, updater }] = useState(() => {
    const session = new AIVisionSession(visionPort, config, services.modelAddress);
    return {
      session,
      video: new AIVisionVideo(visionPort),
      updater: new FirmwareUpdater(visionPort, session.meetCamera),
    };
  });
  // The video has its renderer by now: a child's effects run first.
  useEffect(() => session.start(video), [session, video]);
  // Effects run in the order in which they are written, so the session has started before the
  // updater does. What start returns goes to React as the cleanup.
  useEffect(() => updater.start(), [updater]);
  // Both hooks sit in an array so that both run at every render. Joined with a short-circuiting
  // operator, the second would be skipped while the first is busy, and React needs the same hooks
  // in the same order each time. The result covers model and firmware updates alike.
  const isBusy = [useObserved(session), useObserved(updater)].some(
    ({ updateResult }) => updateResult === FirmwareUpdateResult.inProgress,
  );
  // Observed here because the colour list needs to know at once whether an area is marked.
  const { selection } = useObserved(video);

  // Asks the session at the moment of leaving, so changes made after this effect ran count too.
  useEffect(() => askBeforeLeaving(() => session.hasChanges), [session]);

  // The session is ended before the owner is told, as the owner may take the dialog away at once.
  const cancel = () => {
    session.cancel();
    onCancel();
  };
  /** One slip of a finger must not lose what was taught: then Escape only leads to Cancel. */
  const onKeyDown = (event: KeyboardEvent) => {
    // Escape is left alone if a control inside has already used it, and during an update, when
    // Cancel is disabled as well. Repeats are ignored because holding the key would first move the
    // focus to Cancel and then cancel straight away.
    if (event.key !== 'Escape' || event.defaultPrevented || event.repeat || isBusy) return;
    const button = event.currentTarget.querySelector<HTMLElement>('.vision_cancel');
    // With unsaved changes the first Escape moves the focus to Cancel, and a second one, now
    // coming from that button, cancels. Without changes the first is enough.
    if (session.hasChanges && event.target !== button) button?.focus();
    else cancel();
  };

  return (
    <Services value={services}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hears the keys of the controls inside */}
      <div className="vision_utility" onKeyDown={onKeyDown} tabIndex={-1} data-default>
        <VideoPane video={video} session={session} />
        <div className="vision_settings">
          <AIVisionUpdater updater={updater} isBusy={isBusy} />
          <Detection session={session} isBusy={isBusy} />
          {/* No program can ask the drone for colours. */}
          {learnsColors() && (
            <>
              <AIVisionColors session={session} canSetColors={selection !== undefined} />
              <AIVisionCodes session={session} />
            </>
          )}
        </div>
        <div className="vision_foot">
          <IconButton icon="help" onClick={services.startTour}>
            {t('vision.tour')}
          </IconButton>
          <Button className="action_btn accessible_grey vision_cancel" isEnabled={!isBusy} onClick={cancel}>
            {t('Cancel')}
          </Button>
          <RCActionButton
            color="blue"
            id="vision_done"
            isEnabled={!isBusy}
            onClick={() => onAccept(session.grabCurrentConfig())}
          >
            {t('Done')}
          </RCActionButton>
        </div>
      </div>
    </Services>
  );
}
