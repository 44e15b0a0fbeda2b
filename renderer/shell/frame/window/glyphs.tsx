/**
 * Draws four small window glyphs as SVG outlines, stroked in the text colour of whatever holds
 * them and never filled. They are hidden from screen readers, so the button around one has to
 * bring its own accessible name.
 */
const stroke = { fill: 'none', stroke: 'currentColor' };

export const MinimizeGlyph = () => (
  <svg width="10" height="1" viewBox="0 0 10 1" aria-hidden="true">
    <path d="M0 .5h10" strokeWidth="1" {...stroke} />
  </svg>
);

export const MaximizeGlyph = () => (
  <svg width="10" height="10" viewBox="0 0 10 10" aria-hidden="true">
    <path d="M.5.5h9v9h-9z" strokeWidth="1" {...stroke} />
  </svg>
);

export const RestoreGlyph = () => (
  <svg width="10" height="10" viewBox="0 0 10 10" aria-hidden="true">
    <path d="M.5 2.5h7v7h-7zM2.5 2.5v-2h7v7h-2" strokeWidth="1" {...stroke} />
  </svg>
);

export const CloseGlyph = () => (
  <svg width="10" height="10" viewBox="0 0 10 10" aria-hidden="true">
    <path d="M0 0l10 10M10 0L0 10" strokeWidth="1.2" {...stroke} />
  </svg>
);
