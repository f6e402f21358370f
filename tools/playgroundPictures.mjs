/**
 * Photographs the playgrounds for their list, and what each example leaves behind in its own:
 * `node tools/playgroundPictures.mjs [name of a scene or a picture ...]`.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { createServer } from 'vite';
import { ensureChromium, root } from './prepare.mjs';

const wanted = process.argv.slice(2);
/**
 * Without arguments everything is photographed.
 */
const isWanted = (name) => wanted.length === 0 || wanted.includes(name);
/**
 * Joins the lists under all keys that end in "skills", such as blocksskills and pythonskills, into
 * one.
 */
const examplesOf = (line) =>
  Object.entries(
    JSON.parse(readFileSync(`${root}webapp/public/static/sample_files/sampleFilesData${line}.json`, 'utf8')),
  )
    .filter(([kind]) => kind.endsWith('skills'))
    .flatMap(([, list]) => list);

process.env.PRODUCT_LINE = 'lumora';
const server = await (
  await createServer({ configFile: `${root}vite.config.ts`, server: { hmr: false } })
).listen();
const browser = await chromium.launch({ executablePath: ensureChromium() });
const page = await browser.newPage({ viewport: { width: 1366, height: 768 } });
page.setDefaultTimeout(180_000);
// Runs before the page's own scripts, so they find these entries when they start.
await page.addInitScript(() =>
  Object.assign(localStorage, { pgversion: '99.0.0.0', HAS_VIEWED_TOUR: 'true' }),
);
await page.goto(server.resolvedUrls.local[0]);
await page.locator('#file_menu').waitFor();
// In the pictures' proportions.
await page.addStyleTag({
  content: `.lumora_window { --width: 642px !important; }
    .lumora_window iframe { flex: none !important; block-size: 400px !important; }`,
});
const source = (path) => `/@fs${root}src/${path}.ts`;
const modules = {
  projects: source('FileSys/ProjectManager'),
  simulator: source('SimWindow/SimWindowController'),
  scenes: source('Playgrounds/LumoraPlaygroundData'),
  programs: source('codeGen/virtualRobot'),
  runs: source('layout/toolbar/runs'),
};

/**
 * The base of each photographed project: fields that a scene or example brings replace those here.
 */
const empty = JSON.parse(readFileSync(`${root}src/FileSys/DefaultProjects/lumora/blocks.json`, 'utf8'));

/** Opens the project, runs it to its end if wanted, and answers the playground as a WebP picture. */
async function photograph(project, isRun) {
  // The function runs in the browser and sees nothing of this file's scope. What it needs comes in
  // through the array at the end, and the picture goes back as text.
  const picture = await page.evaluate(
    async ([paths, project, python, isRun]) => {
      const { projectManager } = await import(paths.projects);
      const { simWindowController: simulator } = await import(paths.simulator);
      const { runControl } = await import(paths.runs);
      // On a slow computer, what a playground shows is up to a second old.
      const pause = () => new Promise((resolve) => setTimeout(resolve, 1500));
      // The project is loaded before its playground opens, and nothing runs until that world is
      // ready.
      await projectManager.loadExampleProject(project);
      simulator.openSimulator();
      await simulator.pauseForWorldReady();
      await pause();
      // Python text runs whether or not isRun is set. The headers and constructors must precede
      // it, as it builds on them.
      if (python) {
        const { genPGHeaders, genPGConstructors } = await import(paths.programs);
        simulator.sendSetGeneratedCode('python', genPGHeaders() + genPGConstructors() + python);
        simulator.sendStartInterpreter();
        await new Promise((resolve) => simulator.on('onRunEnded', resolve));
      } else if (isRun) await runControl.play();
      // Pauses at least once, even when nothing ran, so that the playground shows its latest
      // state. Then it asks again after each pause until the run is idle.
      do await pause();
      while (runControl.store.get().phase !== 'idle');
      const image = Object.assign(new Image(), { src: await simulator.getWorldScreenshot() });
      // Drawn before it is decoded, the image would leave the canvas empty.
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width: 480, height: 300 });
      // Object.assign answers the context itself, so drawImage can follow directly. The 642 by 400
      // view has nearly the proportions of 480 by 300, so scaling hardly distorts it.
      Object.assign(canvas.getContext('2d'), { imageSmoothingQuality: 'high' }).drawImage(
        image,
        0,
        0,
        480,
        300,
      );
      return canvas.toDataURL('image/webp', 0.9);
    },
    // A text goes straight to the playground: the code editor is not in the picture.
    [modules, { ...empty, ...project, mode: 'Blocks' }, project.textContent, isRun],
  );
  // Only what follows the comma of a data URL is base64; before it stands the type.
  return Buffer.from(picture.split(',')[1], 'base64');
}

/**
 * Cuts the path after its last slash to get the folder, and creates that if needed.
 */
function keep(path, picture) {
  mkdirSync(`${root}webapp/public/${path.replace(/[^/]+$/, '')}`, { recursive: true });
  writeFileSync(`${root}webapp/public/${path}`, picture);
  console.log(path);
}

const scenes = await page.evaluate(async (path) => (await import(path)).getSceneList(), modules.scenes);
// No second argument here: the scene is shown as it opens, with no program run.
for (const { name, robot } of scenes.filter(({ name }) => isWanted(name))) {
  keep(`static/img/playgrounds/${name}.webp`, await photograph({ robotModel: robot, playground: name }));
}

// The simulator edition also runs Mibo's example, in the same playground.
const ofMibo = examplesOf('Mibo').map(({ image, file }) => ({
  image,
  file: { workspace: file.workspace, robotModel: `minster${file.tallyrunYear.slice(2)}` },
}));
/**
 * Examples may share a picture. The first one that names it is photographed, and later ones are
 * passed over.
 */
const done = new Set();
for (const { image, file } of [...examplesOf('PG'), ...ofMibo]) {
  // Compares the bare file name with the arguments: "playground/maze.webp" is wanted as "maze".
  if (!done.has(image) && isWanted(/(\w+)\.webp/.exec(image)[1])) keep(image, await photograph(file, true));
  done.add(image);
}
await browser.close();
await server.close();
