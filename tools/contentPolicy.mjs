/**
 * What a page may load and ask. A stranger's program runs in a page's worker; what a pupil types and what sensors say reaches
 * nobody but the services that are set. A header has to say so: nothing within a page speaks for its workers.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { runnerImport } from 'vite';
import { root } from './prepare.mjs';

const header = 'Content-Security-Policy';
const policyFile = 'content-security-policy.txt';

let reading;

/** What the page opens for its settings, and for those that the browser tests give it later. */
async function readServices() {
  reading ??= runnerImport(`${root}src/settings.ts`, { root, configFile: false });
  const { module } = await reading;
  const given = [
    readFileSync(`${root}webapp/public/settings.json`, 'utf8'),
    process.env.LATER_SERVICES || '{}',
  ];
  return given.map((text) => module.servicesOf(JSON.parse(text)));
}

const originsOf = (addresses) => [
  ...new Set(addresses.flatMap((address) => /^\w+:\/\/[^/]+/.exec(address)?.[0] ?? [])),
];

async function writePolicy(scripts) {
  const services = await readServices();
  return Object.entries({
    'default-src': ["'self'"],
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...scripts],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ["'self'", 'data:', 'blob:'],
    // People give their programs sounds by address.
    'media-src': ["'self'", 'data:', 'blob:', 'https:'],
    'font-src': ["'self'", 'data:', 'blob:'],
    'connect-src': ["'self'", 'data:', 'blob:', ...originsOf(services.flatMap(Object.values))],
    // `npm start` shows the program in a frame. There, Firefox asks this rule about each file that is saved.
    'frame-src': ["'self'", 'blob:', ...originsOf(services.map(({ helpSite }) => helpSite))],
    'worker-src': ["'self'", 'blob:'],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    // Learning platforms show the page in a frame, and it shows its playgrounds in one. Browsers then heed no `X-Frame-Options`.
    'frame-ancestors': ['*'],
  })
    .map((rule) => rule.flat().join(' '))
    .join('; ');
}

/** The scripts that stand in the pages of a build, by what they hold. */
const scriptsIn = (folder) =>
  readdirSync(folder)
    .filter((file) => file.endsWith('.html'))
    .flatMap((file) => [...readFileSync(`${folder}/${file}`, 'utf8').matchAll(/<script>(.*?)<\/script>/gs)])
    .map(([, text]) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`);

/** The header of a build, as its own file says it. */
export function policyOf(folder) {
  const line = readFileSync(`${folder}/${policyFile}`, 'utf8');
  return { [header]: line.slice(`${header}: `.length).trim() };
}

/**
 * The set-up of two servers: the header, compression, and pages that a browser asks for each time. In a page that is kept, the
 * names of another version's files are missing. Apache calls a page unchanged if it is older than the browser's: so it tells no date.
 */
const setUps = {
  'nginx.conf': (policy) => `gzip on;
gzip_types *;
gzip_comp_level 6;
set $keeping "";
if ($uri ~ \\.html$) { set $keeping no-cache; }
add_header Cache-Control $keeping;
add_header ${header} "${policy}";
`,
  '.htaccess': (policy) => `<IfModule mod_deflate.c>
SetOutputFilter DEFLATE
FileETag None
</IfModule>
<IfModule mod_headers.c>
Header set ${header} "${policy}"
<FilesMatch "\\.html$">
Header set Cache-Control no-cache
Header unset Last-Modified
</FilesMatch>
</IfModule>
`,
  // For all others.
  [policyFile]: (policy) => `${header}: ${policy}\n`,
};

export const contentPolicy = {
  name: 'content-policy',
  // Nothing is written for settings that cannot be read.
  async buildStart() {
    await readServices();
  },
  configureServer({ middlewares }) {
    middlewares.use((_request, response, next) => {
      // Scripts of the development server's own stand in its pages.
      writePolicy(["'unsafe-inline'"]).then((policy) => {
        response.setHeader(header, policy);
        next();
      }, next);
    });
  },
  configurePreviewServer({ config, middlewares }) {
    middlewares.use((_request, response, next) => {
      for (const [name, value] of Object.entries(policyOf(config.build.outDir)))
        response.setHeader(name, value);
      next();
    });
  },
  /** Beside the page, for whoever sets up the web server of a school. */
  writeBundle: {
    sequential: true,
    order: 'post',
    async handler({ dir }) {
      const policy = await writePolicy(scriptsIn(dir));
      for (const [file, write] of Object.entries(setUps)) writeFileSync(`${dir}/${file}`, write(policy));
    },
  },
};
