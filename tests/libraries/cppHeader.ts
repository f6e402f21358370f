/** A C++ header with every class of an interface. Its functions do nothing but record that they were called. */
import { findClass, findEnum, itemTypeOf } from '../../packages/robot-api/queries';
import {
  type ApiClass,
  type ApiEnum,
  type ApiMember,
  type ApiParameter,
  CALL,
  type RobotApi,
  type TypeName,
} from '../../packages/robot-api/types';

/** As many items as a list in the library has room for. */
const LIST_LENGTH = 24;

/**
 * The text goes into the header as it stands, so a doubled backslash here is a single one in C++.
 * In `record`, the braces of `shown` make C++ evaluate the `show` calls from left to right, which
 * prints the arguments in order; the leading 0 keeps the array from being empty when a call has no
 * arguments.
 */
const support = `namespace stand_in {
// Makes an object without the arguments that a program has to give.
struct made {};
struct anything { template <class T> anything(const T&) {} };
struct callback { callback(void (*)()) {} callback(int (*)()) {} };
// With RECORD_CALLS defined, each call is a line on the error stream.
#ifdef RECORD_CALLS
inline void show(double value) { fprintf(stderr, " %g", value); }
inline void show(int value) { fprintf(stderr, " %d", value); }
inline void show(bool value) { fprintf(stderr, value ? " true" : " false"); }
inline void show(const char* value) { fprintf(stderr, " \\"%s\\"", value); }
template <class T> void show(const T&) { fprintf(stderr, " _"); }
template <class... T> void record(const char* call, const T&... values) {
  fprintf(stderr, "%s", call);
  int shown[] = {0, (show(values), 0)...};
  fprintf(stderr, "\\n");
  (void)shown;
}
#define RECORD(...) stand_in::record(__VA_ARGS__)
#else
#define RECORD(...)
#endif
}`;

/**
 * C++ types for the names that are neither a class nor an enum of the interface. A name that is
 * found in none of the three makes `type` throw.
 */
const plain: Record<string, string> = {
  number: 'double',
  count: 'int',
  boolean: 'bool',
  text: 'const char*',
  callback: 'stand_in::callback',
  any: 'stand_in::anything',
  void: 'void',
};

/**
 * "A::B::C" gives "A::B", and a name without "::" gives "". There `lastIndexOf` answers -1, which
 * without `Math.max` would cut off the last letter instead.
 */
const ownerOf = (name: string): string => name.slice(0, Math.max(0, name.lastIndexOf('::')));
const lastPart = (name: string): string => name.split('::').at(-1) ?? name;

/** Every way to call: each optional parameter given or not, each with any of its types. */
function overloads([first, ...rest]: ApiParameter[]): (ApiParameter & { type: TypeName })[][] {
  // One overload without parameters ends the recursion. An empty outer list would leave the
  // callers nothing to combine with, and every overload would vanish.
  if (!first) return [[]];
  // With a first parameter of number or text and an optional second number, this gives four lists:
  // number; number, number; text; text, number.
  const given = first.types.flatMap((type) =>
    overloads(rest).map((others) => [{ ...first, type }, ...others]),
  );
  // Leaving out an optional parameter also leaves out all behind it, because C++ arguments are
  // told apart by place. A rest parameter needs no empty variant, since it accepts zero values
  // anyway.
  return first.isOptional && !first.isRest ? [[], ...given] : given;
}

/**
 * Collects the lines of one header. `storage` fills up while the classes are written, so it has to
 * be read after `classes` has run.
 */
class HeaderWriter {
  /** Static members get their storage after all classes. */
  readonly storage: string[] = [];
  /**
   * Classes that are written or have been started, shared by all levels of nesting, so that none
   * is defined twice.
   */
  private readonly written = new Set<ApiClass>();

  constructor(
    private readonly api: RobotApi,
    private readonly space: string,
  ) {}

  /** Nothing for a type that C++ does not have. */
  private type(name: TypeName): string | undefined {
    // A list becomes a pointer to its items: a list of numbers is `double*`.
    const item = itemTypeOf(name);
    if (item) return `${this.type(item)}*`;
    const own = findClass(this.api, name) ?? findEnum(this.api, name);
    // An unknown name is an error in the interface and stops the work. A known type without a C++
    // name gives undefined instead, and `heads` drops the overloads that need it.
    if (!own && !plain[name]) throw new Error(`the interface has no type "${name}"`);
    // Constants without a type of their own are whole numbers.
    if (own && 'kind' in own) return plain.count;
    // The leading `::` makes the name count from the outermost level, so a member or an inner type
    // with the same name cannot hide it.
    return own ? own.name.cpp && `::${this.space}::${own.name.cpp}` : plain[name];
  }

  /**
   * The value that a function returns, a field starts with or a base class is made from. Text and
   * lists are pointers, for which C++ has no `type()` form, so they have literals. A class is made
   * through its `made` constructor, which records nothing.
   */
  private firstValue(name: TypeName): string {
    if (name === 'text') return '""';
    if (itemTypeOf(name)) return 'nullptr';
    return `${this.type(name)}(${findClass(this.api, name) ? 'stand_in::made()' : ''})`;
  }

  /** The heads of a function's overloads, each with the statement that records its call. */
  private heads(call: string, parameters: ApiParameter[], before: string, name: string, seen: Set<string>) {
    // `seen` belongs to the caller and spans all functions of one scope, so the same head never
    // appears twice, even when two members produce it.
    return overloads(parameters).flatMap((list) => {
      if (list.some(({ type }) => !this.type(type))) return [];
      const fixed = list.filter(({ isRest }) => !isRest);
      // Objects are taken by const reference, which accepts temporaries and copies nothing.
      const types = fixed.map(({ type }) =>
        findClass(this.api, type) ? `const ${this.type(type)}&` : this.type(type),
      );
      const hasRest = fixed.length < list.length;
      // Different interface types can end up as the same C++ type, such as `count` and an enum
      // whose values are whole numbers. The key therefore holds C++ types. It leaves out the
      // result, by which C++ cannot tell overloads apart.
      const key = `${name}(${types}${hasRest ? '...' : ''})`;
      if (seen.has(key)) return [];
      seen.add(key);
      const declared = types.map((type, index) => `${type} a${index}`);
      // Values after a text fill its % places, and the compiler can check that. The object counts as an argument.
      const isFormat = hasRest && fixed.at(-1)?.type === 'text';
      // For a method with one text before the rest, this is 2, and the values to check start at 3.
      // For a static method or a free function it is 1, with values from 2.
      const place = fixed.length + (call.includes('.') && !before.startsWith('static') ? 1 : 0);
      let lead = '';
      if (isFormat) lead = `__attribute__((format(printf, ${place}, ${place + 1}))) `;
      else if (hasRest) lead = 'template <class... More> ';
      if (hasRest) declared.push(isFormat ? '...' : 'const More&...');
      // Only the fixed arguments are recorded; values of the rest are accepted and dropped.
      const values = [`"${call}"`, ...fixed.map((_, index) => `a${index}`)];
      return {
        head: `${lead}${before}${name}(${declared.join(', ')})`,
        record: `RECORD(${values.join(', ')});`,
      };
    });
  }

  /**
   * Without an owner these are free functions and variables of the namespace. Functions are then
   * `inline`, so that several source files can include the header.
   */
  members(members: ApiMember[], owner = ''): string[] {
    const seen = new Set<string>();
    return members.flatMap((member) => {
      const name = member.name.cpp;
      if (!name || member.isInHeader) return [];
      if (member.kind === 'field') return this.field(name, member.type, owner, !!member.isStatic);
      const kept = member.isStatic ? 'static ' : '';
      const before = `${owner ? kept : 'inline '}${this.type(member.returns)} `;
      const result = member.returns === 'void' ? '' : ` return ${this.firstValue(member.returns)};`;
      const call = owner ? `${owner}.${name}` : name;
      // A member named `CALL` makes the object itself callable. The record keeps the member's own
      // name.
      return this.heads(call, member.parameters, before, name === CALL ? 'operator()' : name, seen).map(
        ({ head, record }) => `${head} { ${record}${result} }`,
      );
    });
  }

  private field(name: string, type: TypeName, owner: string, isStatic: boolean): string {
    const item = itemTypeOf(type);
    const size = item ? `[${LIST_LENGTH}]` : '';
    // Every item is written out, because a class may have no constructor without arguments for C++
    // to fill the array with.
    const value = item
      ? `{${Array(LIST_LENGTH).fill(this.firstValue(item)).join(', ')}}`
      : this.firstValue(type);
    // The name stands between type and size, as C++ wants it for arrays: `double name[24]`.
    const declared = (fullName: string) => `${this.type(item ?? type)} ${fullName}${size}`;
    if (!owner) return `static ${declared(name)} = ${value};`;
    if (!isStatic) return `${declared(name)} = ${value};`;
    // The class may still be incomplete inside its own body, so there the member is only declared,
    // and its value follows under the full name.
    this.storage.push(`${declared(`${owner}::${name}`)} = ${value};`);
    return `static ${declared(name)};`;
  }

  /**
   * Only enums directly inside the owner; deeper ones are written when `class` reaches their own
   * owner.
   */
  enums(owner = ''): string[] {
    return this.api.enums.flatMap(({ name: { cpp }, values }: ApiEnum) => {
      if (!cpp || ownerOf(cpp) !== owner) return [];
      const inCpp = values.filter(({ name }) => name.cpp);
      const type = lastPart(cpp);
      // The names in an `enum class` need the type in front. A value with a bare name also gets a
      // constant, so that programs can use it alone.
      const constant = (bare: string, value?: string) =>
        `static constexpr ${type} ${bare} = ${type}::${value};`;
      return [
        `enum class ${type} { ${inCpp.map(({ name }) => name.cpp).join(', ')} };`,
        ...inCpp.flatMap(({ name, bare }) => (bare?.cpp ? constant(bare.cpp, name.cpp) : [])),
      ];
    });
  }

  private classesIn(owner: string): ApiClass[] {
    return this.api.classes.filter(({ name: { cpp } }) => cpp && ownerOf(cpp) === owner);
  }

  /** The C++ names of the types that a class, or one inside it, mentions. */
  private mentionedBy(each: ApiClass): string[] {
    // A missing base counts as `void`, which is neither class nor enum and so drops out below.
    // Lists count as their items.
    const ofParameters = (list: ApiParameter[]) => list.flatMap(({ types }) => types);
    const types = [
      each.base ?? 'void',
      ...each.constructors.flatMap(ofParameters),
      ...each.members.flatMap((member) =>
        member.kind === 'field' ? member.type : [member.returns, ...ofParameters(member.parameters)],
      ),
    ].map((type) => itemTypeOf(type) ?? type);
    return [
      ...types.flatMap((type) => (findClass(this.api, type) ?? findEnum(this.api, type))?.name.cpp ?? []),
      ...this.classesIn(each.name.cpp ?? '').flatMap((inner) => this.mentionedBy(inner)),
    ];
  }

  /** The classes inside an owner, each after those that it needs. */
  classes(owner = ''): string[] {
    const siblings = this.classesIn(owner);
    const write = (each: ApiClass): string[] => {
      if (this.written.has(each)) return [];
      // Marked before its needs are followed, so that two classes that mention each other do not
      // recurse forever.
      this.written.add(each);
      const mentioned = this.mentionedBy(each);
      // Mentioning `A::B` needs all of `A`, since `B` is defined inside it. The added `::` keeps
      // `Motor` from matching `MotorGroup`.
      const needed = siblings.filter(({ name }) =>
        mentioned.some((type) => `${type}::`.startsWith(`${name.cpp}::`)),
      );
      return [...needed.flatMap(write), ...this.class(each)];
    };
    // All siblings are declared first, because in a circle of classes one has to be mentioned
    // before its definition.
    return [...siblings.map(({ name }) => `struct ${lastPart(name.cpp ?? '')};`), ...siblings.flatMap(write)];
  }

  private class({ name: { cpp: fullName = '' }, base, constructors, members }: ApiClass): string[] {
    const name = lastPart(fullName);
    // The base is made through `made` too, so creating an object records one constructor call and
    // not another for its base.
    const withBase = base ? ` : ${this.firstValue(base)}` : '';
    const seen = new Set<string>();
    // Enums and inner classes come before the members that use them. A class without listed
    // constructors gets one without arguments.
    const inside = [
      ...this.enums(fullName),
      ...this.classes(fullName),
      `explicit ${name}(stand_in::made)${withBase} {}`,
      ...(constructors.length ? constructors : [[]])
        .flatMap((list) => this.heads(fullName, list, '', name, seen))
        .map(({ head, record }) => `${head}${withBase} { ${record} }`),
      ...this.members(members, fullName),
    ];
    return [
      `struct ${name}${base ? ` : ${this.type(base)}` : ''} {`,
      ...inside.map((line) => `  ${line}`),
      '};',
    ];
  }
}

/** The text of the header that is named after the interface's first module. */
export function cppHeader(api: RobotApi): string {
  const [space = 'robot'] = api.modules;
  const writer = new HeaderWriter(api, space);
  // The order matters: classes use the enums, and storage and free members need complete classes.
  const body = [...writer.enums(), ...writer.classes(), ...writer.storage, ...writer.members(api.members)];
  return ['#pragma once', '#include <stdio.h>', support, `namespace ${space} {`, ...body, '}', ''].join('\n');
}

/** Every header that a program may include, by its file name. */
export function cppHeaders(api: RobotApi): Record<string, string> {
  // Only the first module holds the declarations; the headers of the others just include it.
  return Object.fromEntries(
    api.modules.map((name, index) => [
      `${name}.h`,
      index ? `#include "${api.modules[0]}.h"\n` : cppHeader(api),
    ]),
  );
}
