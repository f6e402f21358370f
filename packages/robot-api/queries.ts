import type { ApiClass, ApiEnum, ApiLanguage, ApiMember, RobotApi, Spelling, TypeName } from './types';

const isSpelt = ({ name, kind }: { name: Spelling; kind?: TypeName }, type: TypeName) =>
  name.cpp === type || name.python === type || kind === type;

export const findClass = (api: RobotApi, type: TypeName): ApiClass | undefined =>
  api.classes.find((each) => isSpelt(each, type));

export const findEnum = (api: RobotApi, type: TypeName): ApiEnum | undefined =>
  api.enums.find((each) => isSpelt(each, type));

/** The type of a list's items; undefined for other types. */
export const itemTypeOf = (type: TypeName): TypeName | undefined =>
  type.endsWith('[]') ? type.slice(0, -2) : undefined;

/** What an object of the class has in the language, with what it inherits. */
export function membersOf(api: RobotApi, owner: ApiClass, language: ApiLanguage): ApiMember[] {
  const base = owner.base ? findClass(api, owner.base) : undefined;
  const own = owner.members.filter(({ name }) => name[language]);
  return base ? [...own, ...membersOf(api, base, language)] : own;
}

/** Every name that the library brings into a program. */
export function topLevelNames(api: RobotApi, language: ApiLanguage): string[] {
  const spellings = [
    ...[...api.classes, ...api.enums, ...api.members].map(({ name }) => name),
    ...api.enums.flatMap(({ values }) => values.map(({ bare }) => bare)),
  ];
  return [...new Set(spellings.flatMap((name) => name?.[language]?.split(/::|\./)[0] ?? []))];
}
