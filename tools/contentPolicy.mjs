/**
 * What a page may load and ask. A stranger's program runs in a page's worker; what a pupil types and what sensors say reaches
 * nobody but the services that are set. A header has to say so: nothing within a page speaks for its workers.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';

const header = 'Content-Security-Policy';
const policyFile = 'content-security-policy.txt';

const originsOf = (addresses) =>
  [addresses].flat().flatMap((address) => /^(?:https?|wss?):\/\/[^/]+/.exec(address)?.[0] ?? []);

const write = (scripts, services) =>
  Object.entries({
    'default-src': ["'self'"],
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...scripts],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ["'self'", 'data:', 'blob:'],
    // People give their programs sounds by address.
    'media-src': ["'self'", 'data:', 'blob:', 'https:'],
    'font-src': ["'self'", 'data:', 'blob:'],
    'connect-src': ["'self'", 'data:', 'blob:', ...new Set(Object.values(services).flatMap(originsOf))],
    // `npm start` shows the program in a frame. There, Firefox asks this rule about each file that is saved.
    'frame-src': ["'self'", 'blob:', ...originsOf(services.helpSite ?? '')],
    'worker-src': ["'self'", 'blob:'],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
  })
    .map((rule) => rule.flat().join(' '))
    .join('; ');

/** The policy of a build. `services` are addresses by their names in the settings. */
export function policyOf(folder, services) {
  const pages = readdirSync(folder).filter((file) => file.endsWith('.html'));
  const scripts = pages.flatMap((file) =>
    [...readFileSync(`${folder}/${file}`, 'utf8').matchAll(/<script>(.*?)<\/script>/gs)].map(
      ([, text]) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`,
    ),
  );
  return { [header]: write(scripts, services) };
}

const readServices = (folder) => JSON.parse(readFileSync(`${folder}/settings.json`, 'utf8'));

export const contentPolicy = {
  name: 'content-policy',
  configureServer({ config, middlewares }) {
    middlewares.use((_request, response, next) => {
      // Scripts of the development server's own stand in its pages.
      response.setHeader(header, write(["'unsafe-inline'"], readServices(config.publicDir)));
      next();
    });
  },
  configurePreviewServer({ config, middlewares }) {
    middlewares.use((_request, response, next) => {
      for (const [name, value] of Object.entries(policyOf(config.build.outDir, {})))
        response.setHeader(name, value);
      next();
    });
  },
  /** Beside the page, for whoever sets up the web server of a school. */
  writeBundle: {
    sequential: true,
    order: 'post',
    handler({ dir }) {
      const [[name, value]] = Object.entries(policyOf(dir, readServices(dir)));
      writeFileSync(`${dir}/${policyFile}`, `${name}: ${value}\n`);
    },
  },
};
