import { withNumbersApart } from '@pelmora/basics';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { monitorStore } from '../../controls/monitor';
import { isRobotConnected } from '../../controls/toolbar';
import { i18n } from '../../i18n';
import { monitorDataManager, monitorLine } from '../../MonitorSystem';
import type { MonitorDataRecord, MonitorVariable } from '../../MonitorSystem/MonitorData';
import { getTranslatedTrueAndFalse, noValue } from '../../MonitorSystem/rows';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { DropdownMenu } from '../../widget/DropdownMenu';
import { Icon } from '../../widget/Icon';
import { useDrawSoon } from '../console/useDrawSoon';
import { addMenuOptions } from './addMenu';

/** Numbers are seen from afar; a text with more letters would fill the monitor. */
const longValue = 10;
/** Longer lists are read with blocks, not with the eye. */
const shownItems = 100;
/** Milliseconds between two questions to a robot that reports nothing by itself. */
const refreshInterval = 200;

/** As the console prints it, without the zeros at the end. */
function valueText(value: unknown): string {
  if (value === undefined || value === null) return noValue;
  if (typeof value === 'boolean') return getTranslatedTrueAndFalse(value);
  return typeof value === 'number' ? String(Number(value.toFixed(2))) : withNumbersApart(String(value));
}

interface TileProps {
  label: string;
  /** Takes the whole width. */
  isWide?: boolean;
  onRemove: () => void;
  children: ReactNode;
}

/** The button after this one takes the keyboard's focus, for this one is about to go. The last one always stays. */
function focusNextButton(button: HTMLButtonElement): void {
  const buttons = [...(button.closest('.monitor')?.querySelectorAll('button') ?? [])];
  buttons[buttons.indexOf(button) + 1]?.focus({ preventScroll: true });
}

/** One value with its name, and the button that takes it from the monitor. */
function Tile({ label, isWide, onRemove, children }: TileProps) {
  const button = useRef<HTMLButtonElement>(null);
  return (
    <li className={classes('monitor_tile', isWide && 'is_wide')}>
      <h4>{label}</h4>
      {children}
      <ButtonBase
        ref={button}
        domClassName="monitor_remove"
        icon="close"
        iconSizeStyle="16px"
        spokenLabel={i18n.t('Remove {{name}}', { name: label })}
        onClickCallback={() => {
          if (button.current) focusNextButton(button.current);
          onRemove();
        }}
      />
    </li>
  );
}

interface ValueProps {
  text: string;
  unit?: string;
  isTrue?: boolean;
}

const Value = ({ text, unit, isTrue }: ValueProps) => (
  <p className={classes('monitor_value', text.length > longValue && 'is_long')}>
    {isTrue !== undefined && <span className={classes('monitor_lamp', isTrue && 'is_on')} />}
    {/* The unit's letters say on which side of the number it stands. The number keeps its minus in front. */}
    <bdi dir="auto">
      <bdi dir="auto">{text}</bdi>
      {unit && text !== noValue && <small>{unit}</small>}
    </bdi>
  </p>
);

const More = ({ count }: { count: number }) =>
  count > 0 ? <p className="monitor_more">{i18n.t('monitor.more', { count })}</p> : null;

/** Items under their numbers, as the blocks count them: from 1. */
const ListTable = ({ items }: { items: readonly unknown[] }) => (
  <>
    <ol className="monitor_list">
      {items.slice(0, shownItems).map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an item is known by its place
        <li key={index}>
          <bdi dir="auto">{valueText(item)}</bdi>
        </li>
      ))}
    </ol>
    <More count={items.length - shownItems} />
  </>
);

const Table = ({ rows }: { rows: readonly (readonly unknown[])[] }) => (
  <div className="monitor_table scrolls_sideways">
    <table>
      <thead>
        <tr>
          <td />
          {rows[0]?.slice(0, shownItems).map((_cell, column) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a column is known by its place
            <th key={column} scope="col">
              {column + 1}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.slice(0, shownItems).map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place
          <tr key={index}>
            <th scope="row">{index + 1}</th>
            {row.slice(0, shownItems).map((cell, column) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a cell is known by its place
              <td key={column}>
                <bdi dir="auto">{valueText(cell)}</bdi>
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
    <More count={rows.length - shownItems} />
  </div>
);

const VariableValue = ({ value }: Pick<MonitorVariable, 'value'>) => (
  <Value text={valueText(value)} isTrue={typeof value === 'boolean' ? value : undefined} />
);

function ListValue({ value }: Pick<MonitorVariable, 'value'>) {
  if (!Array.isArray(value)) return <VariableValue value={value} />;
  if (value.length === 0) return <Value text={i18n.t('empty')} />;
  return value.every(Array.isArray) ? <Table rows={value} /> : <ListTable items={value} />;
}

/** A part of the monitor. Nothing of it is drawn while it has no values. */
const Group = ({ title, children }: { title: string; children: ReactNode[] }) =>
  children.length > 0 && (
    <section>
      <h3>{title}</h3>
      <ul className="monitor_tiles">{children}</ul>
    </section>
  );

const AddMenu = () => (
  <DropdownMenu
    id="monitor_add"
    domClassName="monitor_add"
    icon="plus"
    label={i18n.t('Add a value')}
    options={addMenuOptions()}
  />
);

const EmptyMonitor = () => (
  <>
    <Icon name="monitor" sizeStyle="56px" />
    <h3>{i18n.t('Watch what your robot feels')}</h3>
    {monitorLine.hasCheckBoxes && (
      <p>{i18n.t('Tick the box beside a block in the “Sensing” list, or add a value here.')}</p>
    )}
  </>
);

function Values({ sensors, variables, complexVars }: MonitorDataRecord) {
  const { t } = i18n;
  const rowsOf = (wanted: string) =>
    sensors
      .filter(({ group }) => group === wanted)
      .map(({ name = '', label, value, unit, isTrue }) => (
        <Tile key={name} label={label} onRemove={() => monitorDataManager.removeAnItemFromSensor(name)}>
          <Value text={value} unit={unit} isTrue={isTrue} />
        </Tile>
      ));
  const whyUnknown = isRobotConnected() ? monitorLine.whyUnknown : 'Connect a robot to see its values here.';
  return (
    <>
      {whyUnknown && sensors.some(({ value }) => value === noValue) && (
        <p className="monitor_hint">{t(whyUnknown)}</p>
      )}
      <Group title={t('Robot')}>{rowsOf('robot')}</Group>
      <Group title={t('Sensors')}>{rowsOf('sensors')}</Group>
      <Group title={t('Variables')}>
        {variables.map(({ id, label, value }) => (
          <Tile key={id} label={label} onRemove={() => monitorDataManager.removeAnItemFromVariables(id)}>
            <VariableValue value={value} />
          </Tile>
        ))}
      </Group>
      <Group title={t('Lists')}>
        {complexVars.map(({ id, label, value }) => (
          <Tile
            key={id}
            label={label}
            isWide
            onRemove={() => monitorDataManager.removeAnItemFromComplexVariables(id)}
          >
            <ListValue value={value} />
          </Tile>
        ))}
      </Group>
    </>
  );
}

/** A value that has just been added comes into sight. Nothing moves for those that a project brings. */
function useAddedInSight(monitor: RefObject<HTMLElement | null>): void {
  const before = useRef<Element[]>(undefined);
  useEffect(() => {
    const tiles = [...(monitor.current?.querySelectorAll('.monitor_tile') ?? [])];
    const [added, ...more] = tiles.filter((tile) => before.current?.includes(tile) === false);
    if (more.length === 0) added?.scrollIntoView({ block: 'nearest' });
    before.current = tiles;
  });
}

/** The values that a person has chosen to watch, as they are now. */
export function VariableMonitor({ isShowing }: { isShowing: boolean }) {
  const monitor = useRef<HTMLDivElement>(null);
  useDrawSoon(monitorStore, isShowing);
  useAddedInSight(monitor);
  useEffect(() => {
    if (!isShowing) return;
    const timer = setInterval(() => void monitorLine.refresh?.(), refreshInterval);
    return () => clearInterval(timer);
  }, [isShowing]);
  if (!isShowing) return null;
  const data = monitorDataManager.getData();
  const isEmpty = data.sensors.length + data.variables.length + data.complexVars.length === 0;
  return (
    <div ref={monitor} className={classes('monitor', isEmpty && 'is_empty')}>
      {isEmpty ? <EmptyMonitor /> : <Values {...data} />}
      <AddMenu />
    </div>
  );
}
