/** The modules of Python itself that robot programs import. Completion treats each as a class with static members. */
import { type ApiClass, apiClass, field, method } from '@pelmora/robot-api';
import { randomModules } from '../../AppInfo';

/**
 * The text after the bar is the name that Python code uses: standardModules compares it with a
 * plain 'math'. Every function made here is static and answers a number, so it is offered on the
 * module's name, without an object.
 */
const gives = (name: string, list: string, help: string) =>
  method(`|${name}`, list, 'number', help, { isStatic: true });

/**
 * One set of members serves two module names, so a change here reaches both.
 */
const random = (name: string) =>
  apiClass(`|${name}`, 'Random numbers.', {}, [
    gives('randint', 'least: count = 1, most: count = 10', 'A whole number from the first to the second.'),
    gives('random', '', 'A number from 0 up to 1.'),
    gives('uniform', 'least: number = 0, most: number = 1', 'A number between the two.'),
  ]);

/**
 * Each key becomes a method and its text the help, all with the single parameter x. A function
 * that takes more, such as atan2, has to be written out in the list below.
 */
const ofOneNumber = {
  sqrt: 'The square root.',
  floor: 'The number rounded down.',
  ceil: 'The number rounded up.',
  sin: 'The sine of an angle in radians.',
  cos: 'The cosine of an angle in radians.',
  tan: 'The tangent of an angle in radians.',
  asin: 'The angle in radians that has this sine.',
  acos: 'The angle in radians that has this cosine.',
  atan: 'The angle in radians that has this tangent.',
  degrees: 'An angle in radians, as degrees.',
  radians: 'An angle in degrees, as radians.',
  log: 'The natural logarithm.',
  exp: 'The number e to this power.',
};

/**
 * Built once on loading; only the choice between them is made again at each call.
 */
const modules: ApiClass[] = [
  apiClass('|math', 'Mathematical functions.', {}, [
    field('|pi', 'number', 'The way round a circle, in diameters.', { isStatic: true }),
    ...Object.entries(ofOneNumber).map(([name, help]) => gives(name, 'x: number = 1', help)),
    gives('atan2', 'y: number = 1, x: number = 1', 'The direction of a point, in radians.'),
  ]),
  random('random'),
  random('urandom'),
];

/** Those that the open project's robot has. */
export const standardModules = (): ApiClass[] =>
  modules.filter(({ name: { python = '' } }) => python === 'math' || randomModules().includes(python));
