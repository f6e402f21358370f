/**
 * Turns markdown into elements, without ever making markup from text: what looks like HTML is shown as it was written.
 * Links follow the program's link rule, and pictures are asked for anew after each program update.
 */
import MarkdownIt, { type Token } from 'markdown-it';
import { createElement, type ReactElement, type ReactNode } from 'react';
import { appVersionString } from '../appVersionInfo';
import { openLink, safeLink } from '../helpers';

const parser = new MarkdownIt({ html: false, linkify: false, typographer: false });

/** Draws a fenced passage of a kind of its own, such as a picture of blocks. */
export type FenceRenderer = (content: string) => ReactNode;

interface OpenElement {
  tag: string;
  props: Record<string, unknown>;
  children: ReactNode[];
}

const withVersion = (address: string): string =>
  `${address}${address.includes('?') ? '&' : '?'}v=${encodeURIComponent(appVersionString())}`;

/** What no link may open stays as words. */
function link(address: string): OpenElement {
  const href = safeLink(address);
  const onClick = (event: Event) => {
    event.preventDefault();
    if (href) void openLink(href);
  };
  return href
    ? { tag: 'a', props: { href, onClick }, children: [] }
    : { tag: 'span', props: {}, children: [] };
}

const attribute = (token: Token, name: string): string => String(token.attrGet(name) ?? '');

const alignment = (token: Token) => {
  const align = /text-align:\s*(left|right|center)/.exec(attribute(token, 'style'))?.[1];
  return align ? { style: { textAlign: align } } : {};
};

export function renderMarkdown(text: string, fences: Record<string, FenceRenderer> = {}): ReactElement {
  const build = (tokens: Token[]): ReactNode[] => {
    const stack: OpenElement[] = [{ tag: '', props: {}, children: [] }];
    const add = (node: ReactNode) => stack.at(-1)?.children.push(node);
    const element = (tag: string, props: Record<string, unknown>, ...children: ReactNode[]) =>
      createElement(tag, { ...props, key: stack.at(-1)?.children.length }, ...children);

    for (const token of tokens) {
      // A paragraph of a tight list has no element of its own.
      if (token.hidden) continue;
      if (token.nesting === 1) {
        const plain = { tag: token.tag, props: alignment(token), children: [] };
        stack.push(token.tag === 'a' ? link(attribute(token, 'href')) : plain);
      } else if (token.nesting === -1) {
        const done = stack.pop();
        if (done) add(element(done.tag, done.props, ...done.children));
      } else if (token.type === 'inline') {
        for (const node of build(token.children ?? [])) add(node);
      } else if (token.type === 'image') {
        const src = withVersion(attribute(token, 'src'));
        add(element('img', { src, alt: token.content, draggable: false }));
      } else if (token.type === 'fence' && fences[token.info.trim()]) {
        add(element('div', {}, fences[token.info.trim()]?.(token.content)));
      } else if (token.type === 'fence' || token.type === 'code_block') {
        add(element('pre', {}, token.content));
      } else if (token.type === 'code_inline') add(element('code', {}, token.content));
      else if (token.type === 'hardbreak' || token.type === 'hr') add(element(token.tag, {}));
      else if (token.type === 'softbreak') add('\n');
      else add(token.content);
    }
    return stack[0]?.children ?? [];
  };
  return createElement('div', { className: 'markdown' }, ...build(parser.parse(text, {})));
}
