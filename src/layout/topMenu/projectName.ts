import { isFileName } from '../../FileSys/FileSystem/FileReference';
import type { TextKey } from '../../textKeys';
import { TextErrorType } from '../../widget/EditableText';

export function checkName(name: string): TextErrorType {
  const text = name.trim();
  if (text === '') return TextErrorType.isEmpty;
  return isFileName(text) ? TextErrorType.none : TextErrorType.invalidCharacter;
}

const complaints: Partial<Record<TextErrorType, TextKey>> = {
  [TextErrorType.isEmpty]: 'Name Required',
  [TextErrorType.invalidCharacter]: 'project.badName',
};

/** What is wrong with a new project name, as a text key; nothing when it will do. */
export const nameComplaint = (name: string): TextKey | undefined => complaints[checkName(name)];
