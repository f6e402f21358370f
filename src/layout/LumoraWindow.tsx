import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { MODALCONTROL } from '../controls/dialogs';
import { LUMORA_WINDOW_CONTROL, simulatorViewStore } from '../controls/simulator';
import { i18n } from '../i18n';
import { simWindowController } from '../SimWindow/SimWindowController';
import { useStore } from '../useStore';
import { ButtonBase, classes } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { keptInView, type Place } from './playground/bounds';
import './playground/playground.css';

/** In pixels. */
const keyStep = 32;
const arrows: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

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

/** Until it is moved, the view keeps to the window's lower corner, above the console. */
function useCorner(isWanted: boolean): CSSProperties {
  const [bottom, setBottom] = useState(0);
  useLayoutEffect(() => {
    const area = document.querySelector('.app_body_program')?.firstElementChild;
    if (!isWanted || !area) return;
    const measure = () => setBottom(innerHeight - area.getBoundingClientRect().bottom);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(area);
    return () => observer.disconnect();
  }, [isWanted]);
  return { '--corner-bottom': `${bottom}px` } as CSSProperties;
}

function openOwnWindow(): void {
  if (!simWindowController.openOwnWindow()) MODALCONTROL.alert(i18n.t('simulator.blocked'));
}

function close(): void {
  LUMORA_WINDOW_CONTROL.closeTallyrunView();
  document.getElementById('toolbar_open_playground_button')?.focus();
}

/** The playground, floating over the program. It stays loaded while a list covers the window, and while it is folded. */
export function LumoraWindow({ isShowing }: { isShowing: boolean }) {
  const { isOpen, sceneName, address, iFrameKey, calls, refSetter } = useStore(simulatorViewStore);
  const view = useRef<HTMLElement>(null);
  const [place, setPlace] = useState<Place>();
  /** Where the pointer holds the view. */
  const [grip, setGrip] = useState<Place>();
  const [isLarge, setLarge] = useState(false);
  /** Folded since this call for it. */
  const [foldedAt, setFoldedAt] = useState(-1);
  const isFolded = foldedAt === calls;
  const corner = useCorner(isOpen && !place);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another size has other bounds
  useEffect(() => {
    const keep = () => setPlace((now) => now && (view.current ? checkIfOutOfBounds(view.current, now) : now));
    keep();
    addEventListener('resize', keep);
    return () => removeEventListener('resize', keep);
  }, [isLarge, isOpen]);

  if (!isOpen) return null;
  const name = i18n.t(`playground.${sceneName}`);
  const placeNow = (): Place => {
    const { left = 0, top = 0 } = view.current?.getBoundingClientRect() ?? {};
    return place ?? { xpos: left, ypos: top };
  };
  const moveTo = (next: Place) => view.current && setPlace(checkIfOutOfBounds(view.current, next));

  function take(event: PointerEvent): void {
    const { xpos, ypos } = placeNow();
    event.currentTarget.setPointerCapture(event.pointerId);
    setGrip({ xpos: event.clientX - xpos, ypos: event.clientY - ypos });
  }

  function onKeyDown(event: KeyboardEvent): void {
    const [right, down] = arrows[event.key] ?? [];
    if (right === undefined || down === undefined) return;
    event.preventDefault();
    const { xpos, ypos } = placeNow();
    moveTo({ xpos: xpos + right * keyStep, ypos: ypos + down * keyStep });
  }

  return (
    <section
      ref={view}
      className={classes(
        'lumora_window',
        isLarge && 'is_large',
        isFolded && 'is_folded',
        place && 'is_placed',
        grip && 'is_held',
      )}
      style={place ? { left: place.xpos, top: place.ypos } : corner}
      aria-label={i18n.t('simulator.view')}
      inert={!isShowing}
    >
      <header className="handle">
        <button
          type="button"
          className="lumora_grip"
          aria-label={i18n.t('simulator.move', { name })}
          onPointerDown={take}
          onPointerMove={({ clientX, clientY }) =>
            grip && moveTo({ xpos: clientX - grip.xpos, ypos: clientY - grip.ypos })
          }
          onLostPointerCapture={() => setGrip(undefined)}
          onKeyDown={onKeyDown}
        >
          <Icon name="move" />
          <span>{name}</span>
        </button>
        <ButtonBase
          icon={isLarge ? 'shrink' : 'enlarge'}
          spokenLabel={i18n.t(isLarge ? 'simulator.smaller' : 'simulator.larger')}
          onClickCallback={() => setLarge(!isLarge)}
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
      <iframe key={iFrameKey} ref={refSetter} src={address} title={name} allow="autoplay" inert={isFolded} />
    </section>
  );
}
