/** Where the texts of single lines are. A line that has none of its own never loads this list. */
export default import.meta.glob<{ default: Record<string, string> }>('../webapp/locales/*/lines/*.json');
