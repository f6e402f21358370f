/*
 * Draws the HTML layer over the scene and turns clicks into controls for the world or messages for
 * the page. Frames come in through `show` and setups through `setUp`; the latest of each is kept,
 * because a change of language rebuilds the buttons and the board from them. One panel at most is
 * open at a time, and its content is made anew at each opening. Nothing here changes the world
 * directly: a choice is sent out, and its result returns as a later setup or frame.
 */
import type { EngineMessage, SimulatorAction, StartingConfig } from '../protocol';
import type { CameraName, Control, Frame, Outcome, Scene, Setup, Stat } from '../scene';
import { button, element, iconButton, setAttributes, type Translate } from './elements';
import { mazeEditor } from './mazeEditor';

/**
 * The functions are taken out of this object and called on their own, so an implementation must
 * not rely on `this`.
 */
export interface ControlsOptions {
  scene: Scene;
  translate: Translate;
  hasCertificates: boolean;
  hasScoreService: boolean;
  control(control: Control): void;
  onMessage(message: EngineMessage): void;
  /** Goes on to the next camera, and answers it. */
  nextCamera(): CameraName;
  clearPicture(): void;
  picture(category: 'canvas' | 'screenshot'): string;
}

/**
 * Headings in degrees, clockwise from north. The names double as the ends of text keys.
 */
const facings = { north: 0, east: 90, south: 180, west: 270 };

/** What lies over the scene: its buttons, the score board, the panels and the outcome of a run. */
export class Controls {
  readonly root = element('div', { class: 'engine_controls' });
  private readonly tools = element('div', { class: 'engine_tools' });
  private readonly board = element('dl', { class: 'engine_board' });
  private readonly notice = element('div', { class: 'engine_notice', role: 'status' });
  /**
   * One element for the whole life of the controls. Each new outcome card takes it in, so an
   * answer that comes before its card is not lost.
   */
  private readonly scoreAnswer = element('p');
  private panel: HTMLElement | undefined;
  /**
   * Set only while the maze panel is open.
   */
  private showMaze: ((maze: string) => void) | undefined;
  private setup: Setup | undefined;
  private stats: Stat[] = [];
  /**
   * Stays set after the user closes the notice. That is how further frames with the same outcome
   * are kept from opening it again.
   */
  private outcome: Outcome | null = null;

  constructor(private readonly options: ControlsOptions) {
    this.root.append(this.tools, this.board, this.notice);
    this.retranslate();
  }

  retranslate(): void {
    const { translate: t, scene, control, nextCamera } = this.options;
    const camera = iconButton('camera', t('engine.camera'), () => {
      // From the first click on, the button is labelled with the camera now in use.
      const label = t(`engine.camera.${nextCamera()}`);
      setAttributes(camera, { title: label, 'aria-label': label });
    });
    const opener = (icon: 'setup' | 'maze' | 'picture', content: () => Node[]) => {
      const made = iconButton(icon, t(`engine.${icon}`), () => this.openPanel(icon, made, content));
      setAttributes(made, { 'aria-haspopup': 'dialog' });
      return made;
    };
    // An open panel has its texts in the old language and belongs to a button that is about to be
    // replaced.
    this.closePanel();
    this.tools.replaceChildren(
      iconButton('reset', t('engine.reset'), () => control({ control: 'reset' })),
      camera,
      ...(scene.playgroundId ? [opener('setup', () => this.setupChoices())] : []),
      ...(scene.rules === 'maze' ? [opener('maze', () => this.mazeChoices())] : []),
      opener('picture', () => this.pictureChoices()),
    );
    // The number of rows has not changed, so the labels would stay as they are without the last
    // argument.
    this.fill(this.board, this.stats, true);
    // An empty notice means that there is no outcome or that the user has closed it; either way it
    // stays empty.
    if (this.notice.hasChildNodes()) this.showOutcome(this.outcome);
  }

  setUp(setup: Setup): void {
    this.setup = setup;
    // An open maze editor follows the maze that the world now has.
    this.showMaze?.(setup.maze);
  }

  show({ stats, outcome }: Frame): void {
    this.stats = stats;
    this.fill(this.board, stats);
    // Outcomes are told apart by title alone. While the title stays the same, the card is neither
    // rebuilt nor reopened, even if its stats differ.
    if (outcome?.title === this.outcome?.title) return;
    // A quick answer to the score is here before the frame that shows the outcome.
    if (!outcome) this.scoreAnswer.textContent = '';
    this.showOutcome(outcome);
  }

  /** Only what has changed is written. */
  private fill(list: HTMLElement, stats: Stat[], anew = false): HTMLElement {
    // Labels are written only when rows are made. Stats that keep their number but change their
    // labels would need `anew`.
    if (anew || list.children.length !== stats.length) {
      const row = ([label]: Stat) =>
        element('div', {}, element('dt', {}, this.options.translate(label)), element('dd', { dir: 'ltr' }));
      list.replaceChildren(...stats.map(row));
    }
    for (const [index, [, value]] of stats.entries()) {
      const cell = list.children[index]?.lastChild;
      if (cell && cell.textContent !== String(value)) cell.textContent = String(value);
    }
    return list;
  }

  /** The keyboard does not go with it. */
  private clearNotice(): void {
    // Has to be asked before the children go, since removing the focused element takes the focus
    // away from it.
    const hadKeyboard = this.notice.contains(document.activeElement);
    this.notice.replaceChildren();
    if (hadKeyboard) this.tools.querySelector('button')?.focus();
  }

  private showOutcome(outcome: Outcome | null): void {
    const { translate: t, control, onMessage, hasCertificates } = this.options;
    // Stored even when null, so that the next run's outcome counts as new although its title may
    // be the same.
    this.outcome = outcome;
    this.clearNotice();
    if (!outcome) return;
    this.notice.append(
      element(
        'div',
        { class: `engine_card ${outcome.isSuccess ? 'is_success' : ''}` },
        element('h2', {}, t(outcome.title)),
        this.fill(element('dl'), outcome.stats),
        this.scoreAnswer,
        element(
          'div',
          { class: 'engine_row' },
          button(t('engine.again'), () => control({ control: 'reset' }), 'engine_button is_main'),
          outcome.offersCertificate &&
            hasCertificates &&
            button(t('engine.certificate'), () => onMessage({ kind: 'certificateWanted' })),
          button(t('engine.close'), () => this.clearNotice()),
        ),
      ),
    );
  }

  /** What a service has made of the run. */
  showAnswer({ action, data }: SimulatorAction): void {
    if (action === 'response_skills_score' && !this.options.hasScoreService) return;
    // `Object` turns null or undefined into an empty object, so missing data reads as a score that
    // was not sent. An answer that reached the server without being submitted counts as refused.
    const { reached_server, submitted } = Object(data);
    const score = submitted ? 'scoreTaken' : reached_server ? 'scoreRefused' : 'scoreNotSent';
    // Other actions find no entry and leave the text alone.
    const answer = { response_skills_score: score, certificate_failed: 'noCertificate' }[action];
    if (answer) this.scoreAnswer.textContent = this.options.translate(`engine.${answer}`);
  }

  private closePanel(): void {
    this.panel?.remove();
    // Dropping `showMaze` too keeps later setups from being drawn into an editor that has been
    // removed.
    this.panel = this.showMaze = undefined;
    this.tools.inert = false;
  }

  private openPanel(name: string, opener: HTMLElement, content: () => Node[]): void {
    // Must be read before the panel is closed. A second press on the same button then only closes
    // it, while another button swaps the panels.
    const wasOpen = this.panel?.dataset.name === name;
    this.closePanel();
    if (wasOpen) return;
    const t = this.options.translate;
    const close = () => {
      // Comes before the focus, because the opener cannot take it while the tools are inert.
      this.closePanel();
      opener.focus();
    };
    const attributes = { class: 'engine_card engine_panel', role: 'dialog', 'data-name': name };
    // The content is made only after the old panel is closed: `mazeChoices` sets `showMaze`, and
    // closing would clear it again.
    this.panel = element('div', { ...attributes, 'aria-label': t(`engine.${name}`) }, ...content());
    // The button goes into the last element of the content, so each content function has to end
    // with its column.
    this.panel.lastElementChild?.append(button(t('engine.done'), close, 'engine_button is_main'));
    this.panel.addEventListener('keydown', ({ key }) => key === 'Escape' && close());
    this.root.append(this.panel);
    // The maze takes all the room there is.
    this.tools.inert = name === 'maze';
    // Only works once the panel has been added to the page.
    this.panel.querySelector<HTMLElement>('select, button')?.focus();
  }

  private setupChoices(): Node[] {
    const { translate: t, scene, control } = this.options;
    // Filled as the selects are made, so a change in one can read the values of all.
    const boxes = new Map<keyof StartingConfig, HTMLSelectElement>();
    const choice = (field: keyof StartingConfig, kind: string, options: [string, string | number][]) => {
      const box = element(
        'select',
        {},
        ...options.map(([name, value]) =>
          element('option', { value: String(value) }, t(`engine.${kind}.${name}`)),
        ),
      );
      // Set after the options exist, as a select cannot take a value it has no option for.
      box.value = String(this.setup?.config[field]);
      boxes.set(field, box);
      box.addEventListener('change', () => {
        const facing = boxes.get('robot_starting_orientation');
        // A new place comes with its own way to face.
        if (kind === 'place' && facing) facing.value = String(scene.places[box.value]?.heading);
        const chosen = Object.fromEntries([...boxes].map(([name, { value }]) => [name, value]));
        // Starts from the present configuration so that fields without a select survive. Select
        // values are strings, so the orientation is put in last, as a number: "90" becomes 90.
        const config = {
          ...this.setup?.config,
          ...chosen,
          robot_starting_orientation: Number(facing?.value),
        };
        control({ control: 'setUp', config });
      });
      return element('label', {}, t(`engine.${kind}`), box);
    };
    // The name serves as both text key and value, whereas the facings pair a name with degrees.
    const named = (choices: object) => Object.keys(choices).map((name): [string, string] => [name, name]);
    return [
      element(
        'div',
        { class: 'engine_column' },
        scene.activities && choice('activity_id', 'activity', named(scene.activities)),
        choice('robot_starting_location', 'place', named(scene.places)),
        choice('robot_starting_orientation', 'facing', Object.entries(facings)),
      ),
    ];
  }

  private mazeChoices(): Node[] {
    const { translate: t, control, onMessage } = this.options;
    // Each edit goes to the world, and the maze comes back through `setUp`.
    const { area, zoom, show } = mazeEditor(t, (maze) => control({ control: 'editMaze', maze }));
    this.showMaze = show;
    show(this.setup?.maze ?? '');
    return [
      area,
      element(
        'div',
        { class: 'engine_column' },
        element('p', {}, t('engine.maze.hint')),
        element(
          'div',
          { class: 'engine_row' },
          zoom,
          iconButton('save', t('engine.maze.save'), () =>
            onMessage({ kind: 'mazeDownload', maze: this.setup?.maze ?? '' }),
          ),
          iconButton('load', t('engine.maze.load'), () => onMessage({ kind: 'mazeUploadRequest' })),
        ),
      ),
    ];
  }

  private pictureChoices(): Node[] {
    const { translate: t, onMessage, picture, clearPicture } = this.options;
    // The picture is taken at the click, not when the panel opens.
    const download = (category: 'canvas' | 'screenshot') =>
      button(t(`engine.picture.${category}`), () =>
        onMessage({ kind: 'imageDownload', category, image: picture(category) }),
      );
    // Offered only if the setup shows a picture at the moment the panel is opened.
    const forFloor = () => [
      button(t('engine.picture.load'), () => onMessage({ kind: 'imageRequest' })),
      button(t('engine.picture.clear'), clearPicture),
      download('canvas'),
    ];
    return [
      element(
        'div',
        { class: 'engine_column' },
        ...(this.setup?.showsPicture ? forFloor() : []),
        download('screenshot'),
      ),
    ];
  }
}
