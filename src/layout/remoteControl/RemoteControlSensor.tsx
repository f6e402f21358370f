/*
 * Turns the robot's sensor object into labelled groups of rows and draws them as a dashboard. The
 * first groups come from a sensor object of its own that was just reset, so the layout is complete
 * before a report arrives. After that, each status event makes readGroups read the passed object
 * again, and DataRow draws every row by its label and the type of its value.
 */
import { useEffect, useState } from 'react';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { OrvaneDibbitPelloSensors } from '../../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import { i18n } from '../../i18n';
import { rounded } from '../../MonitorSystem/rows';
import type { TextKey } from '../../textKeys';
import { BatteryIndicator } from '../robot/BatteryIndicator';

type Row = [labelKey: TextKey, value: string | boolean | undefined, unit?: string];

/**
 * Copies the readings out as text and booleans. An angle keeps at most one decimal:
 * 12.300000000000001 becomes 12.3, and 90 becomes 90, not 90.0.
 */
function readGroups({
  drivetrain,
  battery,
  gyroSensor,
  eyeSensor,
  ports,
}: OrvaneDibbitPelloSensors): [TextKey, Row[]][] {
  const degrees = i18n.t('degrees');
  // The robot reports tenths of a degree; wrapping them must not add digits.
  const angle = (value: number) => String(Number((value || 0).toFixed(1)));
  // The label keys are also the React keys, so none may come twice among the groups or within one
  // group.
  return [
    [
      'Drivetrain',
      [
        ['Velocity', rounded(drivetrain.velocityPercent || 0, 0), '%'],
        ['Heading', angle(drivetrain.heading), degrees],
        ['Rotation', angle(drivetrain.rotation), degrees],
      ],
    ],
    [
      'Brain',
      [
        ['Battery', rounded(battery, 0), '%'],
        ['X Acceleration', rounded(gyroSensor.accelXG, 2), 'G'],
        ['Y Acceleration', rounded(gyroSensor.accelYG, 2), 'G'],
        ['Z Acceleration', rounded(gyroSensor.accelZG, 2), 'G'],
      ],
    ],
    [
      'Eye',
      [
        ['Found Object?', eyeSensor.foundObject],
        ['Detect Red?', eyeSensor.detectsRed],
        ['Detect Blue?', eyeSensor.detectsBlue],
        ['Detect Green?', eyeSensor.detectsGreen],
        ['Brightness', String(eyeSensor.brightness), '%'],
        ['Hue', String(eyeSensor.hue), degrees],
      ],
    ],
    ['Bumper', [['Pressed?', ports[1]?.bumperPressed ?? false]]],
  ];
}

function DataRow({ row: [labelKey, value, unit] }: { row: Row }) {
  // For the battery, the text '0' still counts as a value and gives 0, while undefined gives -1,
  // the unknown level.
  const text = typeof value === 'boolean' ? i18n.t(value ? 'TRUE' : 'FALSE') : (value ?? 'UNDEFINED');
  return (
    <div className={value === true ? 'is_true' : undefined}>
      <dt>{i18n.t(labelKey)}</dt>
      <dd>
        {labelKey === 'Battery' ? (
          <BatteryIndicator percent={value ? Number.parseInt(text, 10) : -1} />
        ) : (
          // The number keeps its minus in front, and the unit's letters say on which side of it they stand.
          <bdi>
            <bdi>{text}</bdi>
            {unit && ` ${unit}`}
          </bdi>
        )}
      </dd>
    </div>
  );
}

function atRest() {
  const sensors = new OrvaneDibbitPelloSensors();
  sensors.reset();
  return readGroups(sensors);
}

/** The robot's readings, with each of its reports. */
export function RemoteControlSensor({ sensors }: { sensors: OrvaneDibbitPelloSensors }) {
  const [groups, setGroups] = useState(atRest);
  useEffect(
    () =>
      GlobalEventSystem.subscribe('HWInterface.PelloStatusUpdate', () => {
        // The sensors object is the same one at each report, so it could not serve as state: the
        // new array is what makes React render again.
        setGroups(readGroups(sensors));
        // Asked for after the read, so that the bumper row is taken before the flag is cleared.
        void sensors.getPort(1).clearPressedFlag();
      }),
    [sensors],
  );
  return (
    <div className="remote_dashboard">
      {groups.map(([name, rows]) => (
        <section key={name} aria-label={i18n.t(name)} className={rows.length > 4 ? 'is_wide' : undefined}>
          <h2>{i18n.t(name)}</h2>
          <dl>
            {rows.map((row) => (
              <DataRow key={row[0]} row={row} />
            ))}
          </dl>
        </section>
      ))}
    </div>
  );
}
