import { Blockly } from '../library';

const { DEVELOPER_VARIABLE, VARIABLE } = Blockly.Names.NameType;

/** Accents are dropped; the letters of other scripts become their numbers. */
function asIdentifier(name: string): string {
  const plain = name
    .normalize('NFD')
    .replaceAll('ß', 'ss')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/\W/gu, (sign) => (/\p{L}/u.test(sign) ? `u${sign.codePointAt(0)?.toString(16)}` : '_'));
  // C++ keeps the names that begin with an underscore for itself.
  return /^[a-z]/i.test(plain) ? plain : `my_${plain}`;
}

/** The identifiers of one program: each is valid, none is reserved, and no two things share one. */
export class ProgramNames {
  private readonly given = new Map<string, string>();
  private readonly taken: Set<string>;
  /** The number to try next behind a name that is in demand. */
  private readonly counts = new Map<string, number>();

  constructor(
    private readonly reserved: ReadonlySet<string> = new Set(),
    taken: Iterable<string> = [],
    private readonly workspace?: Blockly.Workspace,
  ) {
    this.taken = new Set(taken);
  }

  /** The same identifier for the same name of the same kind, whatever its capitals. A variable's id stands for its name. */
  getName(nameOrId: string, kind: string): string {
    const name = (kind === VARIABLE && this.workspace?.getVariableById(nameOrId)?.getName()) || nameOrId;
    const key = `${kind}\n${name.toLowerCase()}`;
    let identifier = this.given.get(key);
    if (!identifier) {
      // Generators write the names of their own variables as they are: those are reserved for exactly this.
      identifier = kind === DEVELOPER_VARIABLE ? asIdentifier(name) : this.getDistinctName(name, kind);
      this.taken.add(identifier);
      this.given.set(key, identifier);
    }
    return identifier;
  }

  /** An identifier that was not given out before. */
  getDistinctName(name: string, _kind?: string): string {
    const base = asIdentifier(name);
    let count = this.counts.get(base) ?? 2;
    let identifier = base;
    while (this.taken.has(identifier) || this.reserved.has(identifier))
      identifier = `${base}${/\d$/.test(base) ? '_' : ''}${count++}`;
    this.counts.set(base, count);
    this.taken.add(identifier);
    return identifier;
  }
}
