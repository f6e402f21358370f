/*
 * Tests the compiler entry from end to end against a real WebSocket server on this computer, which
 * records each call and answers through a replaceable reply. Before each test the settings point
 * at that server and the mode is cloud; single tests then swap the reply, the linter address or
 * the mode. The desktop shell is replaced by a mock, and the recorded calls also prove when the
 * service was not asked.
 */
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { appState } from '../AppInfo';
import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';
import { applySettings, settings } from '../settings';
import { compiler } from '.';
import { compileLimit } from './types';

const { success, compilerError, compilerTimeout, notReachable, shellDisabled } = CompilerResultCode;

let server: WebSocketServer;
let calls: { method: string; params: object }[];
let reply: (socket: WebSocket, id: number) => void;
/**
 * The id of the call is sent back, since the JSON-RPC client matches an answer to its request by
 * it.
 */
const answerWith = (result: unknown) => (socket: WebSocket, id: number) =>
  socket.send(JSON.stringify({ jsonrpc: '2.0', id, result }));

beforeEach(async () => {
  calls = [];
  reply = answerWith({ result: 0, messages: [], image: 'AQID' });
  // Port 0 lets the system pick a free one, which is read back once the server is listening.
  server = new WebSocketServer({ port: 0, host: '127.0.0.1' });
  server.on('connection', (socket) =>
    socket.on('message', (data) => {
      const call = JSON.parse(String(data));
      calls.push(call);
      reply(socket, call.id);
    }),
  );
  await new Promise((resolve) => server.once('listening', resolve));
  applySettings({
    compilerService: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    linterService: '',
  });
  // The service code looks up the global WebSocket when it makes a call, so a stub set after the
  // imports still takes effect.
  vi.stubGlobal('WebSocket', WebSocket);
  await appState.setAppState({ compMode: 'cloud' });
});

afterEach(() => {
  server.close();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('sends a first-generation build with its slot, and hands back the image', async () => {
  expect(await compiler.compileMiboProgram('Claw', 'int main;', 2, true)).toEqual({
    result: success,
    messages: [],
    image: 'AQID',
  });
  // Matching the text rather than the object also pins the order of the fields.
  expect(JSON.stringify(calls[0]?.params)).toMatch(
    /^{"platform":"Mibo","appVersion":"[^"]+","sdkVersion":"20230818.11.00.00","slot":2,"projectName":"Claw","src":"int main;","radio":true}$/,
  );
});

it.each<[string, typeof reply, CompilerResultCode]>([
  ['errors', answerWith({ result: 2, messages: ['main.cpp:1:1: error: no'] }), compilerError],
  ['a line that is cut', (socket) => socket.terminate(), notReachable],
  ["a school's login page", (socket) => socket.send('<html>'), notReachable],
  ['an answer of another form', answerWith('ok'), notReachable],
])('a service that answers with %s', async (_, answer, result) => {
  // Replaced before the compile, as the server reads the variable only when a call arrives.
  reply = answer;
  expect((await compiler.compileTorraProgram('a', 'b'))?.result).toBe(result);
});

it('gives a silent service up', async () => {
  // Must come before the compile, so that the time limit is set on the fake clock. The reply then
  // moves that clock by the whole limit instead of answering.
  vi.useFakeTimers();
  reply = () => void vi.advanceTimersByTime(compileLimit);
  const answer = await compiler.compileKeldaProgram('a', 'b');
  expect([answer?.result, compiler.didTimeOut(answer)]).toEqual([compilerTimeout, true]);
});

it('lints only where there is a linter, and never with an SDK version', async () => {
  expect((await compiler.lintPythonProgram('a', 'x')).messages).toEqual([]);
  expect(calls).toEqual([]);
  // Until here the linter address is empty, so no call was made. Now both services share the test
  // server.
  settings.linterService = settings.compilerService;
  await compiler.lintMibo2PythonProgram('a', 'x');
  expect(calls).toMatchObject([{ method: 'lint', params: { platform: 'Mibo2', sdkVersion: '', src: 'x' } }]);
});

it("asks the desktop shell's compiler in the integrated mode, and nobody in an unknown one", async () => {
  // The output splits into "a", "b" and an empty last line, which is dropped; the bytes 1 and 2
  // become "AQI=".
  const compileCPP = vi
    .fn()
    .mockResolvedValueOnce({ result: 0, output: 'a\r\nb\n', image: Uint8Array.of(1, 2) });
  vi.stubGlobal('desktopAPI', { compiler: { compileCPP } });
  await appState.setAppState({ compMode: 'integrated' });
  expect(await compiler.compileMiboProgram('Claw', 'x', 1, false)).toEqual({
    result: success,
    messages: ['a', 'b'],
    image: 'AQI=',
  });
  expect(compileCPP).toHaveBeenCalledWith({
    platform: 'Mibo',
    slot: 1,
    projectName: 'Claw',
    cppCode: 'x',
    radioRequired: false,
  });
  // A rejection by the shell comes back as a result, not as an exception.
  compileCPP.mockRejectedValueOnce(new Error('EACCES'));
  expect((await compiler.compileKeldaArmProgram('a', 'b'))?.result).toBe(shellDisabled);

  // No compiler is filed under this mode, so the compile answers undefined and the server hears
  // nothing.
  await appState.setAppState({ compMode: 'local' as never });
  expect(await compiler.compileMibo2Program('a', 'b')).toBeUndefined();
  expect(calls).toEqual([]);
});
