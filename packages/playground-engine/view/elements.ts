/** The engine's controls are plain page elements, so that it brings no UI framework of its own. */

export type Translate = (key: string, values?: Record<string, unknown>) => string;

/** Firefox before 119 knows what screen readers are told only by these, and not as `ariaLabel` or `role`. */
export function setAttributes(made: Element, attributes: Record<string, string>): void {
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value);
}

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Record<string, string> = {},
  ...children: (Node | string | false | undefined)[]
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag);
  setAttributes(made, attributes);
  made.append(...children.filter((child) => child !== false && child !== undefined));
  return made;
}

export function button(label: string, onPress: () => void, className = 'engine_button'): HTMLButtonElement {
  const made = element('button', { type: 'button', class: className }, label);
  made.addEventListener('click', onPress);
  return made;
}

/** On a grid of 24, in round strokes. */
const icons = {
  reset: 'M4 12a8 8 0 1 0 2.6-5.9L4 8.5M4 3.5v5h5',
  camera: 'M5 6h8a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2ZM15 10.5 21 7v10l-6-3.5',
  setup:
    'M12 21c4-4.5 7-7.6 7-11A7 7 0 0 0 5 10c0 3.4 3 6.5 7 11ZM12 7.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5Z',
  maze: 'M9 3h12v18h-6M3 3v18h7v-5M3 9h7M15 8v8h6',
  zoom: 'M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13ZM15.5 15.5 21 21M10.5 8v5M8 10.5h5',
  save: 'M5 3h11l5 5v11a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2ZM7 3v5h8M7 21v-7h10v7',
  load: 'M3 19V6a1 1 0 0 1 1-1h5l2 3h7a1 1 0 0 1 1 1v3M3 19l3-7h16l-3 7Z',
  picture:
    'M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2ZM3 17l6-6 5 5 3-2 4 3M16 8.5h.01',
};

export function iconButton(icon: keyof typeof icons, label: string, onPress: () => void): HTMLButtonElement {
  const made = button('', onPress, 'engine_tool');
  setAttributes(made, { title: label, 'aria-label': label });
  made.innerHTML = `<svg viewBox="0 0 24 24" aria-hidden="true"><path d="${icons[icon]}"/></svg>`;
  return made;
}
