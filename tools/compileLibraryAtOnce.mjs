/**
 * The block library is one large function that runs as soon as it is there. The parentheses around it tell the browser so:
 * it compiles the function while it loads the file, and not once more afterwards.
 */
export const compileLibraryAtOnce = {
  name: 'compile-library-at-once',
  apply: 'build',
  transform: {
    filter: { id: /blockly_compressed\.js$/ },
    handler(code) {
      const whole = code.replace(/\}\(this, (function\(\) \{[\s\S]*\})\)\);/, '}(this, ($1)));');
      if (whole === code)
        throw new Error('The block library is wrapped in another way now: adapt this plugin.');
      return { code: whole, map: null };
    },
  },
};
