// @vitest-environment jsdom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { runControlPort } from '../../controls/toolbar';
import { monitorDataManager } from '../../MonitorSystem';
import { valueRow } from '../../MonitorSystem/rows';
import { createStore } from '../../store';
import { VariableMonitor } from './VariableMonitor';

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);

test('a value that is not known asks for a robot only while there is none', () => {
  const sensors = [valueRow('Timer', Number.NaN, 's', 'robot')];
  vi.spyOn(monitorDataManager, 'getData').mockReturnValue({ sensors, variables: [], complexVars: [] });
  const store = createStore({ isConnected: false });
  runControlPort.connect({ stop() {}, store });
  // Mounts and unmounts on each call, so the count belongs to the store's state at that moment and
  // nothing is left over from the call before.
  const hints = () => {
    const root = createRoot(document.body);
    act(() => root.render(<VariableMonitor isShowing />));
    const count = document.querySelectorAll('.monitor_hint').length;
    act(() => root.unmount());
    return count;
  };
  expect(hints()).toBe(1);
  store.set({ isConnected: true });
  expect(hints()).toBe(0);
});

test('a value that is added comes into sight; what the monitor opens with leaves it at its top', () => {
  // The tiles take their keys from the name. With distinct names React keeps the old elements when
  // another is put in front, and only the new one counts as added.
  const sensors = ['Timer', 'Heading'].map((label) => ({ ...valueRow(label, 1, 's', 'robot'), name: label }));
  vi.spyOn(monitorDataManager, 'getData').mockReturnValue({ sensors, variables: [], complexVars: [] });
  const seen: (string | null)[] = [];
  Element.prototype.scrollIntoView = function () {
    seen.push(this.querySelector('h4')!.textContent);
  };
  const root = createRoot(document.body);
  const draw = () => act(() => root.render(<VariableMonitor isShowing />));
  draw();
  // Changes the very array that the mocked getData returns, so the next drawing finds three
  // sensors.
  sensors.unshift({ ...valueRow('Battery', 1, 's', 'robot'), name: 'Battery' });
  draw();
  // Nothing is new in this drawing, so Battery must not be scrolled to a second time.
  draw();
  act(() => root.unmount());
  expect(seen).toEqual(['Battery']);
});
