/** What the bench needs to build the completion context of a Kelda program. */
import { keldaApi } from '@pelmora/robot-api/kelda';
import { IntellisenseDB } from '../../src/texteditor/autocomplete/IntellisenseDB';

export { buildCodeContext } from '../../src/texteditor/autocomplete/codeContext';
export const database = new IntellisenseDB('python', () => keldaApi);
