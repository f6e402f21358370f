// @vitest-environment jsdom
import { startPresses } from '@pelmora/basics';
import { expect, test, vi } from 'vitest';
import { press } from '../../../tests/hand';
import type { Frame, Scene } from '../scene';
import { Controls } from './Controls';

/**
 * Read at each translation, so a test can switch it and then retranslate. It stays switched for
 * the tests that follow.
 */
let language = 'en';

/**
 * Gives controls that already show an outcome. The scene has maze rules and no playgroundId, so
 * the tools are reset, camera, maze and picture.
 */
function openControls(hasScoreService: boolean): Controls {
  const controls = new Controls({
    scene: { rules: 'maze' } as Scene,
    translate: (key) => `${language} ${key}`,
    hasCertificates: false,
    hasScoreService,
    control() {},
    onMessage() {},
    nextCamera: () => 'top' as never,
    clearPicture() {},
    picture: () => '',
  });
  controls.show({ stats: [], outcome: { title: 'won', isSuccess: true, stats: [] } } as unknown as Frame);
  return controls;
}

test('a score that cannot get through is told of only where scores are sent in', () => {
  // The same failed answer goes to both; without a score service it is dropped before any text is
  // written.
  const said = [true, false].map((hasScoreService) => {
    const controls = openControls(hasScoreService);
    const data = { reached_server: false, submitted: false };
    controls.showAnswer({ type: 'simulator_action', action: 'response_skills_score', data });
    return controls.root.textContent?.includes('engine.scoreNotSent');
  });
  expect(said).toEqual([true, false]);
});

test('an outcome that was closed stays closed when the language changes, and an open one stays', () => {
  const controls = openControls(false);
  const heading = () => controls.root.querySelector('h2')?.textContent;
  language = 'de';
  controls.retranslate();
  expect(heading()).toBe('de won');
  [...controls.root.querySelectorAll('button')]
    .find((each) => each.textContent === 'de engine.close')
    ?.click();
  // The closed outcome is still remembered by the controls, so only the empty notice keeps it from
  // coming back here.
  controls.retranslate();
  expect(heading()).toBeUndefined();
});

test('the keyboard stays in the playground when the outcome under it goes', () => {
  const controls = openControls(false);
  // Focus works only on elements that are in the document.
  document.body.append(controls.root);
  controls.root.querySelector<HTMLElement>('.engine_notice .is_main')?.focus();
  controls.show({ stats: [], outcome: null } as unknown as Frame);
  // Matches the end of the title only, so the language does not matter.
  expect(document.activeElement?.getAttribute('title')).toMatch(/engine\.reset$/);
});

startPresses();
test('a double click on the button of a panel leaves it open, and the next click closes it', () => {
  vi.useFakeTimers();
  const { root } = openControls(false);
  const opener = root.querySelector('.engine_tool:last-child')!;
  document.body.append(root);
  // The clock moves on by 300 ms before each press, which sets the three apart. One click opens
  // the panel, a double click must not count as open and close, and one more click closes it.
  const isOpenAfter = (clicks: number) => {
    vi.advanceTimersByTime(300);
    press(opener, { clicks });
    return root.querySelector('[role="dialog"]') !== null;
  };
  expect([1, 2, 1].map(isOpenAfter)).toEqual([true, true, false]);
});
