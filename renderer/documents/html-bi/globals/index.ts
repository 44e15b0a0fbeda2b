/**
 * What scripts of confined pages find on their page beside the charts: a classic script of its own, which comes along when a
 * script names one of them.
 */
import lodash from 'lodash';
import PubSub from 'pubsub-js';
import { type PlacementRules, placeBeside } from '../../../widgets/base/placement';
import { findElements } from './ElementList';
import { sortList } from './sortList';

/** Puts a popup of the page beside another element, on the side where it has room. */
function placePopup(popup: HTMLElement, reference: Element, rules: PlacementRules = {}): void {
  const viewport = { width: innerWidth, height: innerHeight };
  const { offsetWidth: width, offsetHeight: height } = popup;
  const place = placeBeside(reference.getBoundingClientRect(), { width, height }, viewport, { flip: 4, ...rules });
  Object.assign(popup.style, { position: 'fixed', left: `${place.left}px`, top: `${place.top}px` });
}

const digest =
  (name: string) =>
  async (text: string): Promise<string> => {
    const bytes = await crypto.subtle.digest(name, new TextEncoder().encode(text));
    return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('');
  };

Object.assign(window, {
  ...{ lmUtilLib: lodash, _: lodash, lmTopicLib: PubSub, lmDomLib: findElements, $: findElements },
  lmSortLib: { create: sortList },
  lmNewUuid: () => crypto.randomUUID(),
  lmHashLib: { sha1: digest('SHA-1'), sha256: digest('SHA-256'), sha512: digest('SHA-512') },
  lmPlacePopup: placePopup,
});
