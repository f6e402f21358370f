import { GlobalEventSystem } from '../../src/GlobalEventSystem';

/**
 * Follows Start, Step and Stop of the robots that a program drives live. Answers whether a program runs, or waits for something. The
 * program's own parts may be touched only once it has a project: before that they would begin too early.
 */
export function followRuns(atStart = () => {}): () => boolean {
  let phase = 'idle';
  const follow = async () => {
    GlobalEventSystem.off('ProjectManager.ProjectLoad', follow);
    const { runControl } = await import('../../src/layout/toolbar/runs');
    runControl.store.subscribe(() => {
      const last = phase;
      phase = runControl.store.get().phase;
      if (phase === 'preparing' && last !== phase) atStart();
    });
  };
  GlobalEventSystem.on('ProjectManager.ProjectLoad', follow);
  return () => ['running', 'stepping', 'paused'].includes(phase);
}
