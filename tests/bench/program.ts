/** The same program for both editors that the bench compares: stacks as a long school project has them. */
const driveFor = (next: string) =>
  `<block type="dibbit_drivetrain_drive_for"><field name="DIRECTION">fwd</field><field name="UNITS">step</field>` +
  `<value name="AMOUNT"><shadow type="math_number"><field name="NUM">3</field></shadow></value>${next}</block>`;
const turnFor = (next: string) =>
  `<block type="dibbit_drivetrain_turn_for"><field name="TURNDIRECTION">right</field>` +
  `<value name="AMOUNT"><shadow type="math_number"><field name="NUM">90</field></shadow></value>${next}</block>`;
const act = (next: string) => `<block type="dibbit_act_act"><field name="ACT">happy</field>${next}</block>`;

const number = (name: string, value: number) =>
  `<value name="${name}"><shadow type="math_number"><field name="NUM">${value}</field></shadow></value>`;
const fields = (values: Record<string, string>) =>
  Object.entries(values)
    .map(([name, value]) => `<field name="${name}">${value}</field>`)
    .join('');
const keldaBlock = (type: string, content: string) => (next: string) =>
  `<block type="kelda_${type}">${content}${next}</block>`;
const waits = { anddontwait_mutator: 'false' };

/** The motor is not the first of its list, so the names of its directions have to be looked up. */
const kindsOf = {
  dibbit: [driveFor, turnFor, act],
  kelda: [
    keldaBlock(
      'drivetrain_drive_for',
      fields({ DIRECTION: 'fwd', UNITS: 'mm', ...waits }) + number('AMOUNT', 200),
    ),
    keldaBlock(
      'motion_spin_for',
      fields({ MOTOR: 'Claw', DIRECTION: 'rev', UNITS: 'deg', ...waits }) + number('AMOUNT', 90),
    ),
    keldaBlock('motion_stop_motor', fields({ MOTOR: 'Claw' })),
  ],
};

export type BenchLine = keyof typeof kindsOf;

/** A program with that many blocks in stacks of 25; the numbers in their sockets are not counted. */
export function benchProgram(blockCount: number, line: BenchLine = 'dibbit'): string {
  const kinds = kindsOf[line];
  let xml = '';
  for (let stack = 0; stack * 25 < blockCount; stack++) {
    let chain = '';
    for (let index = 0; index < 24; index++) {
      const kind = kinds[index % kinds.length] ?? act;
      chain = kind(chain && `<next>${chain}</next>`);
    }
    const place = `x="${40 + (stack % 8) * 400}" y="${40 + Math.floor(stack / 8) * 1300}"`;
    xml += `<block type="${line}_events_when_started" ${place}><next>${chain}</next></block>`;
  }
  return `<xml xmlns="https://developers.google.com/blockly/xml">${xml}</xml>`;
}

/** Settles once the browser has drawn what was done until now. */
export const drawn = (): Promise<void> =>
  new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Milliseconds until the work is done and on the screen. */
export async function timed(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  await drawn();
  return performance.now() - start;
}
