/** The steps that choose ports: the grid itself, the gyro's kind, and the joints of the arm. */
import { type CSSProperties, useState } from 'react';
import { ADIArrayMap, BRAIN_TRIPORT, type GyroType, PortTypes } from '../enumerations';
import type { DeviceObject } from '../Manager/DeviceObject';
import { lineDevices } from '../Manager/DeviceTypes';
import { portKinds } from '../Manager/ports';
import { RerozIonfigManager as manager } from '../Manager/RerozIonfigManager';
import { getGyroType } from '../RCHelpers';
import { translate as t } from '../settings';
import { Choice, DeviceIcon, DeviceOptionButton, Group, Switch } from './controls';
import { PortInfo, shownName, spokenPorts } from './PortInfo';
import { gyroIndex, type PortStep } from './steps';
import { RC_WIZARD_CONTROL as wizard } from './WizardFlow';

/** As many rows as the ports have on the brain. */
const smartPortRows = (): number => lineDevices()?.portRows ?? 2;

interface PortSelectorProps {
  device: DeviceObject;
  places: Pick<PortStep, 'index' | 'count'>;
  onPortSelect(port: number): void;
}

/**
 * Draws one button for each port of a single kind. The kind of the first place in the stretch
 * counts for the whole stretch, so a stretch must not mix smart and 3-wire places.
 */
function PortSelector({ device, places, onPortSelect }: PortSelectorProps) {
  const isADI = portKinds(device)[places.index] === PortTypes.adi;
  const count = isADI ? manager.MAXADIPORTNUMBER : manager.MAXPORTNUMBER;
  const occupied = wizard.occupiedFor(places);
  // A place without a port holds 0, which matches no button because the buttons count from 1.
  const selected = device.port.slice(places.index, places.index + places.count);
  // Rounded up so that an odd count still fits: 21 ports in 2 rows would take 11 columns, with one
  // cell left over.
  const columns = Math.ceil(count / (isADI ? 2 : smartPortRows()));
  return (
    <div className="rc_port_grid" style={{ '--columns': columns } as CSSProperties}>
      {Array.from({ length: count }, (_, index) => index + 1).map((port) => (
        <Choice
          key={port}
          className="rc_port_button"
          aria-label={t('Port {{port}}', { port: isADI ? ADIArrayMap[port] : port })}
          isChosen={selected.includes(port)}
          isEnabled={!occupied.includes(port)}
          onClick={() => onPortSelect(port)}
        >
          <PortInfo portNum={port} isADI={isADI} />
        </Choice>
      ))}
    </div>
  );
}

/**
 * Without a list of expanders the brain is the only possible source, so there is nothing to ask
 * and nothing is drawn.
 */
function WireSource({ device }: { device: DeviceObject }) {
  const expanders = manager.getConfiguredExpanders();
  if (!expanders) return null;
  // A source that is missing or 0 means the brain, so that its button is the chosen one.
  const source = device.triportSourcePort || BRAIN_TRIPORT;
  // The index is the expander's place in the list, with -1 for the brain. It doubles as the React
  // key and as what the wizard gets, while the port serves only to tell which button is chosen.
  const choice = (index: number, identifier: string, label: string, port: unknown) => (
    <Choice
      key={index}
      isChosen={port === source}
      onClick={() => wizard.onThreeWireSourceSelection(index, identifier)}
    >
      {label}
    </Choice>
  );
  return (
    <Group title={t('Select 3-Wire Source')}>
      {choice(-1, 'brain', t('Brain'), BRAIN_TRIPORT)}
      {expanders.map((expander, index) =>
        choice(index, expander.name, shownName(expander), expander.port[0]),
      )}
    </Group>
  );
}

/**
 * The request follows the count and the title is translated apart from it: a step titled "Left"
 * with count 2 gives "Left - Select ports".
 */
export function portStepTitle({ title, count }: PortStep): string {
  const request = count > 1 ? t('Select ports') : t('Select a port');
  return title ? `${t(title)} - ${request}` : request;
}

/**
 * The switch keeps no state of its own: it is on exactly while the step's first place has a kind
 * of port. When it has none, a note stands where the grid would be, and the choice of a source
 * goes too.
 */
export function PortSelectStep({ device, step }: { device: DeviceObject; step: PortStep }) {
  const kind = portKinds(device)[step.index];
  return (
    <>
      {step.switchKey && (
        <Switch
          label={t('gyro.smart')}
          isOn={Boolean(kind)}
          onToggle={(isOn) => wizard.onDeviceToggle(step.switchKey, isOn)}
        />
      )}
      {kind === PortTypes.adi && <WireSource device={device} />}
      {kind ? (
        <PortSelector device={device} places={step} onPortSelect={(port) => wizard.pickPort(step, port)} />
      ) : (
        <p className="rc_note">{t('Gyro needs no port')}</p>
      )}
      {step.count > 1 && (
        <p className="rc_note">
          {device.deviceType.isADI ? t('Takes a pair of ports') : t('Pick two ports')}
        </p>
      )}
    </>
  );
}

/**
 * Both older kinds share one picture, and the integrated gyro shows the brain. As a Record over
 * GyroType, the table fails to compile when a kind is added without an icon.
 */
const gyroIcons: Record<GyroType, string> = {
  none: 'none',
  inertial: 'inertial',
  gps: 'gps',
  threewire: 'gyro',
  smart: 'gyro',
  integrated: 'brain',
};

/** A gyro is offered while a port of its kind is left for it. */
export function DeviceOptionSelectStep({ device }: { device: DeviceObject }) {
  const { deviceType } = device;
  // The kinds come from the first listed type of the same class, not from the device's own type;
  // without such an entry no tiles are drawn.
  const kinds = manager.deviceTypeList.find(({ class: each }) => each === deviceType.class)?.gyroKinds ?? [];
  const current = getGyroType(device.setting);
  // The motors' places come before the gyro's, so the slice ends just short of the gyro's own
  // port.
  const motorPorts = device.port.slice(0, gyroIndex(deviceType));
  // The current kind stays enabled even when no further port is free, and "none" and "integrated"
  // need no port at all. Of the others, only "threewire" asks for a 3-wire port; the rest are
  // checked against the motors' ports and the device being edited.
  const fits = (kind: GyroType) => {
    if (kind === current || kind === 'none' || kind === 'integrated') return true;
    return kind === 'threewire'
      ? manager.isADIDeviceSelectorEnabled()
      : manager.checkDrivetrainGyroAvailability(motorPorts, wizard.getCurrDeviceObjBuffer() ?? undefined);
  };
  return (
    <div className="rc_tiles">
      {kinds.map((kind) => (
        <DeviceOptionButton
          key={kind}
          icon={<DeviceIcon of={gyroIcons[kind]} />}
          label={t(`gyro.${kind}`)}
          isChosen={kind === current}
          isEnabled={fits(kind)}
          onClickCallback={() => wizard.onGyroSelect(kind)}
        />
      ))}
    </div>
  );
}

/**
 * The arm's port list holds the smart ports of the joints at places 0 to 3 and their 3-wire ports
 * at 4 to 7. Joint index 2, shown as "Joint 3", therefore owns places 2 and 6.
 */
const JOINTS = 4;

interface JointProps {
  device: DeviceObject;
  joint: number;
  canEdit: boolean;
  /** The place of the arm's port list whose grid is open. */
  openAt: number | null;
  onOpen(index: number | null): void;
}

/**
 * Shows both ports of one joint, as buttons while they can be edited and as plain badges
 * otherwise. The grid opens inside the row that owns the open place, found by the remainder: place
 * 6 gives 6 % 4 = 2.
 */
function ArmJointRow({ device, joint, canEdit, openAt, onOpen }: JointProps) {
  const name = `${t('Joint')} ${joint + 1}`;
  const port = (index: number, label: string) => {
    const badge = <PortInfo portNum={device.port[index]} isADI={index >= JOINTS} />;
    // Pressing the port whose grid is open closes it; pressing another one moves the grid there.
    const toggle = () => onOpen(openAt === index ? null : index);
    return (
      <span className="rc_row">
        {label}
        {canEdit ? (
          <Choice
            className="rc_port_button"
            aria-label={`${name}, ${label}: ${spokenPorts({ device, index, count: 1 })}`}
            isChosen={openAt === index}
            onClick={toggle}
          >
            {badge}
          </Choice>
        ) : (
          badge
        )}
      </span>
    );
  };
  return (
    <li className="rc_box">
      <div className="rc_row rc_spread">
        <strong>{name}</strong>
        {port(joint, t('Smart Port'))}
        {port(joint + JOINTS, t('Three Wire Port'))}
      </div>
      {canEdit && openAt !== null && openAt % JOINTS === joint && (
        <PortSelector
          device={device}
          places={{ index: openAt, count: 1 }}
          onPortSelect={(chosen) => wizard.onPortSelect(chosen, openAt)}
        />
      )}
    </li>
  );
}

export function ConfigOptionSelectStep({ device }: { device: DeviceObject }) {
  // Held above the rows, so that at most one grid is open in the whole list. A switch to the
  // standard ports only hides the grid: the place is kept and shows again with "My own ports".
  const [openAt, setOpenAt] = useState<number | null>(null);
  const edited = wizard.getCurrDeviceObjBuffer();
  // Whatever is not "custom" counts as standard, a missing setting included.
  const isCustom = device.setting.configType === 'custom';
  // The ports are looked up and set in the callback of the settings change, not when the button is
  // drawn. Here onPortSelect gets the result of defaultArmPorts() and no place, while a joint's
  // grid passes one port and its place.
  const takeStandard = () =>
    wizard.onSettingsChange({ configType: 'standard' }, () => wizard.onPortSelect(manager.defaultArmPorts()));
  return (
    <>
      <div className="rc_row">
        <Choice
          isChosen={!isCustom}
          isEnabled={manager.canUseDefaultArmPorts(edited?.isBuffer ? null : edited)}
          onClick={takeStandard}
        >
          {t('Standard ports')}
        </Choice>
        <Choice isChosen={isCustom} onClick={() => wizard.onSettingsChange({ configType: 'custom' })}>
          {t('My own ports')}
        </Choice>
      </div>
      <ul className="rc_list">
        {[0, 1, 2, 3].map((joint) => (
          <ArmJointRow
            key={joint}
            device={device}
            joint={joint}
            canEdit={isCustom}
            openAt={openAt}
            onOpen={setOpenAt}
          />
        ))}
      </ul>
    </>
  );
}
