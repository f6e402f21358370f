/**
 * Writes the example projects and their pictures into webapp/public/static/sample_files: `node tools/examples.mjs`. With
 * `--check` it writes nothing, and fails where a file differs from what it would write.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { isDeepStrictEqual } from 'node:util';
import { textsOf } from './examples/blocks.mjs';
import { flennPictures, sarvikPictures } from './examples/cameraRobotPictures.mjs';
import { cameraRobotExamples } from './examples/cameraRobots.mjs';
import { controllerExamples, controllerPictures } from './examples/controllers.mjs';
import { pelloExamples } from './examples/pello.mjs';
import { pelloPictures } from './examples/pelloPictures.mjs';
import { pictures } from './examples/pictures.mjs';
import { examples } from './examples/programs.mjs';
import { wendalExamples, wendalPictures } from './examples/wendal.mjs';
import { run, tool } from './prepare.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const folder = 'static/sample_files';
/**
 * A missing file reads as empty text, and as an empty object below, so a first run needs no files
 * to start from.
 */
const read = (path) => (existsSync(root + path) ? readFileSync(root + path, 'utf8') : '');
const readJSON = (path) => JSON.parse(read(path) || '{}');
const isCheck = process.argv.includes('--check');

/**
 * Leaves a file with the same text untouched. A check only sets the exit code and goes on, so one
 * run reports all files that differ.
 */
function write(path, text) {
  if (read(path) === text) return;
  if (!isCheck) return writeFileSync(root + path, text);
  console.error(`${path} is not what tools/examples makes of it.`);
  process.exitCode = 1;
}

/**
 * Compares values, not text, because the formatter lays the file out differently from
 * JSON.stringify. The round trip through JSON drops undefined properties, which would otherwise
 * count as a difference from the file.
 */
function writeJSON(path, value) {
  if (isDeepStrictEqual(readJSON(path), JSON.parse(JSON.stringify(value)))) return;
  write(path, `${JSON.stringify(value, null, 2)}\n`);
  if (!isCheck) run(tool('biome'), ['format', '--write', path]);
}

/**
 * Examples that watch nothing may leave the list out.
 */
const ids = (variables = []) => variables.map(({ shown }) => shown);

/** The file layout has stayed the same since this program version. */
const layout = '4.60.0';
/**
 * Keeps what stands before the first hyphen, so 1.2.0-beta gives 1.2.0. It goes into the project
 * file of each example: after a change of version the check fails until the examples are written
 * again.
 */
const appVersion = readJSON('src/version.json').version.split('-')[0];

const blocksProject = ({ program, watch, watchLists }) => ({
  mode: 'Blocks',
  rerozIonfig: [],
  workspace: program,
  monitorList: { sensorList: [], variableList: ids(watch), complexVarList: ids(watchLists) },
});

/** `lists` has the examples for each kind of project. Their names and descriptions go into `textFile`, beside its other texts. */
function writeExamples(platform, textFile, lists, drawings) {
  const dataFile = `webapp/public/${folder}/sampleFilesData${platform}.json`;
  // The examples of virtual robots stand in the same file, and are written by playgroundExamples.mjs.
  const former = readJSON(dataFile);
  // The texts of the examples as the data file still has them. It must be read before that file is
  // written, for only the comparison with the new texts shows which ones have gone.
  const formerTexts = textsOf(Object.keys(lists).flatMap((kind) => former[kind] ?? []));
  for (const [name, picture] of Object.entries(drawings)) {
    write(`webapp/public/${folder}/${name}.svg`, picture);
  }
  // Stops before the data and texts are written, so that no example points to a picture that does
  // not exist.
  const undrawn = Object.values(lists)
    .flat()
    .find(({ picture }) => !drawings[picture]);
  if (undrawn) throw new Error(`"${undrawn.name}" has no picture "${undrawn.picture}" in tools/examples.`);
  // Turns an example into its entry in the data file. The first category is the main one, the
  // others become the secondary filter. The rest of the project is spread last, so it can override
  // the defaults, such as the hardware target.
  const record = ({
    name,
    description,
    picture,
    categories: [main, ...others],
    file: { mode, ...rest },
  }) => ({
    name,
    description,
    image: `${folder}/${picture}.svg`,
    filter_primary: main,
    filter_secondary: others,
    file: {
      mode,
      platform,
      fileFormat: layout,
      appVersion,
      minVersion: layout,
      hardwareTarget: 'brain',
      ...rest,
    },
  });
  // Such an example keeps its plain file and gets two more, which differ in the brain generation
  // alone.
  const withGenerations = ({ hasGenerations, ...example }) => {
    const made = record(example);
    if (!hasGenerations) return made;
    const of = (targetBrainGen) => ({ ...made.file, targetBrainGen });
    return { ...made, files: { gen1: of('First'), gen2: of('Second') } };
  };
  // Kinds that are not in the lists keep their former entries; a kind that is given is replaced as
  // a whole.
  writeJSON(dataFile, {
    ...former,
    ...Object.fromEntries(Object.entries(lists).map(([kind, list]) => [kind, list.map(withGenerations)])),
  });

  const texts = textsOf(Object.values(lists).flat());
  // Drops a text only if a former example had it and no present one does. After a renaming the old
  // name goes, while texts that came from elsewhere stay. That matters where several platforms
  // write into one file, as with brainExamples.json.
  const kept = Object.entries(readJSON(textFile)).filter(([key]) => key in texts || !(key in formerTexts));
  writeJSON(textFile, { ...Object.fromEntries(kept), ...texts });
}

writeExamples(
  'Dibbit',
  'webapp/locales/en/examples.json',
  { blocks: examples.map((example) => ({ ...example, file: blocksProject(example) })) },
  pictures,
);
writeExamples('Pello', 'webapp/locales/en/lines/pello.json', pelloExamples(), pelloPictures);
for (const [platform, drawings] of Object.entries({ Sarvik: sarvikPictures, Flenn: flennPictures })) {
  const line = platform.toLowerCase();
  // The Python text of the line's default project is handed to the examples.
  const { textContent } = readJSON(`src/FileSys/DefaultProjects/${line}/python.json`);
  writeExamples(
    platform,
    'webapp/locales/en/lines/cameraRobots.json',
    cameraRobotExamples(line, textContent),
    drawings,
  );
}
writeExamples('Wendal', 'webapp/locales/en/lines/arm.json', wendalExamples, wendalPictures);
for (const platform of ['Kelda', 'Torra', 'Mibo']) {
  const line = platform.toLowerCase();
  // Handed over as a function, so that controllerExamples asks for the default project of a kind
  // by its name.
  const standard = (kind) => readJSON(`src/FileSys/DefaultProjects/${line}/${kind}.json`);
  writeExamples(
    platform,
    'webapp/locales/en/lines/brainExamples.json',
    controllerExamples(line, standard),
    controllerPictures,
  );
}
