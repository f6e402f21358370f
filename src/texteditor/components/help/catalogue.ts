/** The commands of a robot in one language, made from its library and written with the names of its own devices. */
import { type ApiClass, type ApiMember, type ApiParameter, CALL, itemTypeOf } from '@pelmora/robot-api';
import { exampleArguments, exampleFunction, type Scope } from '../../autocomplete/argumentValues';
import { instancesOf } from '../../autocomplete/codeContext';

export interface CommandRecord {
  key: string;
  /** The way to it as a program writes it, such as "brain.screen.print". */
  path: string;
  /** The text that is inserted. A tab stands for one level of indentation. */
  signature: string;
  /** It is a statement and gets a line of its own; a value goes into a line. */
  addLineBelow: boolean;
  category: string;
  sub_category: string;
  /** The kind of object that it belongs to, as the language calls it. */
  device_class: string;
  /** The robot has what the command needs. */
  isAvailable: boolean;
  help: string;
  parameters: readonly ApiParameter[];
}

/** What the languages have of their own: the key of its help, then Python and C++. */
const constructs = [
  ['if', 'if True:\n\tpass', 'if (true) {\n\t\n}'],
  ['else', 'if True:\n\tpass\nelse:\n\tpass', 'if (true) {\n\t\n} else {\n\t\n}'],
  ['for', 'for count in range(10):\n\tpass', 'for (int count = 0; count < 10; count++) {\n\t\n}'],
  ['while', 'while True:\n\twait(5, MSEC)', 'while (true) {\n\twait(5, msec);\n}'],
  ['function', `def ${exampleFunction.python}():\n\tpass`, `void ${exampleFunction.cpp}() {\n\t\n}`],
  ['print', 'print("Hello")', 'printf("Hello\\n");'],
] as const;

const rootOf = (instance: string): string => /^\w*/.exec(instance)?.[0] ?? '';
const resultOf = (member: ApiMember): string => (member.kind === 'field' ? member.type : member.returns);

/** The name that the program has for the object of the class's examples. Nothing where the robot has no such object. */
function deviceFor(owner: ApiClass, scope: Scope): string | undefined {
  const { db, context } = scope;
  const instance = owner.instance?.[db.language] ?? '';
  const root = rootOf(instance);
  if (root === instance) {
    // Messages and threads are made by the program itself.
    if (!owner.deviceClass) return root;
    const names = instancesOf(owner, context, db).map(({ instanceName }) => instanceName);
    // A drivetrain's own motors are named after it. The examples use motors that people have added.
    const isPart = (name: string) =>
      [...context.instances.keys()].some((whole) => name.length > whole.length && name.startsWith(whole));
    return names.includes(root) ? root : (names.find((name) => !isPart(name)) ?? names[0]);
  }
  const holder = db.api.classes.find(
    (each) =>
      each !== owner &&
      db
        .getMembers(each)
        .some((member) => db.classOfType(itemTypeOf(resultOf(member)) ?? resultOf(member)) === owner),
  );
  const device = holder && deviceFor(holder, scope);
  return device && (rootOf(holder.instance?.[db.language] ?? '') === root ? device : root);
}

function commandOf(member: ApiMember, owner: ApiClass | undefined, scope: Scope): CommandRecord {
  const { db } = scope;
  const name = db.nameOf(member);
  const device = owner && deviceFor(owner, scope);
  const renamed = (text: string) => (device ? text.replace(/^\w+/, device) : text);
  const holder = owner ? renamed(owner.instance?.[db.language] ?? '') : '';
  const path = name === CALL ? holder : [holder, name].filter(Boolean).join('.');
  const parameters = member.kind === 'function' ? member.parameters : [];
  const call =
    member.kind === 'function'
      ? `${path}(${exampleArguments(parameters, { ...scope, device }).join(', ')})`
      : path;
  // The commands of what a camera saw read it from this list.
  const listed = db.classOfType(itemTypeOf(resultOf(member)) ?? '')?.instance?.[db.language];
  const isKept = member.kind === 'function' && listed !== undefined;
  const addLineBelow = isKept || resultOf(member) === 'void';
  const statement = `${isKept ? `${rootOf(listed)} = ` : ''}${call}${db.language === 'cpp' ? ';' : ''}`;
  const device_class = owner ? db.nameOf(owner) : '';
  return {
    key: [device_class, name].filter(Boolean).join('.'),
    path,
    signature: addLineBelow ? statement : call,
    addLineBelow,
    category: member.category ?? owner?.category ?? 'control',
    sub_category: member.subCategory ?? owner?.subCategory ?? owner?.deviceClass ?? '',
    device_class,
    isAvailable: !owner || device !== undefined,
    help: member.help,
    parameters,
  };
}

/** The line that makes an object which no configuration makes. */
function makingOf(owner: ApiClass, scope: Scope): CommandRecord[] {
  const { db, context } = scope;
  const instance = owner.instance?.[db.language] ?? '';
  if (owner.deviceClass || instance !== rootOf(instance) || context.variables.has(instance)) return [];
  const name = db.nameOf(owner);
  const [parameters = []] = owner.constructors;
  const call = `${name}(${exampleArguments(parameters, scope).join(', ')})`;
  const signature = db.language === 'cpp' ? `${name} ${instance} = ${call};` : `${instance} = ${call}`;
  const { category = 'control', subCategory: sub_category = '', help } = owner;
  return [
    {
      key: name,
      path: name,
      signature,
      addLineBelow: true,
      category,
      sub_category,
      device_class: name,
      isAvailable: true,
      help,
      parameters,
    },
  ];
}

/** `helpOf` has the words for the language's own constructs. Overloads get a number after their key. */
export function buildCatalogue(
  scope: Scope,
  helpOf: (construct: string) => string,
): Map<string, CommandRecord> {
  const { db } = scope;
  const isOffered = (member: ApiMember) => {
    const isPart = member.kind === 'field' && db.classOfType(itemTypeOf(member.type) ?? member.type);
    return db.nameOf(member) && !member.isUnlisted && !member.isStatic && !isPart;
  };
  const isInList = ({ instance }: ApiClass) => !!instance?.[db.language]?.endsWith(']');
  const commands = [
    ...db
      .getNamespaceMembersByKind('function')
      .filter(isOffered)
      .map((member) => commandOf(member, undefined, scope)),
    ...constructs.map(([key, python, cpp]) => ({
      key,
      path: key,
      signature: db.language === 'cpp' ? cpp : python,
      addLineBelow: true,
      category: key === 'print' ? 'console' : 'control',
      sub_category: '',
      device_class: '',
      isAvailable: true,
      help: helpOf(key),
      parameters: [],
    })),
    ...db.api.classes
      .filter((owner) => db.nameOf(owner) && owner.instance?.[db.language])
      // What a camera saw comes after the command that makes it look.
      .sort((one, other) => Number(isInList(one)) - Number(isInList(other)))
      .flatMap((owner) => [
        ...makingOf(owner, scope),
        ...owner.members.filter(isOffered).map((member) => commandOf(member, owner, scope)),
      ]),
  ];
  const catalogue = new Map<string, CommandRecord>();
  for (const command of commands) {
    let { key } = command;
    for (let number = 2; catalogue.has(key); number++) key = `${command.key} ${number}`;
    catalogue.set(key, { ...command, key });
  }
  return catalogue;
}
