/** The keys of the English catalogue, as types. A new file of texts gets its line here. */
type WindowKey =
  | keyof typeof import('../webapp/locales/en/codegen.json')
  | keyof typeof import('../webapp/locales/en/console.json')
  | keyof typeof import('../webapp/locales/en/dialogs.json')
  | keyof typeof import('../webapp/locales/en/examples.json')
  | keyof typeof import('../webapp/locales/en/help.json')
  | keyof typeof import('../webapp/locales/en/hosts.json')
  | keyof typeof import('../webapp/locales/en/lines/arm.json')
  | keyof typeof import('../webapp/locales/en/lines/brainExamples.json')
  | keyof typeof import('../webapp/locales/en/lines/cameraRobots.json')
  | keyof typeof import('../webapp/locales/en/lines/devices.json')
  | keyof typeof import('../webapp/locales/en/lines/download.json')
  | keyof typeof import('../webapp/locales/en/lines/firmware.json')
  | keyof typeof import('../webapp/locales/en/lines/palettes.json')
  | keyof typeof import('../webapp/locales/en/lines/pello.json')
  | keyof typeof import('../webapp/locales/en/lines/playground.json')
  | keyof typeof import('../webapp/locales/en/lines/programs.json')
  | keyof typeof import('../webapp/locales/en/lines/help.json')
  | keyof typeof import('../webapp/locales/en/lines/python.json')
  | keyof typeof import('../webapp/locales/en/lines/text.json')
  | keyof typeof import('../webapp/locales/en/lines/tutorials.json')
  | keyof typeof import('../webapp/locales/en/lines/vision.json')
  | keyof typeof import('../webapp/locales/en/projects.json')
  | keyof typeof import('../webapp/locales/en/robot.json')
  | keyof typeof import('../webapp/locales/en/robotconfig.json')
  | keyof typeof import('../webapp/locales/en/run.json')
  | keyof typeof import('../webapp/locales/en/shell.json')
  | keyof typeof import('../webapp/locales/en/toolbox.json')
  | keyof typeof import('../webapp/locales/en/window.json');

type BlockKey =
  | keyof typeof import('../webapp/locales/en/blockeditor-core.json')
  | keyof typeof import('../webapp/locales/en/blockeditor-spoken.json')
  | keyof typeof import('../webapp/locales/en/blockeditor.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-cameraRobots.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-controllers.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-devices.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-flenn.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-pello.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-playground.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-sarvik.json')
  | keyof typeof import('../webapp/locales/en/lines/blockeditor-text.json');

export type TextKey = WindowKey | `blockeditor:${BlockKey}`;

/**
 * A key that is written out must be in the catalogue, and one that is put together must look like one there: of
 * `unit.${string}` some are. A `string` that came from anywhere is refused.
 */
export type KnownKey<Key extends string> = string extends Key
  ? TextKey
  : Record<never, never> extends Record<Key, unknown>
    ? [Extract<TextKey, Key>] extends [never]
      ? TextKey
      : Key
    : [Key] extends [TextKey]
      ? TextKey
      : MissingInCatalogue;

/** The compiler's message names this type. */
interface MissingInCatalogue {
  'add the text to webapp/locales/en': never;
}

/**
 * Puts a key together where a `TextKey` is wanted. The result is no narrower: from that the compiler would try all keys of the
 * catalogue, for minutes.
 */
export const textKey = <const Key extends string>(key: Key & KnownKey<Key>): TextKey =>
  key as string as TextKey;
