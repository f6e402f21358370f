/** Writes the example projects and their pictures into webapp/public/static/sample_files: `node tools/examples.mjs`. */
import { readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { pictures } from './examples/pictures.mjs';
import { examples } from './examples/programs.mjs';
import { run, tool } from './prepare.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const folder = 'static/sample_files';
const writeJSON = (path, value) => writeFileSync(`${root}${path}`, `${JSON.stringify(value, null, 2)}\n`);
const readJSON = (path) => JSON.parse(readFileSync(`${root}${path}`, 'utf8'));

const ids = (variables = []) => variables.map(({ name }) => name);

/** The file layout has stayed the same since this program version. */
const layout = '4.60.0';
const appVersion = readJSON('src/version.json').version.split('-')[0];

const project = ({ program, watch, watchLists }) => ({
  mode: 'Blocks',
  platform: 'Dibbit',
  fileFormat: layout,
  appVersion,
  minVersion: layout,
  hardwareTarget: 'brain',
  rerozIonfig: [],
  workspace: program,
  monitorList: { sensorList: [], variableList: ids(watch), complexVarList: ids(watchLists) },
});

const dataFile = `webapp/public/${folder}/sampleFilesDataDibbit.json`;
const textsOf = (list) => list.flatMap(({ name, description }) => [name, description]);
const formerTexts = textsOf(readJSON(dataFile).blocks);

for (const [name, picture] of Object.entries(pictures)) {
  writeFileSync(`${root}webapp/public/${folder}/${name}.svg`, picture);
}
writeJSON(dataFile, {
  blocks: examples.map(({ name, description, picture, categories: [main, ...others], ...rest }) => ({
    name,
    description,
    image: `${folder}/${picture}.svg`,
    filter_primary: main,
    filter_secondary: others,
    file: project(rest),
  })),
});

const textFile = 'webapp/locales/en/examples.json';
const otherTexts = Object.entries(readJSON(textFile)).filter(([key]) => !formerTexts.includes(key));
writeJSON(textFile, Object.fromEntries([...otherTexts, ...textsOf(examples).map((text) => [text, text])]));
run(tool('biome'), ['format', '--write', `webapp/public/${folder}`, textFile]);
