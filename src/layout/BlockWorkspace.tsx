import { useLayoutEffect, useRef } from 'react';
import { mountMainWorkspace } from '../BlockEditor/mainWorkspace';

/** Tells the styles how far the palette reaches, so that buttons and hints stay beside it. Answers the end. */
function followPaletteEdge(container: HTMLElement): () => void {
  const panel = container.closest<HTMLElement>('.main_panel');
  const parts = {
    '--groups-width': container.querySelector('.blocklyToolbox'),
    '--blocks-width': container.querySelector('.blocklyToolboxFlyout'),
  };
  const observer = new ResizeObserver(() => {
    for (const [name, part] of Object.entries(parts))
      panel?.style.setProperty(name, `${part?.getBoundingClientRect().width ?? 0}px`);
  });
  for (const part of Object.values(parts)) if (part) observer.observe(part);
  return () => {
    observer.disconnect();
    for (const name of Object.keys(parts)) panel?.style.removeProperty(name);
  };
}

/** The block workspace, made anew when the writing direction changes: the library can't turn one round. */
export function BlockWorkspace({ rtl }: { rtl: boolean }) {
  const container = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!container.current) return;
    const { unmount, resize } = mountMainWorkspace(container.current, { rtl });
    const observer = new ResizeObserver(resize);
    observer.observe(container.current);
    const endFollowing = followPaletteEdge(container.current);
    return () => {
      endFollowing();
      observer.disconnect();
      unmount();
    };
  }, [rtl]);
  return <div ref={container} className="main_panel_workspace" />;
}
