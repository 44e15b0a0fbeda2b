/** Scrolls a strip just so far that one of its parts is in view, and never the page around it. */
export function revealWithin(strip: HTMLElement, part: HTMLElement): void {
  const right = part.offsetLeft + part.offsetWidth - strip.clientWidth;
  const bottom = part.offsetTop + part.offsetHeight - strip.clientHeight;
  strip.scrollLeft = Math.min(Math.max(strip.scrollLeft, right), part.offsetLeft);
  strip.scrollTop = Math.min(Math.max(strip.scrollTop, bottom), part.offsetTop);
}
