import { GlobalEventSystem } from '../../src/GlobalEventSystem';

/**
 * Somebody presses Start. The program's own parts may be touched only once it has a project: before that they would begin too
 * early.
 */
export function atEachStart(work: () => void): void {
  const follow = async () => {
    GlobalEventSystem.off('ProjectManager.ProjectLoad', follow);
    const { runControl } = await import('../../src/layout/toolbar/runs');
    let last = runControl.store.get().phase;
    runControl.store.subscribe(() => {
      const { phase } = runControl.store.get();
      if (phase === 'preparing' && last !== phase) work();
      last = phase;
    });
  };
  GlobalEventSystem.on('ProjectManager.ProjectLoad', follow);
}
