/**
 * What `npm start` shows: the program, and beside it the desk with the stand-in robot. The program has a frame of its own: its
 * window is as wide as it thinks, and nothing lies on it. None of this is part of a build.
 */
import './desk.css';
import { say } from './texts';

/** Draws the page around the program's frame. Answers false inside that frame, where the program starts. */
export function showDesk(): boolean {
  // The simulator edition has its robots in its own window.
  if (window.parent !== window || import.meta.env.VITE_PRODUCT_LINE === 'lumora') return false;
  const frame = Object.assign(document.createElement('iframe'), { src: location.href, title: 'Pelmora' });
  frame.allow = 'camera; microphone; clipboard-read; clipboard-write; fullscreen';
  const desk = document.createElement('aside');
  document.body.className = 'demo_page';
  document.body.replaceChildren(frame, desk);
  return true;
}

/** From inside the frame. What lies there goes with the page that put it there. */
export function putOnDesk(card: HTMLElement): void {
  window.parent.document.querySelector('aside')?.append(card);
  addEventListener('pagehide', () => card.remove());
}

/** People change the program's language while it runs, and the size of the window. */
export function followProgram(): void {
  const [page, { lang, dir }] = [window.parent.document, document.documentElement];
  const { top = 80 } = document.querySelector('.main_panel')?.getBoundingClientRect() ?? {};
  page.documentElement.style.setProperty('--program-top', `${top}px`);
  if (page.documentElement.lang === lang) return;
  Object.assign(page.documentElement, { lang, dir });
  page.querySelector('aside')?.setAttribute('aria-label', say('desk'));
}
