import { DispatcherEvent } from '@pelmora/basics';

export type TargetPlatform = 'Kelda' | 'Mibo' | 'Torra' | 'Pello' | 'Dibbit' | 'Sarvik' | 'Flenn';
export type TargetLanguage = 'cpp' | 'python';
export type TargetGeneration = 'First' | 'Second';

export interface BuiltInCamera {
  learnsColors: boolean;
  /** What it knows by itself, in the order of the ids. Each names a picture and a text. */
  things?: readonly string[];
}

interface SettingValues {
  /** The product line whose device types are loaded. */
  TARGET_PLATFORM: TargetPlatform;
  TARGET_MODE: 'Blocks' | 'Text';
  /** The language of declarations and default names; block projects use "cpp". */
  TARGET_LANGUAGE: TargetLanguage;
  /** The controller generation of the Mibo line. */
  TARGET_GENERATION: TargetGeneration;
  /** Users may name the two directions of a motor. */
  MOTOR_DIRECTION_NAMES_ENABLED: boolean;
  PNEUMATIC_CYLINDER_NAMES_ENABLED: boolean;
  CHECK_RESERVED_WORDS_ENABLED: boolean;
  CHECK_DUPLICATE_NAMES_ENABLED: boolean;
  /** The program holds blocks that C++ lacks, so the switch to C++ is not offered. */
  CHECK_UNSUPPORTED_BLOCKS_ENABLED: boolean;
}

const defaults: SettingValues = {
  TARGET_PLATFORM: 'Kelda',
  TARGET_MODE: 'Blocks',
  TARGET_LANGUAGE: 'cpp',
  TARGET_GENERATION: 'First',
  MOTOR_DIRECTION_NAMES_ENABLED: true,
  PNEUMATIC_CYLINDER_NAMES_ENABLED: true,
  CHECK_RESERVED_WORDS_ENABLED: true,
  CHECK_DUPLICATE_NAMES_ENABLED: true,
  CHECK_UNSUPPORTED_BLOCKS_ENABLED: false,
};

type SettingEvents = {
  readonly [Name in keyof SettingValues as `${Name}_EVENTS`]: DispatcherEvent<SettingValues[Name]>;
};

/** Each setting is a property; writing a new value stores it and then fires the event named after the setting. */
const SettingProperties = class {
  constructor() {
    for (const [name, start] of Object.entries(defaults)) {
      const changed = new DispatcherEvent<unknown>();
      let value: unknown = start;
      Object.defineProperty(this, `${name}_EVENTS`, { value: changed });
      Object.defineProperty(this, name, {
        enumerable: true,
        get: () => value,
        set(next: unknown) {
          if (next === value) return;
          value = next;
          changed.fire(next);
        },
      });
    }
  }
} as new () => SettingValues & SettingEvents;

/** Keeps the blocks in step with the configuration; each line with a configurable robot has its own. */
export interface ConfigData {
  updateDeviceNames(oldName: string, newName: string, deviceClass: string): void;
  disableBlocksWithDeletedDevices?(name: string, deviceClass: string): void;
}

export interface Translations {
  t(key: string, params?: Record<string, unknown>): string;
  on(event: 'languageChanged', callback: () => void): unknown;
  off(event: 'languageChanged', callback: () => void): unknown;
}

/** Answers the new settings record, or null when the user cancels. */
export type AIVisionUpdate = (settings: unknown) => void;

/**
 * All that the package needs from its host. The host sets the product line and the services before it initialises the
 * manager; a service that is not set is simply not there.
 */
export class RCSettingsClass extends SettingProperties {
  makeProjectDirtyFunc: (() => void) | null = null;
  MiboCompatibilityManager: {
    onSwitchVariant(from: TargetGeneration, to: TargetGeneration, source: 'user'): unknown;
  } | null = null;
  ReservedWords: (() => readonly string[]) | null = null;
  configData: ConfigData | null = null;
  doesVariableExist: ((name: string) => boolean) | null = null;
  userPrompts: { alert(text: string): void } | null = null;
  i18n: Translations | null = null;
  AIVisionUtility: ((currentConfig: unknown, updateCallback: AIVisionUpdate) => void) | null = null;
  visionWebUtilityUrl = '';
  /** The AI camera of a robot that has one in itself; elsewhere cameras are plugged in. */
  builtInCamera: BuiltInCamera | null = null;
  /** Addresses that tell whether the internet is there, tried in this order. */
  onlineCheckUrls: { reference: string; backup: string } = { reference: '', backup: '' };

  get targetIsKelda() {
    return this.TARGET_PLATFORM === 'Kelda';
  }
  get targetIsMibo() {
    return this.TARGET_PLATFORM === 'Mibo';
  }
  get targetIsTorra() {
    return this.TARGET_PLATFORM === 'Torra';
  }
  get targetIsPello() {
    return this.TARGET_PLATFORM === 'Pello';
  }
  get targetIsFlenn() {
    return this.TARGET_PLATFORM === 'Flenn';
  }
  /** The lines with 3-wire ports. */
  get targetIsKeldaOrTorra() {
    return this.targetIsKelda || this.targetIsTorra;
  }
  get targetIsMiboOrKeldaOrTorra() {
    return this.targetIsMibo || this.targetIsKeldaOrTorra;
  }
  get targetIsSarvikorFlenn() {
    return this.TARGET_PLATFORM === 'Sarvik' || this.targetIsFlenn;
  }
}

export const RCSettings = new RCSettingsClass();

/** Whether the AI camera can be taught colours. */
export const learnsColors = (): boolean => RCSettings.builtInCamera?.learnsColors ?? true;

/** A text of the catalogue in the user's language; the key itself while the host has set no translations. */
export const translate = (key: string, params?: Record<string, unknown>): string =>
  RCSettings.i18n?.t(key, params) ?? key;
