import type { MouseEvent } from 'react';
import { openAddress } from '../../../platform/openAddress';
import { originalAddress } from '../../../shell/core/serverAddress';

/** Opens a link of an answer outside the client's own page. */
export function openLink(address: string): void {
  const target = originalAddress(address);
  if (!URL.canParse(target, location.href)) return;
  const { protocol, href } = new URL(target, location.href);
  if (protocol === 'mailto:')
    location.assign(href); // for the mail program: the page stays
  else openAddress(href);
}

/** For the container of an answer: its links open outside, and those to a place in it scroll there. */
export function followLink(event: MouseEvent<HTMLElement>): void {
  const path = event.nativeEvent.composedPath();
  const link = path.find((part) => part instanceof HTMLAnchorElement);
  const target = link?.getAttribute('href');
  if (!target || event.defaultPrevented || event.button > 1) return;
  event.preventDefault();
  if (!target.startsWith('#')) {
    openLink(target);
    return;
  }
  const id = CSS.escape(decodeURIComponent(target.slice(1)));
  const place = event.currentTarget.querySelector<HTMLElement>(`#${id}, #user-content-${id}`);
  place?.scrollIntoView({ block: 'nearest' });
}
