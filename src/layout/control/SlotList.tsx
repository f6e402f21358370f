/*
 * Draws the slots of one media kind as a list of cards, with an optional button that empties them
 * all. Each card turns the callbacks of its slot into buttons, and an optional callback that is
 * absent leaves its button out. What is playing comes from the shared player store, so a card
 * offers to stop once its own address is the one held there. The cards keep no copy of a slot:
 * filling, emptying and renaming go to the caller, and the result shows when new `slots` are
 * passed in.
 */
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { ActionButtonColors, MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import type { MediaKind } from '../../ProjectMedia/kinds';
import { PlatformIsIOS } from '../../platformInfo';
import { useStore } from '../../useStore';
import { ActionButton } from '../../widget/ActionButton';
import { ButtonBase } from '../../widget/ButtonBase';
import { Icon, type IconName } from '../../widget/Icon';
import { playerStore, stopSoundOnPC } from './player';
import './control.css';
import type { TextKey } from '../../textKeys';

/** One slot as its card shows it, and what can be done with it. */
export interface SlotView {
  number: number;
  isFilled: boolean;
  /** Where its content can be shown or played, once that is on the computer. */
  url?: string;
  /** Slots of a project have names. */
  named?: { name: string; rename(): void };
  /**
   * Runs for a filled slot too, where the same press replaces the content.
   */
  fill(): void;
  empty(): void;
  /**
   * Serves both the play and the stop button, so it has to toggle, as `playSoundOnPC` does for the
   * address that is playing.
   */
  listen?(): void;
  playOnRobot?(): void;
}

interface SlotListProps {
  kind: MediaKind;
  slots: SlotView[];
  isEnabled: boolean;
  deleteAll?(): void;
  children?: ReactNode;
}

function SlotCard({ kind, slot, isEnabled }: { kind: MediaKind; slot: SlotView; isEnabled: boolean }) {
  const { playing } = useStore(playerStore);
  const { number, isFilled, url, named } = slot;
  const name = named?.name ?? i18n.t(`media.${kind}.slot`, { number });
  // When nothing plays, `playing` is undefined. Without the first test, each slot that has no
  // address would then count as playing.
  const isPlaying = url !== undefined && playing === url;
  const content = useRef<HTMLButtonElement>(null);
  /** The button that deletes goes with what it has deleted. */
  function empty(): void {
    // The content button is there whether the slot is filled or not, so keyboard focus survives
    // the redraw.
    content.current?.focus();
    slot.empty();
  }
  const action = (icon: IconName, key: TextKey, act: (() => void) | undefined) =>
    act && (
      <ButtonBase
        domClassName="slot_action"
        icon={icon}
        spokenLabel={i18n.t(key, { name })}
        isActive={isEnabled}
        onClickCallback={act}
      />
    );
  // Falsy for a sound and for a picture whose address is not known yet; the card then falls back
  // to an icon. The alt text is empty because the button around the picture already has a label.
  const picture = kind === 'image' && url && <img src={url} alt="" />;
  return (
    <li className={`slot_card${isFilled ? ' is_filled' : ''}`}>
      <button
        ref={content}
        type="button"
        className="slot_content"
        aria-label={i18n.t(isFilled ? 'media.replace' : 'media.fill', { name })}
        title={i18n.t(isFilled ? 'media.replace' : 'media.fill', { name })}
        aria-disabled={!isEnabled || undefined}
        onClick={() => isEnabled && slot.fill()}
      >
        {picture || <Icon name={isFilled ? filledIcons[kind] : 'plus'} />}
      </button>
      {named ? (
        <button
          type="button"
          className="slot_name"
          aria-label={i18n.t('media.rename', { name })}
          title={i18n.t('media.rename', { name })}
          onClick={named.rename}
        >
          <span>{name}</span>
          <Icon name="pencil" />
        </button>
      ) : (
        <span className="slot_name">{name}</span>
      )}
      {isFilled && (
        <>
          {action(
            isPlaying ? 'stop' : 'play',
            isPlaying ? 'media.stopListening' : 'media.listen',
            slot.listen,
          )}
          {action('robot', 'media.playOnRobot', slot.playOnRobot)}
          {action('trash', 'media.delete', empty)}
        </>
      )}
    </li>
  );
}

const filledIcons = { image: 'check', sound: 'speech' } as const;

/** Undo does not bring them back, so one wrong press must not take ten sounds away. */
function askToDeleteAll(deleteAll: () => void): void {
  // Comes before the question, so the sound stays stopped even when the answer is no.
  stopSoundOnPC();
  MODALCONTROL.showCustomPrompt(
    i18n.t('media.deleteAllQuestion'),
    i18n.t('Delete All Sounds'),
    i18n.t('Cancel'),
    (yes) => yes && deleteAll(),
    true,
  );
}

/** The ten slots of one kind. */
export function SlotList({ kind, slots, isEnabled, deleteAll, children }: SlotListProps) {
  const headingId = useId();
  // Nothing happens on mounting: the effect only hands `stopSoundOnPC` to React as its cleanup.
  // The empty dependency list keeps it from running, and cutting a sound off, on an ordinary
  // redraw.
  useEffect(() => stopSoundOnPC, []);
  return (
    <section className="control_section" aria-labelledby={headingId}>
      <h3 id={headingId}>{i18n.t(`media.${kind}.title`)}</h3>
      {children}
      <ul className={`slot_list of_${kind}`}>
        {slots.map((slot) => (
          <SlotCard key={slot.number} kind={kind} slot={slot} isEnabled={isEnabled} />
        ))}
      </ul>
      {deleteAll && !PlatformIsIOS && (
        <ActionButton
          color={ActionButtonColors.red}
          label={i18n.t('Delete All Sounds')}
          isActive={isEnabled && slots.some(({ isFilled }) => isFilled)}
          onClickCallback={() => askToDeleteAll(deleteAll)}
        />
      )}
    </section>
  );
}
