/*
 * Passes typed lines to a fake port and checks both outcomes: a connected port gets the plain text
 * plus a carriage return, any other state sends and echoes nothing.
 */
import { expect, test, vi } from 'vitest';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { sendUserData } from './userInput';

const { Connected, Connecting } = DeviceConnectionState;

// A null in the last column means that the line is refused.
test.each([
  ['say(“it’s – fine”)', Connected, 'say("it\'s - fine")'],
  ['print(1)', Connecting, null],
])('%s', (typed, state, sent) => {
  const sendDataUserPort = vi.fn(async () => {});
  const setLastInputText = vi.fn();
  const isSent = sendUserData(
    typed,
    { getConnectionStateUserPort: () => state, sendDataUserPort },
    { setLastInputText },
  );
  expect(isSent).toBe(sent !== null);
  expect(sendDataUserPort.mock.calls).toEqual(sent === null ? [] : [[`${sent}\r`]]);
  expect(setLastInputText.mock.calls).toEqual(sent === null ? [] : [[sent]]);
});
