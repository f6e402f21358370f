/**
 * Writes the example projects for virtual robots into webapp/public/static/sample_files: `node tools/playgroundExamples.mjs`.
 * Their pictures are made by tools/playgroundPictures.mjs.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'vite';
import { textsOf } from './examples/blocks.mjs';
import { kelda, lumora, mibo } from './examples/playgroundPrograms.mjs';
import { root, run, tool } from './prepare.mjs';

/**
 * A file that does not exist yet counts as an empty object, so addTo can create it.
 */
const readJSON = (path) => (existsSync(root + path) ? JSON.parse(readFileSync(root + path, 'utf8')) : {});
const written = [];
/**
 * Merges at the top level only: a field given here replaces the whole old value, and other keys in
 * the file stay.
 */
function addTo(path, fields) {
  writeFileSync(root + path, `${JSON.stringify({ ...readJSON(path), ...fields }, null, 2)}\n`);
  written.push(path);
}

// Set before the server is created, so that the config and the module load with this line.
process.env.PRODUCT_LINE = 'lumora';
const server = await createServer({
  configFile: `${root}vite.config.ts`,
  cacheDir: `${root}node_modules/.vite-examples`,
  server: { middlewareMode: true, ws: false },
  optimizeDeps: { noDiscovery: true, include: [] },
});
const { getSceneRobot } = await server.ssrLoadModule(`${root}src/Playgrounds/LumoraPlaygroundData.ts`);
await server.close();

/**
 * Two last characters of the scene give the year: a scene that ends in "23" becomes "2023". Lumora
 * takes its robot from the scene instead.
 */
function project(line, { scene, blocks, python, sensors = [] }) {
  const place =
    line === 'lumora'
      ? { robotModel: getSceneRobot(scene), playground: scene }
      : { tallyrunYear: `20${scene.slice(-2)}` };
  const content = blocks
    ? { workspace: blocks, monitorList: { sensorList: sensors, variableList: [], complexVarList: [] } }
    : { textContent: python };
  // Chosen by the same test as the content above, so blocks and Python each land in their own kind
  // of default project. Later spreads win over its fields.
  const standard = readJSON(`src/FileSys/DefaultProjects/${line}/${blocks ? 'blocks' : 'python'}.json`);
  return { ...standard, target: 'Virtual', ...place, ...content };
}

for (const [line, file, examples] of [
  ['lumora', 'PG', lumora],
  ['kelda', 'Kelda', kelda],
  ['mibo', 'Mibo', mibo],
]) {
  // The first category becomes the primary filter: ['a', 'b', 'c'] gives 'a' and ['b', 'c']. What
  // is not named here goes on to project().
  const listOf = (kind) =>
    examples
      .filter((example) => example[kind])
      .map(({ name, description, picture, categories: [main, ...others], ...rest }) => ({
        name,
        description,
        image: `static/sample_files/playground/${picture}.webp`,
        filter_primary: main,
        filter_secondary: others,
        file: project(line, rest),
      }));
  addTo(`webapp/public/static/sample_files/sampleFilesData${file}.json`, {
    blocksskills: listOf('blocks'),
    pythonskills: listOf('python'),
  });
}

addTo('webapp/locales/en/lines/playground.json', textsOf(lumora));
// Comes last, when the list of written files is complete.
run(tool('biome'), ['format', '--write', ...written]);
