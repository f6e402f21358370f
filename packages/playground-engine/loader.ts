/** The engine's loader file: it fetches the scene, the drawing and the world, and joins them. */
import type { EngineCommand, EngineLoader, EngineMessage } from './protocol';
import type { FromWorld, ToWorld } from './scene';

/**
 * Resolves only once the worker has reported `loaded`. A failure before that stops the worker and
 * rejects the promise, so the caller learns of it there and not through `onError`.
 */
export const loadEngine: EngineLoader['loadEngine'] = async (options) => {
  const { dataUrl, codeUrl, frameworkUrl, devices, onProgress, onMessage, onError } = options;
  const worker = new Worker(codeUrl, { type: 'module' });
  const post = (message: ToWorld) => worker.postMessage(message);
  const broken = new Promise<never>((_resolve, reject) => {
    worker.onerror = (event) => reject(new Error(event.message || 'The world could not be loaded.'));
  });
  let progress = 0;
  // Each stage adds its share when it finishes: 0.1, 0.15, 0.35 and 0.3 make 0.9, and the closing
  // call of `onProgress` sets 1. Racing against `broken` lets a worker failure end the wait for a
  // stage that would otherwise never finish.
  const counted = async <T>(share: number, work: Promise<T>): Promise<T> => {
    const result = await Promise.race([work, broken]);
    progress += share;
    onProgress(progress);
    return result;
  };

  try {
    await counted(0.1, Promise.resolve());
    const [{ scenes }, { createView }] = await Promise.all([
      counted<typeof import('./scenes')>(0.15, import(/* @vite-ignore */ dataUrl)),
      counted<typeof import('./view')>(0.35, import(/* @vite-ignore */ frameworkUrl)),
    ]);
    const name = new URL(dataUrl, location.href).searchParams.get('scene') ?? '';
    const scene = scenes[name];
    if (!scene) throw new Error(`There is no scene "${name}".`);
    const view = createView({ ...options, scene, control: post });

    const loaded = new Promise<void>((resolve) => {
      const hear = (message: EngineMessage) => {
        if (message.kind === 'loaded') resolve();
        onMessage(message);
      };
      worker.onmessage = ({ data }: MessageEvent<FromWorld>) => {
        if ('message' in data) hear(data.message);
        else if ('setup' in data) view.setUp(data.setup);
        else {
          view.show(data.frame);
          // Another frame is asked for only after this one has been shown, so the requests keep to
          // the pace of drawing.
          post({ wantsFrame: true });
        }
      };
    });
    post({ scene, devices });
    await counted(0.3, loaded);
    // Nothing awaits `broken` from here on, so a later worker failure has to reach the page
    // through `onError`.
    broken.catch(onError);
    onProgress(1);

    return {
      surface: view.surface,
      send(command: EngineCommand) {
        // Only a page can read a picture, and only the view shows what became of a score.
        if ('type' in command && 'command' in command && command.command === 'image') {
          view.showPicture(command.data).catch(onError);
          // The world still hears of the command, but without the picture, which the view alone
          // handles.
          post({ command: { ...command, data: null } });
          return;
        }
        if ('action' in command) view.showAnswer(command);
        post({ command });
      },
      screenshot: view.screenshot,
      retranslate: view.retranslate,
      quit() {
        worker.terminate();
        view.remove();
      },
    };
  } catch (error) {
    worker.terminate();
    throw error;
  }
};
