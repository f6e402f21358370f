import { MODALCONTROL } from './index';

/** Settles once no dialog is shown: what the program says by itself never pushes aside what somebody is answering. */
export async function whenNoDialog(): Promise<void> {
  const { store } = MODALCONTROL;
  while (store.get().dialog) {
    await new Promise<void>((resolve) => {
      const stop = store.subscribe(() => {
        if (store.get().dialog) return;
        stop();
        // The dialog's own answer may open the next one.
        setTimeout(resolve);
      });
    });
  }
}
