import { Suspense } from 'react';
import { late } from '../widget/late';
import type { FenceRenderer } from './renderMarkdown';

interface MarkdownProps {
  text: string;
  fences?: Record<string, FenceRenderer>;
}

const Rendered = late(async () => {
  const { renderMarkdown } = await import('./renderMarkdown');
  return ({ text, fences }: MarkdownProps) => renderMarkdown(text, fences);
});

/** A markdown text, drawn anew whenever it changes. The renderer is loaded with the first text. */
export const Markdown = ({ text, fences }: MarkdownProps) => (
  <Suspense fallback={<div className="markdown" />}>
    <Rendered key={text} text={text} fences={fences} />
  </Suspense>
);
