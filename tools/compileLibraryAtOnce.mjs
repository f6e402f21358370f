const library = /blockly_compressed\.js$/;

/** Changes the block library's text, which an update may have written in another way. */
const changed = (code, before, after) => {
  const whole = code.replace(before, after);
  if (whole === code) throw new Error(`The block library no longer holds ${before}: adapt this plugin.`);
  return { code: whole, map: null };
};

/**
 * The block library is one large function that runs as soon as it is there. The parentheses around it tell the browser so:
 * it compiles the function while it loads the file, and not once more afterwards.
 */
export const compileLibraryAtOnce = {
  name: 'compile-library-at-once',
  apply: 'build',
  transform: {
    filter: { id: library },
    handler: (code) => changed(code, /\}\(this, (function\(\) \{[\s\S]*\})\)\);/, '}(this, ($1)));'),
  },
};

/** The library opens a way to the loudspeaker with each workspace. The program has one, from the first sound on. */
export const openSoundLate = {
  name: 'open-sound-late',
  apply: 'build',
  transform: {
    filter: { id: library },
    handler: (code) => changed(code, 'window.AudioContext&&(this.context=new AudioContext)', ''),
  },
};

/**
 * Whether a list or a box for typing is open, the library's styles ask of all that lies in the page. With each press, focus and opened
 * list, browsers would style every field of the program again. The workspace has a class for the same.
 */
export const styleFieldsOnce = {
  name: 'style-fields-once',
  apply: 'build',
  transform: {
    filter: { id: library },
    handler: (code) =>
      changed(
        code,
        /:not\(\s*:has\(\s*\.blocklyDropDownDiv:focus-within,\s*\.blocklyWidgetDiv:focus-within\s*\)\s*\)/g,
        ' .blocklyWorkspace:not(.blocklyShowingDropDownDiv, .blocklyShowingWidgetDiv)',
      ),
  },
};
