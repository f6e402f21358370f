/*
 * Draws the page of the teach pendant from one state, kept in pendant.store. TeachPendant reads
 * it, works out whether the controls are locked and hands both to the cards. Presses go back as
 * calls of pendant or as text written to its store, and the changed store draws the page again.
 * The pendant is told when the page begins and ceases to show. While no arm is there or a project
 * runs, a notice covers the cards, except in tour mode.
 */
import { useEffect, useState } from 'react';
import { i18n } from '../../i18n';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { classes } from '../../widget/ButtonBase';
import { armStore, connectArm } from './armLink';
import { isProjectRunning, pendant } from './followArm';
import { Card, JogButton, LengthInput, PendantButton, TeachPendantButtonsGroup } from './PendantControls';
import {
  AXES,
  type BtnID,
  disableOnInitial,
  getIncrementLabel,
  getStatusMessage,
  INCREMENTS,
  type PendantState,
  typedLength,
} from './pendantState';
import { generateBlock } from './taughtBlock';
import './teachPendant.css';

/**
 * What the cards are given. The lock is worked out once in TeachPendant, so they agree on it
 * within a drawing.
 */
type Shown = { state: PendantState; isLocked: boolean };

/**
 * Turns a record of labels into buttons for TeachPendantButtonsGroup: { mm, in } becomes a button
 * with the ID mm and then one with the ID in. The cast is needed because Object.entries gives its
 * keys as plain strings.
 */
function group<Id extends string>(
  labels: Record<Id, string>,
  choose: (id: Id) => unknown,
  disabled: boolean,
) {
  return (Object.entries(labels) as [Id, string][]).map(([buttonID, label]) => ({
    buttonID,
    label,
    // Some choices may answer with a promise. The button has no use for an answer, so it is
    // dropped.
    callback: () => void choose(buttonID),
    disabled,
  }));
}

/**
 * The line has three looks: an error, connected, and neither while the controls are locked without
 * an error. In tour mode an error gets neither its colour nor its advice, though the message still
 * comes from getStatusMessage.
 */
function StatusLine({ state, isLocked }: Shown) {
  const hasError = state.errorMessage !== '' && !state.isTourModeEnabled;
  return (
    <p
      className={classes('pendant_status', hasError ? 'is_error' : !isLocked && 'is_connected')}
      role="status"
    >
      <span className="only_spoken">{i18n.t('pendant.status')}</span>
      <strong>{getStatusMessage(state)}</strong>
      {hasError && state.adviceKey && <span className="pendant_advice">{i18n.t(state.adviceKey)}</span>}
    </p>
  );
}

/**
 * Going to the safe position does not depend on the lock, and while the lock holds it is the
 * button that stands out. Once unlocked, adding a block takes over that part. That button exists
 * only for programs of blocks, and it needs a finished movement and no tour.
 */
function PoseCard({ state, isLocked }: Shown) {
  const { mode } = useAppState();
  // What a screen reader is told after a block was added. It is set only when generateBlock
  // reports success, so a failed attempt is not announced.
  const [added, setAdded] = useState('');
  // The position as it is read out: values of 100, 0 and 50 become "100, 0, 50".
  const place = AXES.map((axis) => state[axis]).join(', ');
  return (
    <section className="pendant_card">
      <div className="pendant_columns">
        <PendantButton
          label={i18n.t('pendant.safePosition')}
          isMain={isLocked}
          onClickCallback={() => void pendant.moveToSafePosition()}
        />
        <PendantButton
          label={i18n.t('pendant.manual')}
          isActive={!isLocked}
          isPressed={state.isManualMovementEnabled}
          onClickCallback={() => void pendant.toggleManualMovement()}
        />
      </div>
      <dl className="pendant_columns pendant_position">
        {AXES.map((axis) => (
          <div key={axis}>
            <dt>{axis}</dt>
            {/* The unit's letters say on which side of the number it stands. */}
            <dd dir="auto">
              <bdi>{state[axis]}</bdi> <small>{i18n.t(`pendant.unit.${state.units}`)}</small>
            </dd>
          </div>
        ))}
      </dl>
      {mode === 'Blocks' && (
        <PendantButton
          icon="plus"
          label={i18n.t('pendant.addBlock')}
          isMain={!isLocked}
          isActive={!isLocked && state.isDone && !state.isTourModeEnabled}
          onClickCallback={() => generateBlock(state) && setAdded(i18n.t('pendant.added', { place }))}
        />
      )}
      <p className="only_spoken" role="status">
        {added}
      </p>
    </section>
  );
}

function JoggingCard({ state, isLocked }: Shown) {
  // While the arm is moved by hand, the jog buttons and the choice of increment rest too. The
  // magnet does not follow this: it needs an unlocked pendant with the magnet as its tool.
  const disabled = isLocked || state.isManualMovementEnabled;
  const ids = Object.keys(INCREMENTS) as BtnID[];
  // Only the labels depend on the units. The ID of an increment stays the same, so changing from
  // mm to inches keeps the chosen button.
  const labels = Object.fromEntries(ids.map((id) => [id, getIncrementLabel(id, state.units === 'in')]));
  // Each axis has a column, with plus in the first row and minus in the second. The minus of the
  // second axis has row 1 and column 1 counted from zero, which gives the grid place "2 / 2". Axis
  // and sign together, such as the axis name followed by +, also name the direction for startJog
  // and in the list of blocked buttons.
  return (
    <Card title={i18n.t('pendant.jog')}>
      <div className="pendant_columns pendant_jogs">
        {AXES.flatMap((axis, column) =>
          (['+', '-'] as const).map((sign, row) => (
            <JogButton
              key={axis + sign}
              label={`${axis} ${sign === '+' ? '+' : '−'}`}
              spokenLabel={i18n.t(sign === '+' ? 'pendant.jogPlus' : 'pendant.jogMinus', { axis })}
              place={`${row + 1} / ${column + 1}`}
              disabled={disabled || state.disableJoggingBtnList.includes(`${axis}${sign}`)}
              onStart={() => void pendant.startJog(`${axis}${sign}`)}
              onEnd={() => pendant.endJog()}
            />
          )),
        )}
      </div>
      <TeachPendantButtonsGroup
        label={i18n.t('pendant.increment', { unit: i18n.t(`pendant.unit.${state.units}`) })}
        selectedID={state.incrementID}
        buttons={group(labels, (id) => pendant.chooseIncrement(id as BtnID), disabled)}
      />
      <TeachPendantButtonsGroup
        label={i18n.t('Magnet')}
        selectedID={state.isMagnetOn ? 'on' : 'off'}
        buttons={group(
          { on: i18n.t('pendant.magnetOn'), off: i18n.t('pendant.magnetOff') },
          (id) => pendant.setMagnetEnabled(id === 'on'),
          isLocked || state.endEffector !== 'magnet',
        )}
      />
    </Card>
  );
}

/**
 * What is typed goes into the pendant's store under moveTo and the axis name, so moveToPosition is
 * called without arguments. The button wakes only when the controls are unlocked, moving is not
 * barred and the pendant has a target, that is, moveToTarget is not undefined.
 */
const MoveToCard = ({ state, isLocked }: Shown) => (
  <Card title={i18n.t('pendant.moveTo')}>
    <div className="pendant_columns">
      {AXES.map((axis) => (
        <LengthInput
          key={axis}
          label={axis}
          value={state[`moveTo${axis}`]}
          units={state.units}
          disabled={isLocked}
          onChange={(text) => pendant.store.set({ [`moveTo${axis}`]: text })}
          onEnter={() => void pendant.moveToPosition()}
        />
      ))}
      <PendantButton
        label={i18n.t('pendant.move')}
        isActive={!isLocked && !state.disableMoveToBtn && pendant.moveToTarget !== undefined}
        onClickCallback={() => void pendant.moveToPosition()}
      />
    </div>
  </Card>
);

function SettingsCard({ state, isLocked }: Shown) {
  const { t } = i18n;
  // Speed and tool also rest while the arm is moved by hand. Units and the pen's offset ask only
  // for an unlocked pendant. Setting the offset by its button further needs a finished movement
  // and a text that typedLength can read.
  const disabled = isLocked || state.isManualMovementEnabled;
  return (
    <Card title={t('pendant.settings')}>
      <TeachPendantButtonsGroup
        label={t('pendant.units')}
        selectedID={state.units}
        buttons={group(
          { mm: t('pendant.unit.mm'), in: t('pendant.unit.in') },
          (id) => pendant.chooseUnits(id),
          isLocked,
        )}
      />
      <TeachPendantButtonsGroup
        label={t('Speed')}
        selectedID={state.speed}
        buttons={group(
          { slow: t('Slow'), medium: t('Medium'), fast: t('Fast') },
          (id) => pendant.chooseSpeed(id),
          disabled,
        )}
      />
      <TeachPendantButtonsGroup
        label={t('pendant.tool')}
        selectedID={state.endEffector}
        buttons={group(
          { magnet: t('Magnet'), pen: t('Pen') },
          (id) => pendant.chooseEndEffector(id),
          disabled,
        )}
      />
      {state.endEffector === 'pen' && (
        <div className="pendant_columns">
          <LengthInput
            label={t('pendant.penOffset')}
            value={state.penOffset}
            units={state.units}
            disabled={isLocked}
            onChange={(penOffset) => pendant.store.set({ penOffset })}
            onEnter={() => void pendant.setPenOffset()}
          />
          <PendantButton
            label={t('pendant.setOffset')}
            isActive={!isLocked && state.isDone && !Number.isNaN(typedLength(state.penOffset, state.units))}
            onClickCallback={() => void pendant.setPenOffset()}
          />
        </div>
      )}
    </Card>
  );
}

/** Moves the arm by hand and by buttons, and makes a block of the place where it stands. */
export function TeachPendant({ isShowing }: { isShowing: boolean }) {
  const state = useStore(pendant.store);
  const { connecting } = useStore(armStore);
  useEffect(() => {
    // The side panel keeps its displays mounted while they are hidden, so isShowing and not the
    // mounting says when the pendant is in use.
    if (!isShowing) return;
    const hide = pendant.show(isProjectRunning());
    // The button may be let go where this page does not see it.
    const endJog = () => pendant.endJog();
    // Both events also come when no button is held, and visibilitychange comes on returning to the
    // page too. So endJog must bear being called without a jog.
    window.addEventListener('blur', endJog);
    document.addEventListener('visibilitychange', endJog);
    // Runs when the page is hidden as well as when it is unmounted. hide is what pendant.show
    // returned and belongs to that one showing.
    return () => {
      window.removeEventListener('blur', endJog);
      document.removeEventListener('visibilitychange', endJog);
      hide();
    };
  }, [isShowing]);
  const shown = { state, isLocked: disableOnInitial(state) };
  // While a connection is being made the arm does not count as there, even if the pendant's state
  // already calls it connected.
  const isThere = state.isArmConnected && !connecting;
  // With an arm there and a project running, the cover says so and has no button. With no arm it
  // offers to connect, and that button rests while connecting. In tour mode neither case covers
  // the page. The cards beneath are inert meanwhile, which keeps clicks, the keyboard and screen
  // readers out of them.
  const isCovered = !state.isTourModeEnabled && (!isThere || state.isProjectRunning);
  return (
    <div className="teach_pendant">
      <h2 className="only_spoken">{i18n.t('pendant.title')}</h2>
      <div className="pendant_cards" inert={isCovered}>
        <StatusLine {...shown} />
        <PoseCard {...shown} />
        <JoggingCard {...shown} />
        <MoveToCard {...shown} />
        <SettingsCard {...shown} />
        <details className="pendant_card">
          <summary>{i18n.t('pendant.advanced')}</summary>
          <textarea
            readOnly
            dir="ltr"
            rows={9}
            aria-label={i18n.t('pendant.advanced')}
            value={state.advancedData}
          />
        </details>
      </div>
      {isCovered && (
        <div className="pendant_overlay">
          <div className="pendant_card">
            <p role="status">{i18n.t(isThere ? 'Running a project' : 'pendant.notConnected')}</p>
            {!isThere && (
              <PendantButton
                label={i18n.t('Connect Arm')}
                isMain
                isActive={!connecting}
                onClickCallback={connectArm}
              />
            )}
          </div>
        </div>
      )}
    </div>
  );
}
