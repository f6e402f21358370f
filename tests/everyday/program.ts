/** A block program as a person sees it, and what it becomes when somebody changes it. Nothing here asks the block editor. */
import type { Page } from '@playwright/test';
import type { Place } from './hand';

export interface Block {
  /** The block that it hangs on, and how. */
  above: string;
  how: string;
  words: string[];
  isStatement: boolean;
  /** Its sides. */
  x: number;
  y: number;
  right: number;
  bottom: number;
  /** Where other blocks can hang on it. */
  places: { how: string; at: Place }[];
  /** Where a hand can take it. */
  grips: Place[];
  fields: { kind: 'number' | 'text' | 'list'; word: number; at: Place }[];
}

/** By what the editor calls them. */
export type Program = Record<string, Block>;

/** Runs in the page. */
function read(where: string): Program {
  const solid = '.blocklyDraggable:not(.blocklyShadow, .blocklyInsertionMarker)';
  const offsetOf = (element: Element) => {
    const [x = 0, y = 0] =
      element
        .getAttribute('transform')
        ?.match(/[-\d.]+/g)
        ?.map(Number) ?? [];
    return { x, y };
  };
  const middleOf = (element: Element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  };
  /** First above it, then below it, then in its mouths. */
  const placesOf = (block: Element) =>
    [...block.querySelectorAll(':scope > [aria-roledescription="place for blocks"]')]
      .map(offsetOf)
      .sort((one, other) => one.x - other.x || one.y - other.y)
      .map(({ x, y }, index) => ({ x: x - 12, y, how: x === 12 ? 'under' : `in ${index}` }));

  const blocks = [...document.querySelectorAll<SVGGElement>(`${where} ${solid}`)].map((block) => {
    const own = (selector: string) =>
      [...block.querySelectorAll(selector)].filter((part) => part.closest(solid) === block);
    const isInSight = ({ x, y }: Place) => document.elementFromPoint(x, y)?.closest(solid) === block;
    const { a: scale, e: x, f: y } = block.getScreenCTM()!;
    const { right, bottom } = block.getBoundingClientRect();
    const above = block.parentElement!.closest<SVGGElement>(solid);
    const offset = offsetOf(block);
    const hold = (above ? placesOf(above) : []).find(
      (place) => Math.abs(place.x - offset.x) + Math.abs(place.y - offset.y) < 2,
    );
    const places = placesOf(block);
    const isStatement = places[0]?.y === 0;
    const texts = own('text');
    const fields = own('.blocklyEditableField').flatMap((field) => {
      const kind = /(Number|TextInput|Dropdown)Field/.exec(field.getAttribute('class') ?? '')?.[1];
      if (!kind || field.querySelector('tspan')) return [];
      const kinds = { Number: 'number', TextInput: 'text', Dropdown: 'list' } as const;
      const word = texts.indexOf(field.querySelector('text')!) + 1;
      return [{ kind: kinds[kind as keyof typeof kinds], word, at: middleOf(field) }];
    });
    return {
      [block.dataset.id!]: {
        above: above?.dataset.id ?? '',
        how: above ? (hold?.how ?? 'value') : '',
        words: [
          `${block.classList[0]}`,
          ...texts.map(({ textContent }) => textContent!.replaceAll('\u00a0', ' ')),
        ],
        isStatement,
        ...{ x, y, right, bottom },
        places: places.flatMap(({ how, ...place }) =>
          place.y ? [{ how, at: { x: x + place.x * scale, y: y + place.y * scale } }] : [],
        ),
        grips: [
          { x: x + 5 * scale, y: y + (isStatement ? 14 : 34) * scale },
          ...own('.blocklyLabelField text').map(middleOf),
        ].filter(isInSight),
        fields: fields.filter(({ at }) => isInSight(at)),
      },
    };
  });
  const program: Program = Object.assign({}, ...blocks);
  // People see only one of two that lie on each other.
  const loose = Object.values(program).filter(({ above }) => !above);
  for (const one of loose)
    if (loose.some((other) => other !== one && Math.hypot(other.x - one.x, other.y - one.y) < 8))
      one.words.push('(on another)');
  return program;
}

export const lookAtProgram = (page: Page) =>
  page.evaluate(read, '.main_panel .blocklySvg > .blocklyWorkspace > .blocklyBlockCanvas');
export const lookAtPalette = (page: Page) => page.evaluate(read, '.blocklyToolboxFlyout .blocklyBlockCanvas');

/** The program in words, a line for each stack. The order of a block's words, and "step" or "steps", follow its values. */
export const tell = (program: Program, above = ''): string =>
  Object.entries(program)
    .filter(([, block]) => block.above === above)
    .map(([id, { how, words }]) => {
      const inside = tell(program, id);
      return `${how} ${words.toSorted().join(' ').replace(/s\b/g, '')}${inside && ` { ${inside} }`}`.trim();
    })
    .sort()
    .join(above ? '; ' : '\n');

const holds = (program: Program, id: string, how: string) =>
  Object.keys(program).find((each) => program[each]!.above === id && program[each]!.how === how);

/** Without a block, and all that hangs on it. */
export function without(program: Program, id: string): Program {
  const { [id]: _gone, ...rest } = program;
  return Object.keys(rest)
    .filter((each) => rest[each]!.above === id)
    .reduce(without, rest);
}

/** Hangs a block there. What hangs there already goes under it. */
export function hang(program: Program, id: string, block: Block, above = '', how = ''): Program {
  const below = above && holds(program, above, how);
  return {
    ...program,
    ...(below && { [below]: { ...program[below]!, above: id, how: 'under' } }),
    [id]: { ...block, above, how },
  };
}

/** With a second one like it, and like what it holds. What hangs under it is not copied. */
export function withCopy(program: Program, id: string, above = ''): Program {
  const copy = `copy of ${id}`;
  return Object.keys(program)
    .filter((each) => program[each]!.above === id && (above || program[each]!.how !== 'under'))
    .reduce((all, each) => withCopy(all, each, copy), {
      ...program,
      [copy]: { ...program[id]!, above, how: above && program[id]!.how },
    });
}

/** Without a block and what it holds. What hangs under it takes its place. */
export function takeOut(program: Program, id: string): Program {
  const below = holds(program, id, 'under');
  const { above, how } = program[id]!;
  return without({ ...program, ...(below && { [below]: { ...program[below]!, above, how } }) }, id);
}
