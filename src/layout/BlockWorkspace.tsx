import { useLayoutEffect, useRef } from 'react';
import { mountMainWorkspace } from '../BlockEditor/mainWorkspace';

/** The block workspace, made anew when the writing direction changes: the library can't turn one round. */
export function BlockWorkspace({ rtl }: { rtl: boolean }) {
  const container = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!container.current) return;
    const { unmount, resize } = mountMainWorkspace(container.current, { rtl });
    const observer = new ResizeObserver(resize);
    observer.observe(container.current);
    return () => {
      observer.disconnect();
      unmount();
    };
  }, [rtl]);
  return <div ref={container} className="main_panel_workspace" />;
}
