/** The list that draws only the lines in view. Nobody needs it before the console is opened. */
export { Virtuoso as default } from 'react-virtuoso';
