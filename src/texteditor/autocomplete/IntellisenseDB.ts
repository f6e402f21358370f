/** The robot's library as one language sees it. */
import {
  type ApiClass,
  type ApiEnum,
  type ApiMember,
  CALL,
  findClass,
  findEnum,
  membersOf,
  type RobotApi,
  type TypeName,
} from '@pelmora/robot-api';
import type { TextLanguage } from '../../lines/types';
import { getLogger, LoggerLevels } from '../../logger';
import { createStore } from '../../store';
import { currentApi, loadRobotText } from '../robotText';
import { standardModules } from './standardModules';

const log = getLogger('OrvaneCompletionDataProviderPython');
log.setHistoryLogger('OrvaneCompletionDataProviderPython').setLevel(LoggerLevels.DEBUG);

export interface EnumValue {
  /** As it is written after its enumeration's name. */
  name: string;
  /** The shortest way to write it. */
  text: string;
  sortText: string;
}

/** The values that a project has given to enumerations and kinds of the library. They lie over it, so no load can undo them. */
export const customEnumStore = createStore({ values: new Map<string, string[]>() });

export const customEnumWords = (language: TextLanguage): string[] =>
  language === 'python' ? [...customEnumStore.get().values.values()].flat() : [];

export class IntellisenseDB {
  /** What stands between a class or an enumeration and its member. */
  readonly scope: string;

  constructor(
    readonly language: TextLanguage,
    private readonly source: () => RobotApi = currentApi,
  ) {
    this.scope = language === 'cpp' ? '::' : '.';
  }

  get api(): RobotApi {
    return this.source();
  }

  refreshDatabase = loadRobotText;

  nameOf = ({ name }: ApiClass | ApiEnum | ApiMember): string => name[this.language] ?? '';

  IsNameSpace = (word: string): boolean => this.language === 'cpp' && word === 'orvane';

  /** What a program may import. */
  getModules = (): string[] =>
    this.language === 'python' ? [...this.api.modules, ...standardModules().map(this.nameOf)] : [];

  /** By the name that a program writes. */
  getClass = (name: string): ApiClass | undefined =>
    this.api.classes.find((each) => this.nameOf(each) === name);
  getEnum = (name: string): ApiEnum | undefined => this.api.enums.find((each) => this.nameOf(each) === name);

  /** By the name that a row of the library has for a type. */
  classOfType = (type: TypeName): ApiClass | undefined => findClass(this.api, type);
  enumOfType = (type: TypeName): ApiEnum | undefined => findEnum(this.api, type);

  /** The class itself, then those whose members it has too. */
  lineage(owner: ApiClass | undefined): ApiClass[] {
    return owner ? [owner, ...this.lineage(owner.base ? this.classOfType(owner.base) : undefined)] : [];
  }

  /** What an object of the class has; with a name, the overloads of that member. */
  getMembers(owner: ApiClass, memberName?: string): ApiMember[] {
    return membersOf(this.api, owner, this.language).filter(
      (member) =>
        !member.isStatic && (memberName ? this.nameOf(member) === memberName : this.nameOf(member) !== CALL),
    );
  }

  getStaticMembers = (owner: ApiClass): ApiMember[] =>
    owner.members.filter((member) => member.isStatic && this.nameOf(member));

  /** The functions and constants that stand alone. */
  getNamespaceMembersByKind = (kind: ApiMember['kind']): ApiMember[] =>
    this.api.members.filter((member) => member.kind === kind && this.nameOf(member));

  getNamespaceMember = (name: string): ApiMember[] =>
    this.api.members.filter((member) => this.nameOf(member) === name);

  getEnumValues(row: ApiEnum): EnumValue[] {
    const custom =
      row.kind || this.language === 'python'
        ? customEnumStore.get().values.get(row.kind ?? this.nameOf(row))
        : undefined;
    const values =
      custom?.map((name) => ({ name, text: name })) ??
      row.values.flatMap(({ name: { [this.language]: name }, bare: { [this.language]: text } = {} }) => {
        if (name) return { name, text: text ?? this.nameOf(row) + this.scope + name };
        return text ? { name: text, text } : [];
      });
    return values.map((value, index) => ({ ...value, sortText: `Z_${String(index + 1).padStart(3, '0')}` }));
  }

  updateEnumMembers(enumName: string, newMembers: unknown): void {
    if (!this.enumOfType(enumName)) {
      log.error(`Enum not found in db to update members : ${enumName}`);
      return;
    }
    const given: unknown[] = Array.isArray(newMembers) ? newMembers : [];
    const names = [
      ...new Set(given.map((name) => (typeof name === 'string' ? name.trim() : '')).filter(Boolean)),
    ];
    customEnumStore.set(({ values }) => ({ values: new Map(values).set(enumName, names) }));
    log.debug(enumName, names.length);
  }
}

/** Gives an enumeration of the Python library the project's own names, such as those of its pictures. Loads no editor. */
export async function RegisterCustomEnums(enumName: string, enumMembers: readonly string[]): Promise<void> {
  const database = new IntellisenseDB('python');
  await database.refreshDatabase();
  database.updateEnumMembers(enumName, enumMembers);
}
