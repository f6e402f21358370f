/** A colour of six hexadecimal digits with an opacity, as a style value. */
export function rgba(hex: string, opacity: string | number = 1): string {
  const digits = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(hex);
  if (!digits) return 'inherit';
  const parts = digits.slice(1).map((part) => Number.parseInt(part, 16));
  const alpha = Number.parseFloat(String(opacity));
  return `rgba(${parts.join(', ')}, ${Number.isNaN(alpha) ? 1 : alpha})`;
}

/** The value at a path such as "a.b.c"; the fallback when a step is missing or holds nothing. */
export function get<Value>(record: unknown, path: string, fallback: Value): Value {
  let value = record;
  for (const step of path.split('.')) {
    if (!value) return fallback;
    value = (value as Record<string, unknown>)[step];
  }
  return (value || fallback) as Value;
}
