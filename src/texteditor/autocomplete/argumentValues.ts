/** What may stand for a parameter. Completion offers all of it, and commands come with the first. */
import type { ApiClass, ApiParameter, TypeName } from '@pelmora/robot-api';
import { type CodeContext, instancesOf } from './codeContext';
import type { IntellisenseDB } from './IntellisenseDB';

export interface Scope {
  db: IntellisenseDB;
  context: CodeContext;
  /** The name of the object whose member is called. */
  device?: string;
}

/** Stands where the program has no function of its own yet. */
export const exampleFunction = { python: 'my_function', cpp: 'myFunction' };

/** A camera knows only the colours that it was taught, whose names begin with its own, and what it was made to look for. */
function objectsOf(wanted: ApiClass, { db, context, device }: Scope): string[] {
  const isTaught = /::(signature|code|colordesc|codedesc)$/.test(wanted.name.cpp ?? '');
  const declared = instancesOf(wanted, context, db)
    .map(({ instanceName }) => instanceName)
    .filter((name) => !isTaught || !device || name.startsWith(`${device}_`));
  const constants = db.api.classes.flatMap((owner) =>
    db
      .getStaticMembers(owner)
      .filter((member) => member.kind === 'field' && db.classOfType(member.type) === wanted)
      .map((member) => db.nameOf(owner) + db.scope + db.nameOf(member)),
  );
  const settings = context.instances.get(device ?? '')?.settings ?? [];
  const chosen = constants.filter((constant) => settings.includes(constant));
  return [...declared, ...(chosen.length > 0 ? chosen : constants)];
}

/** What a program can write for a value of the type, where that can be listed. */
export function valuesOfType(type: TypeName, scope: Scope): string[] {
  const { db, context } = scope;
  if (type === 'boolean') return db.language === 'python' ? ['True', 'False'] : ['true', 'false'];
  if (type === 'callback') return [...context.handlers].filter((name) => name !== 'main');
  const row = db.enumOfType(type);
  if (row) return db.getEnumValues(row).map(({ text }) => text);
  const owner = db.classOfType(type);
  return owner ? objectsOf(owner, scope) : [];
}

const plainExamples: Record<string, string> = { number: '0', count: '1', text: '"text"', any: '0' };

function exampleOf(parameter: ApiParameter, scope: Scope): string {
  const { db } = scope;
  const candidates = parameter.types.flatMap((type) =>
    type === 'callback' ? exampleFunction[db.language] : (plainExamples[type] ?? valuesOfType(type, scope)),
  );
  const { example } = parameter;
  // An example names a value of an enumeration without saying how this language writes it.
  const spelt = candidates.find((text) => text.endsWith(db.scope + example));
  return (
    (candidates.includes(example ?? '') ? example : (spelt ?? example)) ?? candidates[0] ?? parameter.name
  );
}

/** The arguments that a call comes with: those that it needs, and the optional ones that have an example. */
export function exampleArguments(parameters: readonly ApiParameter[], scope: Scope): string[] {
  let isByName = false;
  return parameters.flatMap((parameter) => {
    const { name, isOptional, isRest, example } = parameter;
    const isLeftOut = (isOptional || isRest) && !example;
    const text = (isByName ? `${name}=` : '') + exampleOf(parameter, scope);
    // After a gap, or any number of values, only its name tells a parameter, and only Python has such calls.
    const isGiven = !isLeftOut && !(isByName && scope.db.language === 'cpp');
    isByName ||= isLeftOut || isRest;
    return isGiven ? text : [];
  });
}
