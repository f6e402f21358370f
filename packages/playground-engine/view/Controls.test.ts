// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { Frame, Scene } from '../scene';
import { Controls } from './Controls';

test('an outcome that was closed stays closed when the language changes, and an open one stays', () => {
  let language = 'en';
  const controls = new Controls({
    scene: { rules: 'maze' } as Scene,
    translate: (key) => `${language} ${key}`,
    hasCertificates: false,
    control() {},
    onMessage() {},
    nextCamera: () => 'top' as never,
    clearPicture() {},
    picture: () => '',
  });
  const heading = () => controls.root.querySelector('h2')?.textContent;
  controls.show({ stats: [], outcome: { title: 'won', isSuccess: true, stats: [] } } as unknown as Frame);
  language = 'de';
  controls.retranslate();
  expect(heading()).toBe('de won');
  [...controls.root.querySelectorAll('button')]
    .find((each) => each.textContent === 'de engine.close')
    ?.click();
  controls.retranslate();
  expect(heading()).toBeUndefined();
});
