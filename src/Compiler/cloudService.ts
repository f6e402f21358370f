/** One JSON-RPC call over a WebSocket of its own: nothing is left open between two downloads. */
import { JSONRPCClient, type JSONRPCResponse } from 'json-rpc-2.0';
import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';
import { getLogger } from '../logger';
import { type CompilerAnswer, failedWith, isResultCode } from './types';

const log = getLogger('cloudService');
log.setHistoryLogger('CompilerInterface');

/**
 * Needs at least one character and whole groups of four: "AQID" passes, "AQI" does not.
 */
const isBase64 = (value: unknown): value is string =>
  typeof value === 'string' && value.length % 4 === 0 && /^[A-Za-z\d+/]+={0,2}$/.test(value);

function readAnswer(given: unknown): CompilerAnswer {
  // Object() turns null into an empty object, so such an answer reaches the check below instead of
  // failing while it is taken apart.
  const { result, messages, image } = Object(given) as Record<string, unknown>;
  if (!isResultCode(result) || !Array.isArray(messages))
    throw new TypeError('this is no answer of a compiler');
  // An image that is not base64 is left out, while the result and messages still count.
  return { result, messages: messages.map(String), ...(isBase64(image) && { image }) };
}

/** Ends with the service's answer, with the end of the connection, or after the time limit. Never fails. */
export async function callService(
  address: string,
  method: 'compile' | 'lint',
  request: object,
  limit: number,
): Promise<CompilerAnswer> {
  let socket: WebSocket | undefined;
  let timedOut = false;
  const client = new JSONRPCClient((call) => {
    socket = new WebSocket(address);
    // A socket that is still connecting cannot send, so the call waits for the opening.
    socket.onopen = () => socket?.send(JSON.stringify(call));
    // After an answer nothing is pending any more, so the close in the finally block rejects
    // nothing.
    socket.onclose = () => client.rejectAllPendingRequests('the connection has ended');
    socket.onerror = () => client.rejectAllPendingRequests('the service cannot be reached');
    socket.onmessage = ({ data }) => {
      try {
        client.receive(JSON.parse(String(data)) as JSONRPCResponse);
      } catch {
        client.rejectAllPendingRequests('the service does not speak JSON-RPC');
      }
    };
  });
  // Every failure ends in the same catch; this flag is what sets the time limit apart from a lost
  // connection there.
  const timer = setTimeout(() => {
    timedOut = true;
    client.rejectAllPendingRequests('no answer in time');
  }, limit);
  try {
    // readAnswer throws inside the try as well, so an answer of the wrong form also ends as
    // notReachable.
    return readAnswer(await client.request(method, request));
  } catch (error) {
    log.warn(method, 'failed:', error);
    return failedWith(timedOut ? CompilerResultCode.compilerTimeout : CompilerResultCode.notReachable);
  } finally {
    clearTimeout(timer);
    socket?.close();
  }
}
