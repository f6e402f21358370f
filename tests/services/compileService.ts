/**
 * A stand-in for the compile and lint service: JSON-RPC over a WebSocket. A real compiler reads the program against the
 * robot's header, so its messages are real. It builds no machine code: the image only names the program.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { keldaApi } from '@pelmora/robot-api/kelda';
import { miboApiOf } from '@pelmora/robot-api/mibo';
import { torraApi } from '@pelmora/robot-api/torra';
import { WebSocketServer } from 'ws';
import { checkCpp } from '../judges/cpp';

export interface ServiceRequest {
  platform: string;
  projectName: string;
  src: string;
  slot?: number;
}

const apis = { Kelda: keldaApi, Torra: torraApi, Mibo: miboApiOf('First'), Mibo2: miboApiOf('Second') };

/** A first-generation Mibo image begins with a header that says where in the brain's flash it belongs. */
function withMiboHeader(body: Buffer, slot: number): Buffer {
  const header = Buffer.alloc(64);
  const address = 0x2_0000 + slot * 0x8000;
  header.writeUInt32LE(address, 8);
  header.writeUInt32LE(address + header.length + body.length, 12);
  header.writeUInt32LE(address + header.length, 16);
  header.writeUInt8(slot + 1, 22);
  return Buffer.concat([header, body]);
}

export async function compile({ platform, projectName, src, slot = 0 }: ServiceRequest) {
  if (!Object.hasOwn(apis, platform)) throw new Error(`no compiler for ${platform}`);
  const { isSound, said } = await checkCpp(src, apis[platform as keyof typeof apis]);
  const messages = said.split('\n').filter(Boolean);
  if (!isSound) return { result: 2, messages };
  const body = Buffer.from(`${projectName}\0built for ${platform}`);
  return {
    result: 0,
    messages,
    image: (platform === 'Mibo' ? withMiboHeader(body, slot) : body).toString('base64'),
  };
}

/** Finds what no Python would run. */
async function lint({ src }: ServiceRequest) {
  const { Workspace, PositionEncoding } = await import('@astral-sh/ruff-wasm-nodejs');
  const found: { message: string; start_location: { row: number; column: number } }[] = new Workspace(
    { lint: { select: ['E9', 'PLE'] } },
    PositionEncoding.Utf16,
  ).check(src);
  const messages = found.map(
    ({ message, start_location: at }) => `line ${at.row}:${at.column - 1} - ${message}`,
  );
  return { result: 0, messages };
}

const methods = new Map<unknown, (request: ServiceRequest) => Promise<object>>([
  ['compile', compile],
  ['lint', lint],
]);

/** Answers at /compile of a server on this machine, and only to the page of that origin. Answers the requests so far. */
export function serveCompiles(
  server: Pick<Server, 'on'>,
  pageOrigin: () => string,
  hear: (call: string) => string = String,
): ServiceRequest[] {
  const requests: ServiceRequest[] = [];
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, connection, head) => {
    if (request.url !== '/compile') return;
    if (request.headers.origin !== pageOrigin()) return void connection.end('HTTP/1.1 403 Forbidden\r\n\r\n');
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('message', async (data) => {
        let id: unknown = null;
        try {
          const call = JSON.parse(hear(String(data)));
          id = call.id;
          const method = methods.get(call.method);
          if (call.jsonrpc !== '2.0' || !method) throw new Error('no such method');
          requests.push(call.params);
          socket.send(JSON.stringify({ jsonrpc: '2.0', id, result: await method(call.params) }));
        } catch (error) {
          socket.send(
            JSON.stringify({ jsonrpc: '2.0', id, error: { code: -32600, message: String(error) } }),
          );
        }
      });
    });
  });
  return requests;
}

/** The service on a free port of its own. */
export async function startCompileService(pageOrigin: string, hear?: (call: string) => string) {
  const server = createServer();
  const requests = serveCompiles(server, () => pageOrigin, hear);
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));
  const address = `http://localhost:${(server.address() as AddressInfo).port}/compile`;
  return { address, requests, close: () => void server.close() };
}
