/** A desk with a stand-in controller on it, plugged into a browser or the desktop shell. */
import { StandInArm } from './arm';
import type { Brain, BrainOptions } from './brain';
import { type BrowserOptions, BrowserPorts } from './browserPorts';
import { ContentServer, contentServerAddress, type Release } from './contentServer';
import { DesktopPorts } from './desktopPorts';
import { Handheld, type HandheldOptions } from './handheld';
import { createBrain } from './kinds';

export interface DeskOptions extends BrainOptions, BrowserOptions {
  type?: Brain['type'];
  /** The cable leads to a handheld controller, and the brain is behind it. */
  handheld?: HandheldOptions;
  /** The ports are the desktop shell's. Its stand-in, if there is one, is installed first. */
  desktop?: boolean;
  unplugged?: boolean;
  /** The workcell's arm stands on the desk too, on a cable of its own. */
  arm?: BrainOptions & Pick<BrowserOptions, 'userPortFirst'>;
  /** What the content server offers. With any, a page's settings name that server. */
  releases?: Release[];
}

type Page = Pick<typeof globalThis, 'navigator' | 'fetch' | 'desktopAPI'>;

export function installDesk(page: Page, options: DeskOptions = {}) {
  const brain = createBrain(options);
  const handheld = options.handheld && new Handheld(brain, options.handheld);
  /** What the cable leads to. */
  const plugged = handheld ?? brain;
  if (options.unplugged) plugged.unplug();

  const browser = new BrowserPorts(options).install(page.navigator);
  const desktop = new DesktopPorts();
  if (options.desktop) {
    page.desktopAPI = Object.assign(page.desktopAPI ?? ({} as NonNullable<Page['desktopAPI']>), {
      serial: desktop.bridge,
    });
    desktop.attach(plugged);
    browser.attachLoader(plugged);
  } else browser.attach(plugged);

  const arm = options.arm && new StandInArm(options.arm);
  if (arm && options.desktop) desktop.attach(arm);
  else if (arm) browser.attach(arm, options.arm?.userPortFirst);

  const server = new ContentServer();
  const published = (options.releases ?? []).map((release) => server.publish(release));
  const fetchOwn = page.fetch.bind(globalThis);
  page.fetch = server.serve(async (input, init) => {
    const response = await fetchOwn(input, init);
    if (!options.releases || !String(input).endsWith('settings.json')) return response;
    return Response.json({ ...(await response.json()), contentServer: contentServerAddress });
  });
  return { brain, arm, handheld, plugged, browser, desktop, server, published };
}

export type Desk = ReturnType<typeof installDesk>;

declare global {
  interface Window {
    deskOptions?: DeskOptions;
    desk: Desk;
  }
}
