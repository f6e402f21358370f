import { sayAside } from '../controls/aside';
import { i18n } from '../i18n';

/** Nobody waits longer in front of a window that says nothing. In milliseconds. */
const longestSilence = 1000;

/** A drive that is away can hold whoever touches it for minutes. Nobody waits longer for it than this. In milliseconds. */
export const longestWait = 25_000;

/** A stick, or a drive in the network, can take its time. Whoever waits for it is told so. */
export async function tellWhenSlow<Result>(work: Promise<Result>): Promise<Result> {
  let takeBack = () => {};
  const timer = setTimeout(() => {
    takeBack = sayAside(i18n.t('project.slowDisk'));
  }, longestSilence);
  try {
    return await work;
  } finally {
    clearTimeout(timer);
    takeBack();
  }
}
