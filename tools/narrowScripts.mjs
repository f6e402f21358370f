/** A file with more of them than one in so many characters would grow more than it gains. */
const rarely = 50;

/**
 * A browser keeps and reads a script at half its size if all its characters are narrow ones. A few arrows and quotation marks among
 * a million letters would double it, so they are written as escapes. Texts in other writing systems stay as they are.
 */
export const narrowScripts = {
  name: 'narrow-scripts',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const file of Object.values(bundle)) {
        const wide = file.type === 'chunk' ? file.code.match(/[^\0-\xff]/g) : null;
        if (!wide || wide.length * rarely > file.code.length) continue;
        file.code = file.code.replace(
          /[^\0-\x7f]/g,
          (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
        );
      }
    },
  },
};
