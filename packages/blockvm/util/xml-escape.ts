const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

/** Makes a text fit to stand inside an XML element or a quoted attribute. */
export const xmlEscape = (text: string): string => text.replace(/[&<>"']/g, (sign) => entities[sign] ?? sign);
