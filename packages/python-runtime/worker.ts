/** The script of the Python worker. */
import { loadPythonRuntime } from './runtime';
import { servePython } from './serve';

/** Ways to the network, to what the site has stored, and to devices. No full sandbox: `import()` cannot be taken away. */
const givenUp = {
  scope: [
    'fetch',
    'XMLHttpRequest',
    'WebSocket',
    'WebSocketStream',
    'WebTransport',
    'EventSource',
    'BroadcastChannel',
    'Worker',
    'importScripts',
    'indexedDB',
    'caches',
    'webkitRequestFileSystem',
    'webkitRequestFileSystemSync',
  ],
  navigator: ['storage', 'storageBuckets', 'locks', 'serviceWorker', 'usb', 'serial', 'hid'],
};

function remove(owner: object, names: string[]): void {
  for (let level: object | null = owner; level; level = Object.getPrototypeOf(level)) {
    for (const name of names) Reflect.deleteProperty(level, name);
  }
}

const take = servePython(
  (message) => self.postMessage(message),
  async (files) => {
    const runtime = await loadPythonRuntime(files);
    // A stranger's project has no business with the user's other projects.
    remove(self, givenUp.scope);
    remove(self.navigator, givenUp.navigator);
    return runtime;
  },
);
self.onmessage = ({ data }) => take(data);
