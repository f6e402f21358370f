/** The two cameras. A C++ camera keeps what it saw; a Python camera hands it out as a list. */
import { aiModelElements } from '@pelmora/robot-config';
import { apiClass, field, method } from '../define';
import type { ApiMember, RobotApi } from '../types';
import { command, SMART_PORT } from './members';
import { sensor } from './sensors';

/**
 * Builds the entries that describe the camera classes: the colours and codes a camera is taught,
 * the objects it reports, and the camera itself. `vision` is a ready-made part, put together when
 * the module loads, while `aiVision` builds its part on each call from the AI models it is given.
 * Both draw on the same helpers, so an object has the same outline from either camera, and
 * snapshots work alike. In names, the text before `|` is the C++ spelling and the text after it
 * the Python one; an empty half leaves that language out. Inside a parameter's type, `|` separates
 * the types it accepts.
 */
const made = (...constructors: string[]) => ({ constructors });
/**
 * `$&` is the whole match, so 'id, red' becomes 'id: number, red: number'. It suits bare names
 * only: in a list that already holds a type, the type would be tagged as well.
 */
const numbers = (names: string) => names.replace(/\w+/g, '$&: number');

/**
 * Makes a new list on each call, so `aiVision` can add `score` to its own copy without
 * `vision::object` gaining it.
 */
const outline = (): ApiMember[] => [
  field('id', 'count', 'The number of the colour, tag or element that was seen.'),
  field('width', 'count', 'How wide the object is, in dots.'),
  field('height', 'count', 'How high the object is, in dots.'),
  field('centerX', 'count', "How far the object's middle is from the left edge of the picture."),
  field('centerY', 'count', "How far the object's middle is from the top of the picture."),
  field('originX', 'count', "How far the object's left edge is from that of the picture."),
  field('originY', 'count', "How far the object's top is from that of the picture."),
  field('angle', 'number', 'How far a colour code or a tag is turned, in degrees.'),
];

/**
 * One action takes two forms. In C++ `takeSnapshot` gives nothing back and the result is read from
 * `objectCount` and `objects`; in Python `take_snapshot` returns the list itself. `camera` is the
 * C++ class name, so 'aivision' yields the type 'aivision::object[]', which must match the object
 * class listed beside it.
 */
const snapshots = (camera: string, sought: string): ApiMember[] => [
  command('takeSnapshot|', `sought: ${sought}`, 'Takes a picture and finds these objects in it.'),
  method(
    '|take_snapshot',
    `sought: ${sought}`,
    `${camera}::object[]`,
    'Takes a picture and gives these objects in it, the largest first.',
  ),
  field('objectCount|', 'count', 'How many objects the last picture showed.'),
  field('objects|', `${camera}::object[]`, 'The objects of the last picture, the largest first.'),
];

/**
 * Seen objects come out of a snapshot, so unlike `device` this gives no constructors. The instance
 * shows the way to one: through the camera in C++, straight from the returned list in Python.
 */
const seen = (subCategory: string, instance: string) => ({ category: 'sensing', subCategory, instance });

/**
 * Evaluated as the module loads, so the helpers it calls have to be declared above it. A snapshot
 * accepts either a single signature or a code made of several.
 */
export const vision = {
  classes: [
    apiClass(
      'vision::signature|Signature',
      'A colour that the vision sensor was taught.',
      made(numbers('id, uMin, uMax, uMean, vMin, vMax, vMean, range, type')),
      [],
    ),
    apiClass('vision::code|Code', 'Taught colours that lie side by side.', made('...signatures: any'), []),
    apiClass(
      'vision::object|VisionObject',
      'Something that the vision sensor saw.',
      seen('vision', 'Vision1.objects[0]|objects[0]'),
      outline(),
    ),
    apiClass(
      'vision|Vision',
      'A camera that finds the colours it was taught.',
      sensor('vision', 'Vision1|vision_1', `${SMART_PORT}, brightness: count, ...signatures: any`),
      snapshots('vision', 'vision::signature|vision::code'),
    ),
  ],
};

/**
 * Static, because such a constant is read from the class and not from one camera. Its type,
 * `aivision::kind`, is among the types that `snapshots` accepts there.
 */
const everything = (name: string, help: string) => field(name, 'aivision::kind', help, { isStatic: true });

/** With the names of the elements that these AI models know. */
export function aiVision(...modelIds: number[]): Partial<RobotApi> {
  // An id without an entry adds nothing, and an id given twice would list its elements twice. Each
  // model is used in two ways below: its elements become C++ names that stand alone, and static
  // fields of a Python class named by `pythonClass`.
  const models = modelIds.flatMap((id) => aiModelElements[id] ?? []);
  // A Python name such as RED_BALL becomes 'The id of a red ball.' The C++ entries use it too, so
  // both languages show the same words.
  const help = (python: string) => `The id of a ${python.toLowerCase().replaceAll('_', ' ')}.`;
  return {
    members: models.flatMap(({ elements }) =>
      elements.map(([, python, cpp]) => field(`${cpp}|`, 'count', help(python))),
    ),
    classes: [
      apiClass(
        'aivision::colordesc|Colordesc',
        'A colour that the AI vision sensor was taught.',
        made(numbers('id, red, green, blue, hueRange, saturationRange')),
        [],
      ),
      apiClass(
        'aivision::codedesc|Codedesc',
        'Taught colours that lie side by side.',
        made('id: number, ...colors: any'),
        [],
      ),
      apiClass('aivision::kind|AiVision.Kind', 'All objects of one kind.', {}, []),
      apiClass(
        'aivision::object|AiVisionObject',
        'Something that the AI vision sensor saw.',
        seen('aivision', 'AIVision1.objects[0]|objects[0]'),
        [...outline(), field('score', 'number', 'How sure the sensor is of the object, in percent.')],
      ),
      apiClass(
        'aivision|AiVision',
        'A camera that finds colours, tags and game elements.',
        sensor('aivision', 'AIVision1|ai_vision_1', `${SMART_PORT}, ...sought: any`),
        [
          ...snapshots('aivision', 'aivision::kind|aivision::colordesc|aivision::codedesc'),
          everything('ALL_TAGS', 'Stands for every AprilTag.'),
          everything('ALL_AIOBJS', 'Stands for every element that the AI model knows.'),
        ],
      ),
      ...models.map(({ pythonClass, elements }) =>
        apiClass(
          `|${pythonClass}`,
          'The elements that one AI model knows.',
          {},
          elements.map(([, python]) => field(`|${python}`, 'count', help(python), { isStatic: true })),
        ),
      ),
    ],
  };
}
