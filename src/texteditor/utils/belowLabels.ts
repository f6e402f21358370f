const label = /^\s*(case\b.*|default\s*|public|private|protected)\s*:(?!:)/;

/**
 * How many steps each line of C++ has to move in for the labels above it, such as "case 1:". The library leaves labels and
 * what belongs to them equally deep.
 */
export function stepsBelowLabels(lines: readonly string[]): number[] {
  let open: number[] = [];
  return lines.map((line) => {
    const depth = line.search(/\S/);
    if (depth < 0 || line[depth] === '#') return 0;
    const isLabel = label.test(line);
    open = open.filter((other) => other < depth || (other === depth && !isLabel));
    const steps = open.length;
    // Braces after a label move their lines in already.
    if (isLabel && !/\{[^}]*$/.test(line)) open.push(depth);
    return steps;
  });
}
