/** One visit to the vision utility: the settings while they are edited, and keeping video and camera in step with them. */
import { log } from '../log';
import { AIConnectionState, type AIVisionSerialInterface } from './AIVisionSerialInterface';
import {
  colorIdsOf,
  convertUICodeToDescription,
  convertUICodeToDetection,
  firstAvailableId,
  usedColorsOf,
  validateInput,
} from './editing';
import { Observable } from './Observable';
import {
  type AIVisionColor,
  type AIVisionSensorSettings,
  copyAIVisionSettings,
  isColorValid,
} from './sensorSettings';
import {
  type CheckedName,
  type DetectionCode,
  type EditedCode,
  type EditedColor,
  EMPTY_SLOT,
  MAX_CODES,
  MAX_COLORS,
  NameValidationResults,
  type TaughtValues,
  FirmwareUpdateResult as Update,
  untaught,
} from './types';

/**
 * The session calls these between `start` and the operation that `start` answers. Colours and
 * codes are handed over as complete lists after each edit, so an entry missing from the new list
 * is one that is gone.
 */
export interface VideoControl {
  setColors(colors: AIVisionColor[]): void;
  setCodes(codes: DetectionCode[]): void;
  setPauseCameraFrameUpdates(paused: boolean): void;
  updateModelMetadata(model: AIVisionSensorSettings['AIModelMetadata']): void;
  /** Of the marked area; null when that has no colour to learn. */
  grabColorInformation(): TaughtValues | null;
}

/**
 * Holds the half-typed entries too: names that are not valid, colours without values and codes
 * without colours. `grabCurrentConfig` makes from it what may be saved or sent.
 */
export interface SessionState extends AIVisionSensorSettings {
  colors: EditedColor[];
  codes: EditedCode[];
  videoPaused: boolean;
  hasSerialConnection: boolean;
  /** The metadata are the connected camera's, not those that the project remembered. */
  isModelRead: boolean;
  /**
   * The fraction that the port reported last. The number of the step is dropped, so it can fall
   * back when an update goes on to its next step.
   */
  updateProgress: number;
  updateResult: Update;
}

const { VALID } = NameValidationResults;
const checked = (name: string): CheckedName => ({ name, nameValid: VALID, lastValidName: name });
/**
 * A name that is not valid gives way to the last valid one: with "RED" standing and a clashing
 * "BLUE" typed over it, the result is named "RED". The entry itself is not changed, so typing can
 * go on.
 */
const withStandingName = <Entry extends CheckedName>(entry: Entry): Entry => ({
  ...entry,
  ...checked(entry.nameValid === VALID ? entry.name : entry.lastValidName),
});

function opened(record: unknown): SessionState {
  const { colors, codes, ...others } = copyAIVisionSettings(record);
  // The defaults of `untaught` come first so that saved values win over them. Ids become numbers
  // because later lookups compare them with `===`.
  return {
    ...others,
    colors: colors.map((color) => ({ ...untaught, ...color, id: Number(color.id), ...checked(color.name) })),
    codes: codes.map((code) => ({ ...code, id: Number(code.id), ...checked(code.name), isValid: true })),
    videoPaused: false,
    hasSerialConnection: false,
    isModelRead: false,
    updateProgress: 0,
    updateResult: Update.none,
  };
}

export class AIVisionSession extends Observable<SessionState> {
  /**
   * What the project holds, for `hasChanges` to compare with and `cancel` to send back.
   */
  private readonly opening: AIVisionSensorSettings;
  private videoController?: VideoControl;
  /** What the camera is still to get, and the sending that is under way. */
  private unsent?: AIVisionSensorSettings;
  private sending?: Promise<void>;
  /** Ends when the camera that was connected last has told its model. */
  private meeting = Promise.resolve();

  /** `modelAddress` answers the empty text where no models can be had. */
  constructor(
    private readonly visionPort: AIVisionSerialInterface,
    record: unknown,
    private readonly modelAddress: (id: number) => string,
  ) {
    super(opened(record));
    // Changes nothing but runs the name check over the loaded lists. It has to come before the
    // snapshot, which takes names by their validity; otherwise an untouched session could differ
    // from its own opening.
    this.store({});
    this.opening = this.grabCurrentConfig();
  }

  /** Answers the operation that ends it. */
  start(video: VideoControl): () => void {
    // Must be set first, because `updateVideoColorsAndCodes` gives up without it.
    this.videoController = video;
    video.updateModelMetadata(this.state.AIModelMetadata);
    this.updateVideoColorsAndCodes();
    this.visionPort.on('connectionStateChange', this.onConnectionStateChange);
    // A camera that was connected before the listener was added is treated as if it had just
    // reported itself.
    if (this.visionPort.isConnected) this.onConnectionStateChange(AIConnectionState.Connected);
    return () => {
      this.visionPort.off('connectionStateChange', this.onConnectionStateChange);
      this.videoController = undefined;
    };
  }

  private onConnectionStateChange = (state: AIConnectionState): void => {
    const hasSerialConnection = state === AIConnectionState.Connected;
    // A repeated report must not send all settings again. "Connecting" counts as not connected
    // here, so going from "Disconnected" to "Connecting" changes nothing either.
    if (hasSerialConnection === this.state.hasSerialConnection) return;
    this.set({ hasSerialConnection, isModelRead: false });
    if (hasSerialConnection) this.meeting = this.meetCamera();
  };

  /** A camera that has been connected, or has restarted, knows nothing. */
  meetCamera = async (): Promise<void> => {
    // The settings go first, and the wait lasts until no newer ones are left to send. Then the
    // model is asked for.
    await this.updateSensorConfig();
    await this.fetchAndUpdateAIModelMetadata();
  };

  /**
   * The state as it can be saved: colours that are not valid and codes that convert to nothing are
   * left out, and each name is one that was valid.
   */
  grabCurrentConfig(): AIVisionSensorSettings {
    const { colors, codes, tags, AIObjects, AIObjectModel, AIModelMetadata, aiModelDropDownValue } =
      this.state;
    return {
      colors: colors.filter(isColorValid).map(withStandingName),
      codes: codes.flatMap((code) => convertUICodeToDescription(withStandingName(code)) ?? []),
      ...{ tags, AIObjects, AIObjectModel, AIModelMetadata, aiModelDropDownValue },
    };
  }

  /** Something was taught or switched that leaving would lose. */
  get hasChanges(): boolean {
    // `AIObjectModel` and `AIModelMetadata` are left out: reading the camera's model replaces the
    // metadata, and that alone must not count as a change.
    const told = ({ colors, codes, tags, AIObjects, aiModelDropDownValue }: AIVisionSensorSettings) =>
      JSON.stringify([colors, codes, tags, AIObjects, aiModelDropDownValue]);
    return told(this.grabCurrentConfig()) !== told(this.opening);
  }

  /** The camera has followed every edit; it goes back to what the project still holds. */
  cancel(): void {
    if (this.hasChanges) void this.updateSensorConfig(this.opening);
  }

  /** Every name is checked against the complete new lists. */
  private store(changes: Partial<SessionState>): void {
    // Suppose "RED" stands and another entry, last valid as "BLUE", is now typed "RED". The
    // standing entry skips that rival, whose name is not its last valid one, and stays valid. The
    // typed entry has every other entry as a rival and meets the clash. `lastValidName` is left as
    // it is here; whoever edits a name has to supply it.
    const { colors, codes } = { ...this.state, ...changes };
    const all = [...colors, ...codes];
    const check = <Entry extends EditedColor | EditedCode>(entry: Entry): Entry => {
      // A name that was there first is not spoiled by somebody typing it elsewhere.
      const rivals = all.filter(
        (other) =>
          other !== entry && (entry.name !== entry.lastValidName || other.name === other.lastValidName),
      );
      return { ...entry, nameValid: validateInput(entry.name, rivals) };
    };
    this.set({ ...changes, colors: colors.map(check), codes: codes.map(check) });
  }

  private edit(changes: Partial<SessionState>): void {
    // The new state must be stored first, since both calls after it read their lists from there.
    this.store(changes);
    this.updateVideoColorsAndCodes();
    void this.updateSensorConfig();
  }

  /**
   * `wanted` has to be in capitals, because only the existing names are converted for the
   * comparison. With "color2" and "COLOR2_" taken, "COLOR2" becomes "COLOR2__".
   */
  private freeName(wanted: string): CheckedName {
    const isTaken = [...this.state.colors, ...this.state.codes].some(
      ({ name }) => name.toUpperCase() === wanted,
    );
    return isTaken ? this.freeName(`${wanted}_`) : checked(wanted);
  }

  onAddColor = (): void => {
    const { colors } = this.state;
    const id = firstAvailableId(colors, MAX_COLORS);
    const added = { id, addedAt: Date.now(), ...this.freeName(`COLOR${id}`) };
    // Without a free id nothing is added. `store` is enough instead of `edit`: a colour without
    // values is nothing yet for the video or the camera to find.
    if (id) this.store({ colors: [...colors, { ...added, ...untaught }] });
  };

  onAddCode = (): void => {
    const { codes } = this.state;
    const id = firstAvailableId(codes, MAX_CODES);
    const added = { id, addedAt: Date.now(), ...this.freeName(`CODE${id}`) };
    const slots = { color1: EMPTY_SLOT, color2: EMPTY_SLOT, isValid: false };
    if (id) this.store({ codes: [...codes, { ...added, ...slots }] });
  };

  isUsedByCode = (colorId: number): boolean => usedColorsOf(this.state.codes).includes(colorId);

  onDeleteColor(id: number): void {
    // A colour that a code uses stays, so that no code is left pointing at a missing one.
    if (!this.isUsedByCode(id)) this.edit({ colors: this.state.colors.filter((color) => color.id !== id) });
  }
  onDeleteCode(id: number): void {
    this.edit({ codes: this.state.codes.filter((code) => code.id !== id) });
  }

  updateColorConfig(id: number, changes: Partial<EditedColor>): void {
    const { colors, videoPaused } = this.state;
    const color = colors.find((each) => each.id === id);
    if (!color) return void log.warn('could not find color ID', id, 'in the color list');
    const edited = { ...color, ...changes };
    // An entry that never had a valid name gets its default back when the field is emptied; with
    // an earlier valid name, the empty text stays and is judged by `store`.
    if (edited.name === '' && edited.lastValidName === '') Object.assign(edited, checked(`COLOR${id}`));
    if (videoPaused) this.setVideoPaused(false);
    this.edit({ colors: colors.map((each) => (each === color ? edited : each)) });
  }

  updateCode(id: number, changes: Partial<EditedCode>): void {
    const edited = (code: EditedCode) => ({
      ...code,
      isValid: colorIdsOf(code, this.state.colors).length >= 2,
    });
    this.edit({
      codes: this.state.codes.map((code) => (code.id === id ? edited({ ...code, ...changes }) : code)),
    });
  }

  /** Answers whether the marked area had a colour. */
  onSetSignature(id: number): boolean {
    const values = this.videoController?.grabColorInformation();
    if (values) this.updateColorConfig(id, values);
    return Boolean(values);
  }
  onClearSignature(id: number): void {
    // Clearing the values would spoil a code as much as deleting the colour, hence the same
    // condition.
    if (!this.isUsedByCode(id)) this.updateColorConfig(id, untaught);
  }

  setSwitch(name: 'tags' | 'AIObjects', isOn: boolean): void {
    this.edit({ [name]: isOn });
  }

  setVideoPaused(videoPaused: boolean): void {
    this.videoController?.setPauseCameraFrameUpdates(videoPaused);
    this.set({ videoPaused });
  }

  private updateVideoColorsAndCodes(): void {
    const { colors, codes } = this.state;
    if (!this.videoController) return void log.error('video controller is not ready yet');
    this.videoController.setColors(colors);
    // Codes that cannot be converted yet are left out of the video, though they stay in the list.
    this.videoController.setCodes(codes.flatMap((code) => convertUICodeToDetection(code, colors) ?? []));
  }

  /** A dragged slider edits faster than the link carries: of the edits made while it is busy, only the last is sent. */
  private updateSensorConfig(settings = this.grabCurrentConfig()): Promise<void> {
    // Nothing is kept for later, because `meetCamera` sends the state of that moment once a camera
    // is there.
    if (!this.visionPort.isConnected) return Promise.resolve();
    // Must be set before `sendAll` starts, which runs at once up to its first wait. With nothing
    // to send it would finish before `sending` is assigned, and that finished promise would then
    // block all later sending.
    this.unsent = settings;
    this.sending ??= this.sendAll();
    return this.sending;
  }

  private async sendAll(): Promise<void> {
    const port = this.visionPort;
    port.disableGrabObjects = true;
    for (let next = this.unsent; next; next = this.unsent) {
      // Emptied before the wait, so that settings arriving meanwhile are noticed. If edits 2 to 10
      // come while edit 1 is sent, each overwrites the last and the next round sends edit 10.
      this.unsent = undefined;
      // A failure is caught for each round, so newer settings still get their turn and the two
      // resets below are reached.
      await this.send(next).catch((error) => log.warn('the camera did not get its settings:', error));
    }
    port.disableGrabObjects = false;
    // There is no wait between the last look at `unsent` and this line, so no edit can slip in
    // between and be left unsent.
    this.sending = undefined;
  }

  private async send({ colors, codes, tags, AIObjects }: AIVisionSensorSettings): Promise<void> {
    const port = this.visionPort;
    // The camera's lists are rebuilt from nothing, which also removes deleted entries. Codes are
    // made of colours, so they are cleared before them and set after them.
    await port.clearCodes();
    await port.clearColors();
    for (const color of colors) await port.setColor(color);
    for (const code of codes) await port.setCode(code);
    await port.setTagDetection(tags);
    await port.setAIObjectDetection(AIObjects);
  }

  private async fetchAndUpdateAIModelMetadata(): Promise<void> {
    const model = await this.visionPort.getModel().catch((error) => log.warn('no model was read:', error));
    // A failed reading ends here too, with `isModelRead` as it was.
    if (!model?.name) return;
    // Where nobody has chosen one yet, it is the camera's own. That is no change of the user's.
    this.opening.aiModelDropDownValue ??= model.id;
    this.set({
      AIModelMetadata: model,
      isModelRead: true,
      aiModelDropDownValue: this.state.aiModelDropDownValue ?? model.id,
    });
    this.videoController?.updateModelMetadata(model);
  }

  /** The connected camera holds another model than the chosen one, or none that it can name. */
  get lacksChosenModel(): boolean {
    const { hasSerialConnection, isModelRead, AIModelMetadata, aiModelDropDownValue: chosen } = this.state;
    // Remembered metadata do not count: even with the chosen id they say nothing about this camera
    // until `isModelRead` is set.
    return hasSerialConnection && chosen !== null && !(isModelRead && AIModelMetadata?.id === chosen);
  }

  async handleDropdownChange(choice: string): Promise<void> {
    const id = Number.parseInt(choice, 10);
    this.set({ aiModelDropDownValue: id, updateResult: Update.none });
    await this.meeting;
    // The choice may have changed during the wait: if 3 and then 5 were chosen, the call for 3
    // finds 5 in the state and stops. The camera may also turn out to hold the chosen model
    // already.
    if (this.state.aiModelDropDownValue === id && this.lacksChosenModel) await this.updateModel(id);
  }

  async updateModel(id: number): Promise<void> {
    if (this.visionPort.isUpdatingFirmware) return;
    this.set({ updateResult: Update.inProgress, updateProgress: 0 });
    const address = this.modelAddress(id);
    // An empty address counts as a failure without asking the port, and so does a rejected update.
    const isWritten =
      address !== '' &&
      (await this.visionPort
        .updateAIModel(address, (_step, updateProgress) => this.set({ updateProgress }))
        .catch(() => false));
    // What was read before the update no longer proves anything; `meetCamera` sets this again only
    // when the camera names a model.
    this.set({ isModelRead: false });
    // Edits during the update have not been sent yet.
    await this.meetCamera();
    // A reported success is not enough: the camera itself must name the wanted model afterwards.
    const isThere = this.state.isModelRead && this.state.AIModelMetadata?.id === id;
    this.set({ updateResult: isWritten && isThere ? Update.success : Update.failure });
  }
}
