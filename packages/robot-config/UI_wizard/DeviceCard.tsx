/** The card of one device: collapsed to a row of the list, or open as the frame of the flow's steps. */
import { useEffect, useRef, useState } from 'react';
import type { DeviceObject } from '../Manager/DeviceObject';
import { typeLabel } from '../Manager/names';
import { getGyroType, gyroTakesPort } from '../RCHelpers';
import { translate as t } from '../settings';
import { SettingsStep } from './cards';
import { Button, Choice, DeviceIcon, RCActionButton, TextField } from './controls';
import { deviceInWords, PortBadges, shownName, spokenPorts, titleOf } from './PortInfo';
import { ConfigOptionSelectStep, DeviceOptionSelectStep, PortSelectStep, portStepTitle } from './PortSteps';
import { StepDeviceSelect } from './StepDeviceSelect';
import type { Step } from './steps';
import { TextValidationType } from './textRules';
import { RC_WIZARD_CONTROL as wizard } from './WizardFlow';

/** People come back to a device for its settings more often than for its ports. */
function handleStartConfig(device: DeviceObject): void {
  // The device goes to the wizard first, because the jump names only a step and says nothing of
  // whose step it is.
  wizard.startConfig(device);
  wizard.toNamedConfig('settings');
}

/**
 * The kind is left out when it equals the title, so a device that is titled by its kind does not
 * show the same word twice. The spoken label describes the whole card and takes the place of the
 * texts inside it.
 */
export function DeviceCard({ device, place }: { device: DeviceObject; place: number }) {
  const [title, kind] = [titleOf(device), typeLabel(device.deviceType)];
  return (
    <Button
      className="rc_card"
      data-place={place}
      aria-label={deviceInWords(device)}
      onClick={() => handleStartConfig(device)}
    >
      <DeviceIcon of={device.deviceType.class} />
      <span className="rc_card_words">
        <strong>{title}</strong>
        {kind !== title && <small>{kind}</small>}
      </span>
      <PortBadges device={device} />
    </Button>
  );
}

/**
 * Port steps work out their own title. Each other kind needs an entry in this table, or the lookup
 * hands `undefined` to the translation.
 */
function stepTitle(step: Step): string {
  if (step.kind === 'ports') return portStepTitle(step);
  return t(
    { type: 'Choose a device', gyro: 'Choose a gyro', arm: 'Arm ports', settings: 'Device settings' }[
      step.kind
    ],
  );
}

function StepContent({ step, device }: { step: Step; device: DeviceObject | null }) {
  // Without a device there is nothing to set up, so any step then falls back to choosing one. The
  // last line takes every kind not named before it as settings.
  if (step.kind === 'type' || !device) return <StepDeviceSelect />;
  if (step.kind === 'ports') return <PortSelectStep device={device} step={step} />;
  if (step.kind === 'gyro') return <DeviceOptionSelectStep device={device} />;
  return step.kind === 'arm' ? <ConfigOptionSelectStep device={device} /> : <SettingsStep device={device} />;
}

/** One tab for each part of the device, which jumps to its step. The gyro's tab stands for its kind and its port. */
function StepTabs({ device }: { device: DeviceObject }) {
  const steps = wizard.currConfigFlowList;
  // A flow without this step leaves `gyroPort` undefined, and the filter below then drops only the
  // type step.
  const gyroPort = steps.find(({ key }) => key === 'port_select3_b');
  const tabs = steps.filter((step) => step.kind !== 'type' && step !== gyroPort);
  // A single tab would lead nowhere but to the step already open.
  if (tabs.length < 2) return null;
  // The gyro's port step has no tab of its own, so while it is open the tab of the gyro's kind is
  // marked instead.
  const current = wizard.step?.key === gyroPort?.key ? 'port_select3_a' : wizard.getCurrConfig();
  return (
    <div className="rc_tabs">
      {tabs.map((tab) => {
        // The gyro tab borrows the port step that was left out above, but only for a gyro that is
        // plugged in: 'none' and 'integrated' give false here and so show an icon, not a badge.
        const ports = tab.kind === 'gyro' ? gyroTakesPort(device.setting) && gyroPort : tab;
        // Stays undefined for the arm and settings tabs, which have no port index; they too get an
        // icon.
        const places =
          ports && ports.kind === 'ports' ? { device, index: ports.index, count: ports.count } : undefined;
        // False for each tab but the gyro's, so that the label below falls through to the port's
        // title or to the settings.
        const gyro = tab.kind === 'gyro' && t(`gyro.${getGyroType(device.setting)}`);
        const label = gyro || (tab.kind === 'ports' ? t(tab.title ?? 'Port') : t('Device settings'));
        return (
          <Choice
            key={tab.key}
            aria-label={places ? `${label}: ${spokenPorts(places)}` : label}
            isChosen={tab.key === current}
            onClick={() => wizard.toNamedConfig(tab.key)}
          >
            {places ? (
              <PortBadges {...places} />
            ) : (
              <DeviceIcon
                of={gyro ? (getGyroType(device.setting) === 'none' ? 'none' : 'brain') : 'settings'}
              />
            )}
            <small>{label}</small>
          </Choice>
        );
      })}
    </div>
  );
}

function DeviceRow({ device }: { device: DeviceObject }) {
  // A locked name is shown as a heading and cannot be typed over. Otherwise the field shows the
  // pending name first, and `??` lets an emptied field stay empty instead of jumping back to the
  // old name. A name that the user did not choose loses one closing underscore, so 'Motor_' reads
  // 'Motor'.
  const { lockedName, class: deviceClass } = device.deviceType;
  return (
    <header className="rc_open_head">
      <DeviceIcon of={deviceClass} />
      {lockedName ? (
        <h2>{titleOf(device)}</h2>
      ) : (
        <>
          <TextField
            label={t('Device name')}
            value={
              wizard.getCurrConfigBuffer().name ??
              (device.isCustomName ? device.name : shownName(device).replace(/_$/, ''))
            }
            ownName={wizard.getCurrDeviceObjBuffer()?.name}
            check={TextValidationType.name}
            size={18}
            onType={(name) => wizard.onNameChange(name)}
          />
          <h2 className="rc_kind">{typeLabel(device.deviceType)}</h2>
        </>
      )}
    </header>
  );
}

/** A deleted device cannot be brought back by Undo, so the card asks first. */
function DeleteQuestion({ device, onKeep }: { device: DeviceObject; onKeep(): void }) {
  // With no dependents this is an empty text, and the second sentence is left out. The focus
  // starts on the button that keeps the device, so pressing Enter straight away deletes nothing.
  const others = wizard.dependents.map(shownName).join(', ');
  return (
    <footer className="rc_open_foot rc_question">
      <p role="alert">
        {t('Delete {{name}}?', { name: titleOf(device) })}{' '}
        {others && t('Also deletes {{others}}', { others })}
      </p>
      <RCActionButton autoFocus onClick={onKeep}>
        {t('Keep it')}
      </RCActionButton>
      <RCActionButton color="red" onClick={() => wizard.onDelete()}>
        {t('Delete device')}
      </RCActionButton>
    </footer>
  );
}

/**
 * `onDelete` only raises the question; the deletion itself happens there. Delete is offered just
 * for a device that existed before this flow, and Back from the second step on.
 */
function CardControls({ onDelete }: { onDelete(): void }) {
  const { isForExistingDevice, currStepInd } = wizard.getState();
  const isChoosingType = wizard.step?.kind === 'type';
  // One value both explains the problem and disables Done, so the button is never grey without a
  // reason beside it. While the type is being chosen, neither is shown.
  const { obstacle } = wizard;
  return (
    <footer className="rc_open_foot">
      {obstacle && !isChoosingType && (
        <p className="rc_note" role="status">
          {t(obstacle)}
        </p>
      )}
      <RCActionButton onClick={() => wizard.onEndConfig()}>{t('Cancel')}</RCActionButton>
      {isForExistingDevice && <RCActionButton onClick={onDelete}>{t('Delete device')}</RCActionButton>}
      <span className="rc_gap" />
      {currStepInd > 0 && <RCActionButton onClick={() => wizard.goBack()}>{t('Back')}</RCActionButton>}
      {!isChoosingType && (
        <RCActionButton color="blue" isEnabled={!obstacle} onClick={() => wizard.sendCurrBufferToManager()}>
          {t('Done')}
        </RCActionButton>
      )}
    </footer>
  );
}

/** Gives each new step's title the keyboard focus. */
function StepTitle({ step }: { step: Step }) {
  const title = useRef<HTMLHeadingElement>(null);
  // Runs once per mount, which is enough because the parent keys the step by `step.key` and so
  // mounts a new title for each step. Without that key the focus would stay behind. The tabIndex
  // of -1 lets a script focus the heading but keeps it out of the Tab order.
  useEffect(() => title.current?.focus(), []);
  return (
    <h3 ref={title} tabIndex={-1} className={step.kind === 'settings' ? 'only_spoken' : undefined}>
      {stepTitle(step)}
    </h3>
  );
}

export function OpenDeviceCard({ step }: { step: Step }) {
  // Lives here because the question replaces the whole row of controls: Done and Cancel are out of
  // reach until the user has answered.
  const [isAsking, setAsking] = useState(false);
  // While the type is being chosen there is no device yet, so the name row and the tabs are left
  // out.
  const device = step.kind === 'type' ? null : wizard.getPending();
  return (
    <section className="rc_open">
      {device && <DeviceRow device={device} />}
      {device && <StepTabs device={device} />}
      <div key={step.key} className="rc_step">
        <StepTitle step={step} />
        <StepContent step={step} device={device} />
      </div>
      {isAsking && device ? (
        <DeleteQuestion device={device} onKeep={() => setAsking(false)} />
      ) : (
        <CardControls onDelete={() => setAsking(true)} />
      )}
    </section>
  );
}
