import { Fragment } from 'react';
import { useLate } from '../useLate';
import type { FenceRenderer } from './renderMarkdown';

interface MarkdownProps {
  text: string;
  fences?: Record<string, FenceRenderer>;
}

export const markdownRenderer = async () => (await import('./renderMarkdown')).renderMarkdown;

/** A markdown text, drawn anew whenever it changes. The renderer is loaded with the first text. */
export function Markdown({ text, fences }: MarkdownProps) {
  const render = useLate(markdownRenderer);
  return render ? <Fragment key={text}>{render(text, fences)}</Fragment> : <div className="markdown" />;
}
