// @vitest-environment jsdom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { runControlPort } from '../../controls/toolbar';
import { monitorDataManager } from '../../MonitorSystem';
import { valueRow } from '../../MonitorSystem/rows';
import { createStore } from '../../store';
import { VariableMonitor } from './VariableMonitor';

test('a value that is not known asks for a robot only while there is none', () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const sensors = [valueRow('Timer', Number.NaN, 's', 'robot')];
  vi.spyOn(monitorDataManager, 'getData').mockReturnValue({ sensors, variables: [], complexVars: [] });
  const store = createStore({ isConnected: false });
  runControlPort.connect({ stop() {}, store });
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
