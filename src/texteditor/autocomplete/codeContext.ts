/** Which names a program has declared, and which objects of the robot's library they stand for. */
import {
  type ApiClass,
  type ApiEnum,
  type ApiFunction,
  type ApiMember,
  itemTypeOf,
  type TypeName,
} from '@pelmora/robot-api';
import { statementsIn } from '@pelmora/statements';
import { CALLED, type Chain, INDEXED } from './chains';
import { factsOf } from './declarations';
import type { IntellisenseDB } from './IntellisenseDB';
import { standardModules } from './standardModules';

export interface Instance {
  instanceName: string;
  owner: ApiClass;
  /** It is a list of such objects. */
  container: boolean;
  settings: string[];
}

export interface CodeContext {
  instances: Map<string, Instance>;
  /** All declared names, the instances among them. */
  variables: Set<string>;
  functions: Set<string>;
  /** The functions that an event or a thread can call. */
  handlers: Set<string>;
  imports: Set<string>;
  /** Names, each with a member that it is asked for. */
  asked: [name: string, member: string][];
}

export type Meaning =
  | { kind: 'object'; owner: ApiClass; container: boolean }
  | { kind: 'class'; owner: ApiClass }
  | { kind: 'enum'; row: ApiEnum }
  | { kind: 'function'; overloads: ApiFunction[] }
  | { kind: 'namespace' };

function valueOfType(type: TypeName, db: IntellisenseDB): Meaning | undefined {
  const item = itemTypeOf(type);
  const owner = db.classOfType(item ?? type);
  return owner && { kind: 'object', owner, container: item !== undefined };
}

function meaningOfMembers(members: ApiMember[], db: IntellisenseDB): Meaning | undefined {
  const [first] = members;
  if (first?.kind === 'field') return valueOfType(first.type, db);
  return first && { kind: 'function', overloads: members.filter((member) => member.kind === 'function') };
}

function meaningOfName(name: string, context: CodeContext, db: IntellisenseDB): Meaning | undefined {
  const instance = context.instances.get(name);
  if (instance) return { kind: 'object', ...instance };
  if (db.IsNameSpace(name)) return { kind: 'namespace' };
  const owner =
    db.getClass(name) ??
    (context.imports.has(name) ? standardModules().find((each) => db.nameOf(each) === name) : undefined);
  if (owner) return { kind: 'class', owner };
  const row = db.getEnum(name);
  return row ? { kind: 'enum', row } : meaningOfMembers(db.getNamespaceMember(name), db);
}

function follow(from: Meaning, step: string, context: CodeContext, db: IntellisenseDB): Meaning | undefined {
  switch (from.kind) {
    case 'namespace':
      return meaningOfName(step, context, db);
    case 'function':
      return step === CALLED ? valueOfType(from.overloads[0]?.returns ?? 'void', db) : undefined;
    case 'object':
      if (from.container) return step === INDEXED ? { ...from, container: false } : undefined;
      return meaningOfMembers(db.getMembers(from.owner, step), db);
    case 'class': {
      if (step === CALLED) return { kind: 'object', owner: from.owner, container: false };
      const members = db.getStaticMembers(from.owner).filter((member) => db.nameOf(member) === step);
      return (
        meaningOfMembers(members, db) ?? meaningOfName(db.nameOf(from.owner) + db.scope + step, context, db)
      );
    }
    case 'enum':
      return undefined;
  }
}

/** What a chain such as `brain.screen` stands for; nothing where that is no part of the library. */
export function meaningOf(chain: Chain, context: CodeContext, db: IntellisenseDB): Meaning | undefined {
  let meaning: Meaning | undefined = { kind: 'namespace' };
  for (const step of chain) meaning = meaning && follow(meaning, step, context, db);
  return chain.length > 0 ? meaning : undefined;
}

/** The functions of the header do the system's own work: no event and no thread is given them. */
export function buildCodeContext(
  lines: readonly string[],
  db: IntellisenseDB,
  header: readonly string[] = [],
): CodeContext {
  const context: CodeContext = {
    instances: new Map(),
    variables: new Set(),
    functions: new Set(),
    handlers: new Set(),
    imports: new Set(),
    asked: [],
  };
  const { language } = db;
  const systems = new Set<string>();
  for (const { first, tokens } of statementsIn([...header, ...lines], language)) {
    const { declaration, names, functionName, isHandler, imports, asked } = factsOf(tokens, language);
    for (const each of asked) context.asked.push(each);
    for (const name of names) context.variables.add(name);
    if (functionName) context.functions.add(functionName);
    if (functionName && first < header.length) systems.add(functionName);
    else if (functionName && isHandler && !systems.has(functionName)) context.handlers.add(functionName);
    for (const name of imports ?? []) context.imports.add(name);
    if (!declaration) continue;
    const { name, value, settings } = declaration;
    context.variables.add(name);
    const meaning = meaningOf(value, context, db);
    if (meaning?.kind !== 'object') continue;
    context.instances.set(name, {
      instanceName: name,
      owner: meaning.owner,
      container: meaning.container,
      settings,
    });
  }
  return context;
}

/** Whether lines give a name its meaning. */
export const declaringIn =
  (db: IntellisenseDB) =>
  (lines: readonly string[], name: string): boolean => {
    const { variables, functions, imports } = buildCodeContext(lines, db);
    return [variables, functions, imports].some((names) => names.has(name));
  };

/** The declared objects that have the members of the class, in the order of the program. */
export const instancesOf = (owner: ApiClass, context: CodeContext, db: IntellisenseDB): Instance[] =>
  [...context.instances.values()].filter((each) => !each.container && db.lineage(each.owner).includes(owner));
