/*
 * Draws two icons as SVG in the surrounding text colour. Both are hidden from screen readers, so
 * the button or menu entry that holds one must bring its own label.
 */
import Icon from '@ant-design/icons';
import type { ComponentProps } from 'react';

export const SearchIcon = () => (
  <svg width="12" height="13" viewBox="0 0 12 13" fill="none" stroke="currentColor" aria-hidden>
    <circle cx="5.2" cy="5.7" r="4.4" strokeWidth="1.2" />
    <path d="m8.4 9 2.9 3" strokeWidth="1.2" strokeLinecap="round" />
  </svg>
);

/** Two lines with a slider each. */
export const BatchIcon = (props: ComponentProps<typeof Icon>) => (
  <Icon {...props} viewBox="0 0 16 16" aria-hidden>
    <g fill="none" stroke="currentColor" strokeWidth="1.2" strokeLinecap="round">
      <path d="M2 5h5M11 5h3M2 11h2M8 11h6" />
      <circle cx="9" cy="5" r="2" />
      <circle cx="6" cy="11" r="2" />
    </g>
  </Icon>
);
