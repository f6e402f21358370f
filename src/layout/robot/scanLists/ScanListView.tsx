/*
 * Shows the dialog body for choosing a robot, whatever kind of list lies behind it. Once the
 * interface has loaded, createList builds the list, its start begins following the search, and its
 * store feeds the drawing from then on. A click on a robot only writes selectedBrainId to that
 * store; the Connect button passes the id to choose. The dialog ends through that button, through
 * leave, or through the list itself when it reports a connection.
 */
import { useEffect, useState } from 'react';
import type { ScanListBody } from '../../../controls/dialogs';
import { getInterface } from '../../../HardwareInterface/HWInterface';
import type { HWInterfaceBase } from '../../../HardwareInterface/HWInterfaceBase';
import { i18n } from '../../../i18n';
import { createStore } from '../../../store';
import { currentTargetName } from '../../../targetPlatform';
import { useStore } from '../../../useStore';
import { AnswerButtons } from '../../../widget/AnswerButtons';
import { Icon } from '../../../widget/Icon';
import { type ScanList, startState } from './scanList';

interface BrainElementProps {
  name: string;
  isSelected: boolean;
  onSelect: () => void;
}

const BrainElement = ({ name, isSelected, onSelect }: BrainElementProps) => (
  <li>
    <button type="button" className="scan_list_robot" aria-pressed={isSelected} onClick={onSelect}>
      <Icon name="robot" />
      <span>{name}</span>
      {isSelected && <Icon name="check" />}
    </button>
  </li>
);

/**
 * Stands in until the list is made, since useStore needs a store at every drawing. Nothing writes
 * to it: without robots there is no button to select one.
 */
const nothingFound = createStore(startState);

interface ScanListViewProps {
  body: ScanListBody;
  finish: () => void;
  leave: () => void;
  /** Answers nothing when this host's interface has no such list. */
  createList: (robot: HWInterfaceBase, onConnected: () => void) => ScanList | undefined;
}

/** The robots that were found, to mark one and connect to it. */
export function ScanListView({ body, finish, leave, createList }: ScanListViewProps) {
  const [list, setList] = useState<ScanList>();
  const { brains, selectedBrainId, bluetoothEnabled } = useStore(list?.store ?? nothingFound);
  // The selected id outlives a redraw. If the robot marked as A drops out of the list, marked is
  // undefined and Connect goes inactive; when A comes back it is marked again.
  const [marked] = brains.filter(({ id }) => id === selectedBrainId);

  const end = () => {
    body.onClose?.(true);
    finish();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: one dialog has one list
  useEffect(() => {
    let stop = () => {};
    // The interface may finish loading after the dialog has gone. Then no list is made, as nobody
    // would be left to stop its timer and listeners.
    let isShown = true;
    void getInterface().then((robot) => {
      const made = isShown && robot ? createList(robot, end) : undefined;
      if (!made) return;
      body.setCancel(made.cancel);
      stop = made.start();
      setList(made);
    });
    return () => {
      isShown = false;
      stop();
    };
  }, []);

  // While the state of Bluetooth is undefined the text speaks of searching; only a definite false
  // brings the Bluetooth message.
  const hint = bluetoothEnabled === false ? 'Bluetooth Disabled Message' : 'scan.searching';
  return (
    <>
      {brains.length > 0 ? (
        <ul className="scan_list">
          {brains.map(({ id, name }) => (
            <BrainElement
              key={id}
              name={name}
              isSelected={id === selectedBrainId}
              onSelect={() => list?.store.set({ selectedBrainId: id })}
            />
          ))}
        </ul>
      ) : (
        <p className="scan_list_empty" role="status">
          {i18n.t(hint, { robot: currentTargetName })}
        </p>
      )}
      <AnswerButtons
        label={i18n.t('Connect')}
        isActive={marked !== undefined}
        onAccept={() => {
          if (!marked) return;
          // Connecting begins before the dialog goes: a search without a list would be given up.
          list?.choose(marked.id);
          end();
        }}
        onDecline={leave}
      />
    </>
  );
}
