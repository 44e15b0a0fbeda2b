import type { Release } from './events';

let locks = 0;
let overflowBefore = '';

/** Keeps the page behind a dialog from scrolling. The page scrolls again when the last holder has released it. */
export function lockScroll(): Release {
  if (locks++ === 0) {
    overflowBefore = document.body.style.overflow;
    document.body.style.overflow = 'hidden';
  }
  let held = true;
  return () => {
    if (!held) return;
    held = false;
    if (--locks === 0) document.body.style.overflow = overflowBefore;
  };
}
