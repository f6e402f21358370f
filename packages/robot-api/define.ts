/**
 * Short ways to write rows of a robot's interface.
 *
 * Names: "spinFor|spin_for" is C++, then Python; "x|" is C++ only, "|x" Python only. Without the bar a function is spelt
 * as written in C++ and with underscores in Python, and everything else is spelt alike in both.
 *
 * Parameters: "direction: directionType, amount: number = 90, units?: rotationUnits|percentUnits, ...values: any".
 * A question mark makes one optional; what follows the equals sign is its example. "number<percent>" says what a number counts.
 */
import type {
  ApiClass,
  ApiEnum,
  ApiField,
  ApiFunction,
  ApiMember,
  ApiParameter,
  Placement,
  RobotApi,
  Spelling,
  TypeName,
} from './types';

export function spelling(names: string): Spelling {
  const [cpp = '', python = cpp] = names.split('|');
  return { ...(cpp && { cpp }), ...(python && { python }) };
}

const withUnderscores = (name: string): string => name.replace(/[a-z\d](?=[A-Z])/g, '$&_').toLowerCase();

export function parameters(list: string): ApiParameter[] {
  const parts = list.match(/(?:"[^"]*"|[^,])+/g) ?? [];
  return parts.map((part) => {
    const [, rest, name, optional, types, unit, example] =
      /^\s*(\.\.\.)?(\w+)(\?)?:\s*([^\s=<]+)(?:<(\w+)>)?(?:\s*=\s*(.+?))?\s*$/.exec(part) ?? [];
    if (!name || !types) throw new Error(`"${part}" is no parameter`);
    return {
      name,
      types: types.split('|'),
      isOptional: !!optional,
      isRest: !!rest,
      ...(unit && { unit }),
      ...(example && { example }),
    };
  });
}

type MemberOptions = Placement & Pick<ApiField, 'isStatic' | 'isUnlisted' | 'isInHeader'>;

/** A function, of a class or on its own. Rows of one name are its overloads. */
export const method = (
  name: string,
  list: string,
  returns: TypeName,
  help: string,
  more: MemberOptions = {},
): ApiFunction => ({
  kind: 'function',
  name: spelling(name.includes('|') ? name : `${name}|${withUnderscores(name)}`),
  parameters: parameters(list),
  returns,
  help,
  ...more,
});

/** A member that is no function, or a constant on its own. */
export const field = (name: string, type: TypeName, help: string, more: MemberOptions = {}): ApiField => ({
  kind: 'field',
  name: spelling(name),
  type,
  help,
  ...more,
});

interface ClassOptions extends Placement {
  base?: TypeName;
  constructors?: string[];
  deviceClass?: string;
  instance?: string;
}

export const apiClass = (
  name: string,
  help: string,
  { constructors = [], instance, ...more }: ClassOptions,
  members: ApiMember[],
): ApiClass => ({
  name: spelling(name),
  help,
  constructors: constructors.map(parameters),
  members,
  ...more,
  ...(instance && { instance: spelling(instance) }),
});

/**
 * A value is its name, then after a blank the constant that stands alone for it, if any: "fwd|FORWARD forward|FORWARD".
 * With `allBare`, each name is such a constant as well.
 */
export const enumeration = (
  name: string,
  help: string,
  values: string[],
  { allBare = false } = {},
): ApiEnum => ({
  name: spelling(name),
  help,
  values: values.map((value) => {
    const [own = '', bare = allBare ? own : undefined] = value.split(' ');
    return { name: spelling(own), ...(bare && { bare: spelling(bare) }) };
  }),
});

/** The constants that a parameter takes, where the library has no name for them all. */
export const kindOf = (kind: TypeName, help: string, constants: string[]): ApiEnum => ({
  kind,
  name: {},
  help,
  values: constants.map((each) => ({ name: {}, bare: spelling(each) })),
});

/** One interface from several parts. A later class or enumeration replaces an earlier one of the same spelling. */
export function robotApi(modules: string[], ...parts: Partial<Omit<RobotApi, 'modules'>>[]): RobotApi {
  const latest = <Row extends { name: Spelling; kind?: TypeName }>(rows: Row[]): Row[] => [
    ...new Map(rows.map((row) => [`${row.name.cpp}|${row.name.python}|${row.kind}`, row])).values(),
  ];
  return {
    modules,
    enums: latest(parts.flatMap(({ enums = [] }) => enums)),
    classes: latest(parts.flatMap(({ classes = [] }) => classes)),
    members: [...new Set(parts.flatMap(({ members = [] }) => members))],
  };
}
