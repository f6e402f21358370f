/** What a block of one's own is made of: a round gap for numbers, a pointed one for yes or no, and words. */
const shapes = {
  number: <rect x="14" y="12" width="44" height="20" rx="10" className="my_block_gap" />,
  boolean: <path d="M24 12h24l10 10-10 10H24L14 22Z" className="my_block_gap" />,
  label: (
    <text x="36" y="28" textAnchor="middle" className="my_block_words">
      abc
    </text>
  ),
};

export const MyBlockPart = ({ kind, inContrast }: { kind: keyof typeof shapes; inContrast: boolean }) => (
  <svg viewBox="0 0 72 44" className={inContrast ? 'in_contrast' : undefined} aria-hidden="true">
    <rect x="2" y="4" width="68" height="36" rx="8" className="my_block_body" />
    {shapes[kind]}
  </svg>
);
