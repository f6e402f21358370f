import { lazy, Suspense } from 'react';
import type { FenceRenderer } from './renderMarkdown';

interface MarkdownProps {
  text: string;
  fences?: Record<string, FenceRenderer>;
}

const Rendered = lazy(async () => {
  const { renderMarkdown } = await import('./renderMarkdown');
  return { default: ({ text, fences }: MarkdownProps) => renderMarkdown(text, fences) };
});

/** A markdown text, drawn anew whenever it changes. The renderer is loaded with the first text. */
export const Markdown = ({ text, fences }: MarkdownProps) => (
  <Suspense fallback={<div className="markdown" />}>
    <Rendered key={text} text={text} fences={fences} />
  </Suspense>
);
