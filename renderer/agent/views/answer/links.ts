import type { MouseEvent } from 'react';
import { openFromAnswer } from '../../../shell/core/writtenLinks';

/** For the container of an answer: its links open outside, and those to a place in it scroll there. */
export function followLink(event: MouseEvent<HTMLElement>): void {
  const path = event.nativeEvent.composedPath();
  const link = path.find((part) => part instanceof HTMLAnchorElement);
  const target = link?.getAttribute('href');
  if (!target || event.defaultPrevented || event.button > 1) return;
  event.preventDefault();
  if (!target.startsWith('#')) {
    openFromAnswer(target, link?.textContent ?? '');
    return;
  }
  const id = CSS.escape(decodeURIComponent(target.slice(1)));
  const place = event.currentTarget.querySelector<HTMLElement>(`#${id}, #user-content-${id}`);
  place?.scrollIntoView({ block: 'nearest' });
}
