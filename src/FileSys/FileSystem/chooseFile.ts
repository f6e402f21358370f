import { OSisAndroid, OSisiOS } from '../../platformInfo';
import { ErrorFSUserCanceledOperation } from './errors';

let endEarlier: () => void = () => {};

/**
 * Lets the user choose a file with the browser's own dialog; must be called inside a click. It ends when a file is
 * chosen or the dialog dismissed. Browsers that do not tell of the latter end it when the next dialog opens.
 */
export function chooseFile(extensions: string[]): Promise<File> {
  endEarlier();
  return new Promise((resolve, reject) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.hidden = true;
    // Phones know no types for our extensions and would let nobody choose anything.
    if (!OSisiOS && !OSisAndroid) input.accept = extensions.map((extension) => `.${extension}`).join(',');
    const end = (file?: File) => {
      input.remove();
      if (file) resolve(file);
      else reject(new ErrorFSUserCanceledOperation());
    };
    endEarlier = () => end();
    input.addEventListener('change', () => end(input.files?.[0]));
    input.addEventListener('cancel', () => end());
    document.body.append(input);
    input.click();
  });
}
