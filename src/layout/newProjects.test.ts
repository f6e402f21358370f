/*
 * Checks which text key `pythonObstacle` gives for a line, a host and WebAssembly support, with
 * the modules imported only after the mocks, as `vi.doMock` affects later imports alone.
 */
import { expect, test, vi } from 'vitest';
import { switchLine } from '../../tests/switchLine';

const oldSafari = { isSafari: true, safariVersion: '12.1' };
const tablet = { OSisiOS: true };

// The last row lacks WebAssembly on a tablet, so only the early return for downloaded programs can
// give undefined.
test.each([
  ['pello', oldSafari, true, 'Safari Old Version Error'],
  ['pello', tablet, true, undefined],
  ['pello', tablet, false, 'Not support Text Project on tablets'],
  ['lumora', tablet, false, 'Not support Lumora Text Project on tablets'],
  ['kelda', tablet, false, undefined],
] as const)('Python for %s on %o, WebAssembly %s: %s', async (line, host, hasWasm, obstacle) => {
  switchLine(line);
  vi.doMock('../platformInfo', async (real) => ({ ...(await real<object>()), ...host }));
  vi.doMock('../browserCheck', async (real) => ({ ...(await real<object>()), wasmSupported: () => hasWasm }));
  const { appState } = await import('../AppInfo');
  const { pythonObstacle } = await import('./newProjects');
  expect(pythonObstacle({ ...appState.getAppState(), mode: 'Text' })).toBe(obstacle);
});
