/**
 * Cuts a build for a quick start. The page begins with its texts, goes on with the program, its blocks and the project that a
 * first visitor sees, and ends with the panels around them. Few large files are there sooner than many small ones. Each takes
 * along all that it needs itself.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, relative, resolve, sep } from 'node:path';
import { runnerImport } from 'vite';
import { root } from './prepare.mjs';

/** Stands for whatever a module may hold. */
const anything = new Proxy(() => {}, {
  get: (_, key) => (key === 'then' ? undefined : anything),
  apply: () => anything,
});

/** What the line's description names: its texts, the modules that the first screen waits for, and those that complete it. */
async function readDescription(line) {
  const named = new Set();
  globalThis.nameModule = (path) => {
    named.add(path);
    return anything;
  };
  /** The description's loaders run, but where they would load a module they only name it. */
  const modulesOf = async (loaders) => {
    named.clear();
    for (const load of loaders) await load?.();
    return [...named];
  };
  const nameModules = {
    name: 'name-modules',
    enforce: 'pre',
    transform: (code, id) =>
      code.replaceAll(
        /\bimport\(\s*'([^']+)'\s*\)/g,
        (_, path) => `nameModule(${JSON.stringify(resolve(dirname(id), path))})`,
      ),
  };
  const options = { root, configFile: false, plugins: [nameModules] };
  const { module } = await runnerImport(`${root}src/lines/${line}.ts`, options);

  const { texts, joins = [], follows = [], beside, platform, robots } = module.default;
  const { panels, runner, monitor, hasLiveValues } = robots.brain;
  const ofRobots = Object.values(robots).flatMap(({ blocks, devices }) => [blocks, devices]);
  const firstRunner = runner?.({ mode: 'Blocks', targetMode: 'Physical' }).load;
  return {
    texts,
    program: await modulesOf([...joins, ...ofRobots]),
    panels: await modulesOf([
      ...[panels.robot, panels.toolbar, platform.page, firstRunner],
      ...(hasLiveValues ? [] : [monitor]),
      ...follows,
      beside,
    ]),
    hasText: Object.values(robots).some(({ text }) => text),
  };
}

/** For a group of modules, each given without its ending; a folder stands for its index. */
const isOneOf = (modules) => (id) =>
  modules.some((module) => id.startsWith(`${module}.`) || id.startsWith(`${module}/index.`));

function groupsOf(line, { texts, program, panels, hasText }) {
  const ownName = line.charAt(0).toUpperCase() + line.slice(1);
  const ofProgram = [
    'src/index',
    'src/FileSys/FileSystem/FileSystemAccess',
    'node_modules/idb/build',
    `src/FileSys/DefaultProjects/${line}/blocks`,
    `src/FileSys/DefaultProjects/${line}/robots`,
    `packages/robot-config/${ownName}/${ownName}DeviceTypes`,
    ...(hasText ? ['src/texteditor/join'] : []),
  ];
  const ofPanels = [
    'src/layout/completeWindow',
    // Robots on a cable are looked for through the browser's ports.
    ...(panels.includes(`${root}src/HardwareInterface/HWInterface`)
      ? ['src/HardwareInterface/ORVANESerial/OrvaneWebSerial']
      : []),
  ];
  const ofDevices = ['src/layout/devices/devicesPanel', 'packages/robot-config/UI_wizard/RerozIonfigWizard'];
  const nameTexts = (id) => {
    if (texts.length > 0 && id.endsWith('/src/lineTexts.ts')) return 'texts-en';
    const [, ofLibrary] = /\/blockly\/msg\/(.+)\.m?js$/.exec(id) ?? [];
    if (ofLibrary && ofLibrary !== 'en') return `texts-${ofLibrary === 'zh-hans' ? 'zh-CN' : ofLibrary}`;
    const path = relative(root, id).replaceAll(sep, '/');
    const [, language, own] = /^webapp\/locales\/([^/]+)\/(?:lines\/(.+)\.json)?/.exec(path) ?? [];
    return language && (!own || texts.includes(own)) ? `texts-${language}` : null;
  };
  return [
    { name: 'start', tags: ['$initial'], priority: 4 },
    { name: nameTexts, priority: 3 },
    { name: 'program', test: isOneOf([...program, ...ofProgram.map((path) => root + path)]), priority: 2 },
    { name: 'panels', test: isOneOf([...panels, ...ofPanels.map((path) => root + path)]), priority: 1 },
    // The first press on Devices waits for one file, and not for many in turn.
    { name: 'devices', test: isOneOf(ofDevices.map((path) => root + path)) },
  ];
}

/** What the page says before the program is there, by the first letters of each language's code. */
function firstWords() {
  const folder = `${root}webapp/locales`;
  const codes = readdirSync(folder).filter((name) => !name.includes('.'));
  const textsOf = (code, file) => JSON.parse(readFileSync(`${folder}/${code}/${file}.json`, 'utf8'));
  const inAll = (wordsOf) => Object.fromEntries(codes.map((code) => [code.split('-')[0], wordsOf(code)]));
  return {
    words: inAll((code) => textsOf(code, 'dialogs').Loading),
    lost: inAll((code) => {
      const { 'start.notLoaded': title, 'start.checkInternet': advice } = textsOf(code, 'shell');
      return `${title}${code.startsWith('zh') ? '。' : '. '}${advice}`;
    }),
    old: inAll((code) => textsOf(code, 'shell')['start.oldBrowser']),
  };
}

const allTexts = /'([^']+\/lines\/)\*\.json'/;

/** The list of single lines' texts is long, and a line asks only for its own. */
const ownTexts = (describe) => ({
  name: 'own-texts',
  apply: 'build',
  enforce: 'pre',
  transform: {
    filter: { id: `${root}src/lineTexts.ts` },
    async handler(code) {
      const { texts } = await describe();
      const own = code.replace(allTexts, (_, folder) =>
        JSON.stringify(texts.map((name) => `${folder}${name}.json`)),
      );
      if (own === code) throw new Error("The lines' texts are gathered in another way than before.");
      return own;
    },
  },
});

const planFiles = (line, describe) => ({
  name: 'first-files',
  apply: 'build',
  config: async () => ({
    build: {
      rolldownOptions: { output: { codeSplitting: { groups: groupsOf(line, await describe()) } } },
    },
  }),
  /**
   * Names the program's files on the page, so that the browser fetches and reads them while texts and settings arrive. The page
   * says how much of them has come.
   */
  transformIndexHtml(html, { bundle = {} }) {
    const files = Object.values(bundle);
    const named = files.filter(({ fileName }) => /\/(program|texts-en)-[^/]+$/.test(fileName));
    const first = [...named, ...files.filter(({ fileName }) => html.includes(fileName))];
    const sizes = first.map(({ fileName, code, source }) => [basename(fileName), (code ?? source).length]);
    const given = JSON.stringify({ ...firstWords(), sizes: Object.fromEntries(sizes) });
    return {
      html: html.replace('{}</script>', () => `${given}</script>`),
      tags: named.map(({ type, fileName }) => ({
        tag: 'link',
        attrs: {
          rel: type === 'chunk' ? 'modulepreload' : 'stylesheet',
          crossorigin: true,
          href: `./${fileName}`,
        },
        injectTo: 'head',
      })),
    };
  },
});

export function firstFiles(line) {
  let description;
  const describe = () => (description ??= readDescription(line));
  return [ownTexts(describe), planFiles(line, describe)];
}
