import { zoomCorner } from '@pelmora/blockeditor-component';
import { useLayoutEffect, useRef } from 'react';
import { type MountedWorkspace, mountMainWorkspace } from '../BlockEditor/mainWorkspace';

/** Tells the styles what belongs to the palette and to the zoom buttons, so that others stay beside them. Answers the end. */
function followPaletteEdge(container: HTMLElement, { getPaletteEdge }: MountedWorkspace): () => void {
  const panel = container.closest<HTMLElement>('.main_panel');
  panel?.style.setProperty('--zoom-buttons', `${zoomCorner.width}px`);
  const groups = container.querySelector('.blocklyToolbox');
  const observer = new ResizeObserver(() => {
    panel?.style.setProperty('--groups-width', `${groups?.getBoundingClientRect().width ?? 0}px`);
    panel?.style.setProperty('--palette-edge', `${getPaletteEdge()}px`);
  });
  for (const part of [container, groups, container.querySelector('.blocklyToolboxFlyout')])
    if (part) observer.observe(part);
  return () => {
    observer.disconnect();
    for (const name of ['--groups-width', '--palette-edge', '--zoom-buttons'])
      panel?.style.removeProperty(name);
  };
}

/** The block workspace, rebuilt when the writing direction changes: the library can't turn one round. */
export function BlockWorkspace({ rtl }: { rtl: boolean }) {
  const container = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!container.current) return;
    const mounted = mountMainWorkspace(container.current, { rtl });
    const observer = new ResizeObserver(mounted.resize);
    observer.observe(container.current);
    const endFollowing = followPaletteEdge(container.current, mounted);
    return () => {
      endFollowing();
      observer.disconnect();
      mounted.unmount();
    };
  }, [rtl]);
  return <div ref={container} className="main_panel_workspace" />;
}
