/*
 * Draws the playground: a handle with its buttons, a banner, and an iframe or the words that stand
 * in for it. What is shown comes from simulatorViewStore, while place, size and fold belong to the
 * component and are gone once it closes. Without a place the view is docked and may have to take
 * turns with the side panel. With one it floats, and is fitted into the page again after a change
 * of size, after unfolding and when the window is resized.
 */
import { useEffect, useRef, useState } from 'react';
import { MODALCONTROL } from '../controls/dialogs';
import { RIGHT_PANEL_CONTROL, rightPanelStore } from '../controls/panels';
import { LUMORA_WINDOW_CONTROL, simulatorViewStore } from '../controls/simulator';
import { i18n } from '../i18n';
import { sendsScores } from '../Playgrounds/team';
import { simWindowController } from '../SimWindow/SimWindowController';
import { useStore } from '../useStore';
import { ButtonBase, classes } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { MissingPart } from '../widget/MissingPart';
import { keptInView } from './playground/bounds';
import { keptOnPage, type Place, useMovable } from './useMovable';
import './playground/playground.css';

/**
 * An element that is not there counts as 0 pixels high, so a page without a top bar needs no case
 * of its own.
 */
const heightOf = (element: Element | null) => element?.getBoundingClientRect().height ?? 0;

function checkIfOutOfBounds(view: HTMLElement, place: Place): Place {
  return keptInView(place, {
    pageWidth: innerWidth,
    pageHeight: innerHeight,
    barHeight: heightOf(document.querySelector('.topmenu')),
    width: view.offsetWidth,
    handleHeight: heightOf(view.querySelector('.handle')),
  });
}

/** Who asks for another size, or unfolds the view, wants to see all of it. */
const moveIntoPage = (view: HTMLElement, place: Place): Place =>
  checkIfOutOfBounds(view, keptOnPage(view, place));

function openOwnWindow(): void {
  if (!simWindowController.openOwnWindow()) MODALCONTROL.alert(i18n.t('simulator.blocked'));
}

function close(): void {
  LUMORA_WINDOW_CONTROL.closeTallyrunView();
  // The close button that had the focus goes away with the view, and without this the keyboard
  // would be left at no control.
  document.getElementById('toolbar_open_playground_button')?.focus();
}

/** The style sheet says where the window is too small for both. */
const sharesRoomWithPanel = () =>
  getComputedStyle(document.body).getPropertyValue('--panel-and-playground').trim() !== 'take turns';

function Playground() {
  const { sceneName, address, isMissing, iFrameKey, calls, team, refSetter } = useStore(simulatorViewStore);
  const view = useRef<HTMLElement>(null);
  const { place, setPlace, isHeld, grip } = useMovable(view, checkIfOutOfBounds);
  const { sideDisplay } = useStore(rightPanelStore);
  const [size, setSize] = useState<'is_compact' | 'is_small' | 'is_large'>('is_compact');
  const isLarge = size === 'is_large';
  /** Folded since this call for it. */
  const [foldedAt, setFoldedAt] = useState(-1);
  // Folding notes the present value of calls, so a new call unfolds the view without any effect:
  // folded at 3, it is open again as soon as calls is 4. The -1 stands for not folded.
  const isFolded = foldedAt === calls;
  const isDocked = !place && !isFolded;

  // Where there is no room for both, a docked view closes the side panel, at once and again at
  // each resize. Moved or folded it leaves the panel alone.
  useEffect(() => {
    const look = () => isDocked && !sharesRoomWithPanel() && RIGHT_PANEL_CONTROL.close();
    look();
    addEventListener('resize', look);
    return () => removeEventListener('resize', look);
  }, [isDocked]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: who asks for a display of the side panel wants to read it
  useEffect(() => {
    // The other way round: a newly chosen display makes the docked playground give way. It turns
    // compact, and where both take turns it folds as well, which ends isDocked and so keeps the
    // effect above from closing the panel. The store is asked afresh, as the panel may have
    // changed since the drawing.
    if (!rightPanelStore.get().isOpened || !isDocked) return;
    setSize('is_compact');
    if (!sharesRoomWithPanel()) setFoldedAt(calls);
  }, [sideDisplay]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another size has other bounds
  useEffect(() => {
    // Works on the newest place, so the effect need not run again at each move. A docked view has
    // none and stays docked.
    const keep = (rule: typeof moveIntoPage) =>
      setPlace((now) => now && (view.current ? rule(view.current, now) : now));
    const onResize = () => keep(checkIfOutOfBounds);
    // Runs after the new size is in the page, so the measured width is already the new one.
    keep(moveIntoPage);
    addEventListener('resize', onResize);
    return () => removeEventListener('resize', onResize);
  }, [size, isFolded]);

  const name = i18n.t(`playground.${sceneName}`);
  const teamNews = team ? i18n.t('simulator.team.signedIn', { team }) : i18n.t('simulator.team.none');
  const banner = sendsScores() ? teamNews : i18n.t(`playground.${sceneName}.about`);

  return (
    <section
      ref={view}
      className={classes(
        'lumora_window',
        size,
        isFolded && 'is_folded',
        place && 'is_placed',
        isHeld && 'is_held',
      )}
      style={place && { left: place.xpos, top: place.ypos }}
      aria-label={i18n.t('simulator.view')}
    >
      <header className="handle">
        <button type="button" className="move_grip" aria-label={i18n.t('simulator.move', { name })} {...grip}>
          <Icon name="move" />
          <span>{name}</span>
        </button>
        <ButtonBase
          icon={isLarge ? 'shrink' : 'enlarge'}
          spokenLabel={i18n.t(isLarge ? 'simulator.smaller' : 'simulator.larger')}
          onClickCallback={() => {
            // Who asks for another size wants to see the playground.
            setFoldedAt(-1);
            // Docked, the button goes from compact to large and back. A moved view has a step
            // between: compact, small, large, then compact again.
            setSize(isLarge ? 'is_compact' : place && size === 'is_compact' ? 'is_small' : 'is_large');
          }}
        />
        <ButtonBase
          icon="ownWindow"
          spokenLabel={i18n.t('simulator.ownWindow')}
          onClickCallback={openOwnWindow}
        />
        <ButtonBase
          icon={isFolded ? 'chevronUp' : 'chevronDown'}
          spokenLabel={i18n.t(isFolded ? 'simulator.unfold' : 'simulator.fold')}
          onClickCallback={() => setFoldedAt(isFolded ? -1 : calls)}
        />
        <ButtonBase icon="close" spokenLabel={i18n.t('simulator.close')} onClickCallback={close} />
      </header>
      <p className="lumora_banner" title={banner}>
        {banner}
      </p>
      {isMissing ? (
        <div className="empty_place" role="alert">
          <MissingPart words="simulator.notLoaded" tryAgain={() => simWindowController.reload()} />
        </div>
      ) : !address ? (
        <p className="empty_place is_loading">{i18n.t('Loading Playground')}</p>
      ) : (
        <iframe
          key={iFrameKey}
          ref={refSetter}
          src={address}
          // The page in it reads there which playground it shows.
          name={sceneName}
          title={name}
          allow="autoplay"
          inert={isFolded}
        />
      )}
    </section>
  );
}

/** The playground has an area beside the program, until somebody moves it. Closed and opened again it is back there. */
export const LumoraWindow = () => useStore(simulatorViewStore).isOpen && <Playground />;
