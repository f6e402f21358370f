/**
 * Writes the pictures on blocks, and one picture of each Dibbit block for help texts, taken from the
 * blocks themselves: `node tools/pictures.mjs`. Run it after a change of blocks, their words or colours.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { createServer } from 'vite';
import { branchButtons, buttons, drawing, repeat, signs } from './glyphs.mjs';
import { ensureChromium, root } from './prepare.mjs';

const statics = `${root}webapp/public/static/`;
const white = '#ffffff';
const black = '#000000';

function write(path, content) {
  mkdirSync(`${statics}${path}`.replace(/[^/]+$/, ''), { recursive: true });
  writeFileSync(`${statics}${path}`, content);
}

/** Each glyph in the variants that its users name by theme. */
function writeGlyphs() {
  for (const [name, path] of Object.entries(signs)) {
    write(`img/ui_imgs/block_dropdowns/${name}-default.svg`, drawing(path, white, 3.2));
    write(`img/ui_imgs/block_dropdowns/${name}-hc.svg`, drawing(path, black, 3.2));
  }
  for (const [name, path] of Object.entries(buttons)) {
    write(`img/ui_imgs/${name}.svg`, drawing(path, white));
    for (const suffix of ['hc', '_DARK']) write(`img/ui_imgs/${name}${suffix}.svg`, drawing(path, black));
  }
  write('blockeditor/repeat.svg', drawing(repeat, white));
}

/** A sign on a light disc, at four times the size at which it is shown. */
async function writeBranchButtons(page) {
  await page.setViewportSize({ width: 128, height: 128 });
  for (const [name, path] of Object.entries(branchButtons)) {
    const disc = path && `<circle cx="12" cy="12" r="11" fill="${white}"/>`;
    await page.setContent(
      `<style>body { margin: 0 } svg { width: 128px; height: 128px; display: block }</style>${drawing(path, '#7a2c0a', 3).replace('<path', `${disc}<path`)}`,
    );
    write(`img/ui_imgs/${name}.png`, await page.screenshot({ omitBackground: true }));
  }
}

/** Runs in the page: draws every type of the palette with the values it comes with, or bare where the palette has none. */
async function drawBlocks(sources) {
  const load = (path) => import(/* @vite-ignore */ `${sources}${path}`);
  // Blocks are as wide as their words. The style sheet names the font that the workspace waits for.
  await load('../webapp/styles/theme.css');
  const { mountMainWorkspace } = await load('BlockEditor/mainWorkspace.ts');
  const { BlockEditor } = await load('BlockEditor/BlockEditorAccess.ts');
  const { getMainWorkspace } = await load('BlockEditor/BlockEditorController.ts');
  const { copyStack } = await load('BlockEditor/Core/stackPictures.ts');
  const { dibbitToolbox } = await load('BlockEditor/Blocks/Dibbit/Dibbit_Toolbox.ts');
  const { createBlockSet, loadBlockSets } = await load('BlockEditor/blockSet.ts');
  await loadBlockSets();
  createBlockSet();
  document.body.innerHTML = '<div id="editor" style="position: fixed; inset: 0"></div>';
  mountMainWorkspace(document.getElementById('editor'), { rtl: false });
  await document.fonts.ready;
  const workspace = getMainWorkspace();
  const offered = [...BlockEditor.Xml.textToDom(dibbitToolbox()).querySelectorAll('block')];
  const { addBlock: _, ...hooks } = BlockEditor.VariablesTyped;
  const { SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE, LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE } = BlockEditor;
  const variable = (name, type, size = {}) => {
    const made = workspace.getVariableMap().createVariable(name, type);
    made.setSize(size);
    return made;
  };
  const pictures = {};
  for (const type of Object.keys(BlockEditor.Blocks).filter((name) => /^dibbit_(?!.*toolbox)/.test(name))) {
    workspace.clear();
    const found = [...offered];
    for (const [hook, add] of Object.entries(hooks)) {
      if (/2DArray/.test(hook))
        add(found, variable('table', ARRAY2D_VARIABLE_TYPE, { arrayLength: 2, arrayWidth: 3 }));
      else if (/List/.test(hook)) add(found, variable('list', LIST_VARIABLE_TYPE, { arrayLength: 3 }));
      else if (/Bool/.test(hook)) add(found, variable('ready', BOOL_VARIABLE_TYPE));
      else add(found, variable('score', SCALAR_VARIABLE_TYPE));
    }
    const element = found.find((each) => each.getAttribute('type') === type);
    const block = BlockEditor.Xml.domToBlock(
      element ?? BlockEditor.Xml.textToDom(`<block type="${type}"/>`),
      workspace,
    );
    await new Promise((resolve) => setTimeout(resolve, 30));
    const picture = copyStack(block);
    // The reader's own font may be wider: the words keep their room.
    const words = block.getSvgRoot().querySelectorAll('text');
    picture.querySelectorAll('text').forEach((text, index) => {
      text.setAttribute('textLength', String(Math.round(words[index].getComputedTextLength() * 10) / 10));
      text.setAttribute('lengthAdjust', 'spacingAndGlyphs');
    });
    for (const image of picture.querySelectorAll('image')) {
      const address = image.getAttribute('href') ?? image.getAttribute('xlink:href');
      // A drop-down keeps an empty one for picture choices.
      if (!address) {
        image.remove();
        continue;
      }
      const drawn = new Uint8Array(await (await fetch(address)).arrayBuffer());
      const kind = address.endsWith('.png') ? 'png' : 'svg+xml';
      image.removeAttribute('xlink:href');
      image.setAttribute('href', `data:image/${kind};base64,${btoa(String.fromCharCode(...drawn))}`);
    }
    for (const part of picture.querySelectorAll('*')) {
      // Ids are made up anew each time, and what is the rule needs no words.
      for (const { name } of [...part.attributes])
        if (/^(id|data-id|role|tabindex|aria-.*)$/.test(name)) part.removeAttribute(name);
      const isText = part.nodeName === 'text';
      const kept =
        part.nodeName === 'g'
          ? /^display:none/
          : isText
            ? /^(fill|font|dom|display:none)/
            : /^(fill|stroke|display:none)/;
      const style = (part.getAttribute('style') ?? '')
        .split(';')
        .filter((rule) => kept.test(rule) && !/opacity:1$/.test(rule));
      if (style.length) part.setAttribute('style', style.join(';'));
      else part.removeAttribute('style');
    }
    pictures[type] = `${new XMLSerializer().serializeToString(picture)}\n`;
  }
  return pictures;
}

async function writeBlocks(page, address) {
  await page.setViewportSize({ width: 1366, height: 768 });
  await page.goto(address);
  const pictures = await page.evaluate(drawBlocks, `/@fs${root}src/`);
  rmSync(`${statics}img/blocks/blocks_media`, { recursive: true, force: true });
  for (const [type, picture] of Object.entries(pictures)) {
    write(`img/blocks/blocks_media/${type}.svg`, picture);
  }
  console.log(`${Object.keys(pictures).length} pictures of blocks`);
}

writeGlyphs();
const browser = await chromium.launch({ executablePath: ensureChromium() });
// A page that reloads while it is drawn would be half a page.
const server = await createServer({
  configFile: `${root}vite.config.ts`,
  cacheDir: `${root}node_modules/.vite-pictures`,
  server: { port: 5390, hmr: false, watch: null },
  optimizeDeps: { include: ['blockly/core', 'blockly/msg/en'], noDiscovery: true },
});
try {
  await server.listen();
  const page = await browser.newPage();
  await writeBranchButtons(page);
  await writeBlocks(page, server.resolvedUrls.local[0]);
} finally {
  await browser.close();
  await server.close();
}
