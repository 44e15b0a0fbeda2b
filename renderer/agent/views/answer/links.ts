import type { MouseEvent } from 'react';
import { openFromAnswer } from '../../../shell/core/writtenLinks';

/** For the container of an answer: its links open outside, and those to a place in it scroll there. */
export function followLink(event: MouseEvent<HTMLElement>): void {
  const path = event.nativeEvent.composedPath();
  const link = path.find((part) => part instanceof HTMLAnchorElement);
  const target = link?.getAttribute('href');
  if (!target || event.defaultPrevented || event.button > 1) return;
  event.preventDefault();
  if (target.startsWith('#')) showPlace(event.currentTarget, decodeURIComponent(target.slice(1)));
  else openFromAnswer(target, link?.textContent ?? '');
}

function showPlace(answer: HTMLElement, name: string): void {
  const id = CSS.escape(name);
  const place = answer.querySelector(`[id="${id}"], [id="user-content-${id}"]`);
  if (place) {
    place.scrollIntoView({ block: 'nearest' });
    return;
  }
  const isNamed = (text: string | null) => headingName(text ?? '') === headingName(name);
  const heading = [...answer.querySelectorAll('h1, h2, h3, h4, h5, h6')].find((one) => isNamed(one.textContent));
  heading?.scrollIntoView();
  if (heading) return;
  // Of a long answer it may not be drawn yet: its part is, as soon as it is in view.
  const note = `[^${name.replace(/^note-(of-)?/, '')}]`;
  const part = [...answer.querySelectorAll('.markdown-raw')].find(
    ({ textContent: text }) => text.includes(note) || text.match(/^ {0,3}#{1,6}\s.*$/gm)?.some(isNamed),
  );
  if (!part) return;
  new MutationObserver((_changes, observer) => {
    observer.disconnect();
    showPlace(answer, name);
  }).observe(part, { childList: true });
  part.scrollIntoView();
}

/** As links name a heading: "## 1. 华东 (**2026**)" is "#1-华东-2026". */
const headingName = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}\s_-]/gu, '')
    .trim()
    .replace(/\s/g, '-');
