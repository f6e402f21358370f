// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { switchLine } from '../../../tests/switchLine';

test.each(['kelda', 'sarvik', 'flenn'] as const)(
  "%s: the browser's list of ports is explained in words",
  { timeout: 60_000 },
  async (line) => {
    switchLine(line);
    const { serialPromptTexts } = await import('./connect');
    const texts = (['admin', 'user'] as const).flatMap((port) => serialPromptTexts(port, 'Brain'));
    expect(texts.filter((text) => /WebSerial|\{\{/.test(text))).toEqual([]);
  },
);
