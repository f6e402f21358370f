/**
 * The two cameras. A snapshot finds objects, another block chooses one of them, and the reporters tell about that one.
 * People count the objects from 1, the program from 0.
 */
import { InvalidDeviceError } from '../../../codeGenErrors';
import { type CameraKind, cameraVariableNames } from '../../Blocks/developerVariables';
import { isPlaceholder } from '../../Core/placeholders';
import { seenValue, whole } from '../python/values';
import { fieldOf, type Order } from '../rows';
import { configOf, getAIVision, getVision } from './devices';
import { type DeviceRow, does, group, reads } from './family';
import { MIBO, type Place, TWINS, type Word, type Words } from './place';

/**
 * The sensor as the field stores it, which the configuration is asked with. The `{VISION}` word is
 * the camera's name in the code instead.
 */
const sensorOf = ({ block }: Place) => fieldOf(block, 'VISION');

function cameraWords(kind: CameraKind, getCamera: Word): Words {
  const camera = (place: Place) => getCamera(place, 'VISION');
  return {
    VISION: getCamera,
    // C++ reads the objects from the camera itself. In Python the snapshot's result is kept in a
    // variable of its own, so the snapshot row and the reporters must both get its name from here.
    objects: (place) =>
      place.isPython ? cameraVariableNames.pythonObjects(kind, camera(place)) : `${camera(place)}.objects`,
    index: (place) =>
      place.isPython
        ? cameraVariableNames.pythonIndex(kind, camera(place))
        : cameraVariableNames.cppIndex(camera(place)),
    // The block's `tagID` is called `id` in both languages; other properties keep their names.
    property: ({ block }) => fieldOf(block, 'PROPERTY').replace('tagID', 'id'),
  };
}

const everyOfAKind = new Map([
  ['AprilTags', 'ALL_TAGS'],
  ['AI Classifications', 'ALL_AIOBJS'],
]);

/** A block without a usable signature leaves a remark and takes no picture. */
const snapshot = (kind: CameraKind) => (place: Place) => {
  // The result is still a template: `{VISION}`, `{SIGNATURE}` and `{objects}` are filled in later
  // from the row's words.
  const { block, line, isPython } = place;
  const isAI = kind === 'aiVision';
  const signature = fieldOf(block, 'SIGNATURE');
  const offered = configOf(line)[isAI ? 'getAIVisionSignatureOptions' : 'getVisionSignatureOptions'](
    sensorOf(place),
  );
  // A signature can be stored in a program and yet no longer be among those the sensor offers.
  // Code that named it would refer to nothing, so it is treated like an empty choice.
  if (isPlaceholder(signature) || !offered.some(([, name]) => name === signature))
    return `${isPython ? '#' : '//'} No ${isAI ? 'AI ' : ''}Vision Sensor signature selected`;
  // Only the AI camera has these collective choices. "AprilTags" gives `aivision::ALL_TAGS` in C++
  // and `AiVision.ALL_TAGS` in Python, without the camera's name in front.
  const every = isAI && everyOfAKind.get(signature);
  const sought = every ? `${isPython ? 'AiVision.' : 'aivision::'}${every}` : '{VISION}__{SIGNATURE}';
  return isPython ? `{objects} = {VISION}.take_snapshot(${sought})` : `{VISION}.takeSnapshot(${sought});`;
};

const element: Word = (place) => {
  const config = configOf(place.line);
  const language = place.isPython ? 'python' : 'cpp';
  const code = config.getSelectedGameElementCode(
    fieldOf(place.block, 'OBJECTNAME'),
    language,
    sensorOf(place),
  );
  // An element without code ends the generation with an error, unlike a missing signature, because
  // a comparison can't be replaced by a remark.
  if (!code) throw new InvalidDeviceError('invalid game element option');
  return place.isPython ? `${config.getAIModelClass(sensorOf(place))}.${code}` : code;
};

/**
 * The same reporter can end in different operators, so each language names its own order. The
 * count is a member access in C++ but a conditional in Python, which needs brackets inside a
 * larger expression.
 */
const byLanguage =
  (cpp: Order, python: Order) =>
  ({ isPython }: Place): Order =>
    isPython ? python : cpp;

/**
 * In C++ the value stands alone within the brackets of `static_cast`, so a loose order is enough.
 * In Python it may stand next to `- 1` or `==` and must bind at least as tightly as a sum. An
 * empty socket counts as 0.
 */
const chosenNumber: Word = (place) =>
  place.generator.valueToCode(
    place.block,
    'VALUE',
    place.generator.order(byLanguage('ASSIGNMENT', 'ADDITIVE')(place)),
  ) || '0';

type Types = Record<'snapshot' | 'setIndex' | 'count' | 'exists' | 'object', string>;

const seen: Word = ({ isPython }) => (isPython ? seenValue() : '');

/**
 * The chosen number is made whole before 1 is taken off: 3.7 becomes 3 and selects index 2. In
 * Python the count and the check first ask whether there are objects at all, since `len` fails on
 * None.
 */
const cameraRowsOf = (kind: CameraKind, types: Types): DeviceRow[] => [
  does(types.snapshot, snapshot(kind), snapshot(kind)),
  does(types.setIndex, '{index} = static_cast<int>({VALUE}) - 1;', '{index} = {VALUE} - 1', {
    words: { VALUE: (place) => (place.isPython ? whole : String)(chosenNumber(place, '')) },
  }),
  reads(types.count, '{VISION}.objectCount', 'len({objects}) if {objects} else 0', {
    order: byLanguage('MEMBER', 'CONDITIONAL'),
  }),
  reads(types.exists, '{VISION}.objectCount > 0', '{objects} and len({objects}) > 0', {
    order: byLanguage('RELATIONAL', 'LOGICAL_AND'),
  }),
  reads(types.object, '{objects}[{index}].{property}', '{seen}({objects}, {index}, "{property}")', {
    words: { seen },
  }),
];

/**
 * The block types are put together from these parts: "aivision" and "get_data" give
 * `aivision_get_data`. They must match the types of the defined blocks exactly. The two
 * comparisons at the end exist for the AI camera only.
 */
const aiVisionRows = (beginning: string, snapshotType: string, setIndex: string): DeviceRow[] =>
  group({ words: cameraWords('aiVision', getAIVision) }, [
    ...cameraRowsOf('aiVision', {
      snapshot: `${beginning}_${snapshotType}`,
      setIndex: `${beginning}_${setIndex}`,
      count: `${beginning}_object_count`,
      exists: `${beginning}_object_exists`,
      object: `${beginning}_object`,
    }),
    reads(
      `${beginning}_game_element_is`,
      '{objects}[{index}].id == {element}',
      '{seen}({objects}, {index}, "id", None) == {element}',
      {
        words: { element, seen },
        order: 'RELATIONAL',
      },
    ),
    reads(
      `${beginning}_detected_apriltag_is`,
      '{objects}[{index}].id == static_cast<int>({VALUE})',
      '{seen}({objects}, {index}, "id", None) == {VALUE}',
      { words: { VALUE: chosenNumber, seen }, order: 'RELATIONAL' },
    ),
  ]);

/**
 * The AI camera's rows come twice because the two product lines name their blocks differently.
 * Each set is limited to its own lines, while the plain vision rows carry no such limit.
 */
export const cameraRows = [
  ...group(
    { words: cameraWords('vision', getVision) },
    cameraRowsOf('vision', {
      snapshot: 'sensing_snapshot',
      setIndex: 'sensing_set_vision_object_index',
      count: 'sensing_object_count',
      exists: 'sensing_object_exists',
      object: 'sensing_vision_object',
    }),
  ),
  ...group({ lines: TWINS }, aiVisionRows('sensing_aivision', 'snapshot', 'set_vision_object_index')),
  ...group({ lines: MIBO }, aiVisionRows('aivision', 'get_data', 'set_object_index')),
];
