import './popup.css';
import { autoUpdate, getOverflowAncestors } from '@floating-ui/dom';
import { getPrefix } from './config';
import { listen, type Release } from './events';
import { layerOf, POPUP_LAYER } from './layers';
import { clickOutside, setPopupOwner } from './outside';
import { type PlacementRules, placeBeside } from './placement';

export type { Placement, PlacementRules } from './placement';

export type GetPopupContainer = ((owner: HTMLElement) => HTMLElement | null | undefined) | null;

/** The element that holds a widget's popup: the caller's choice, else the page body. */
export const popupContainer = (owner: HTMLElement, choose?: GetPopupContainer): HTMLElement =>
  choose?.(owner) ?? document.body;

export interface PopupOptions {
  /** The element beside which the popup stands, or anything else that has a box in the viewport. */
  anchor: Element | { getBoundingClientRect(): DOMRect };
  /** The popup itself. It is hidden until `open`. */
  element: HTMLElement;
  /** The widget's root: presses on it do not count as outside. */
  owner: HTMLElement;
  getPopupContainer?: GetPopupContainer;
  /** Goes on the popup when it hangs outside its widget. */
  portalClass?: string;
  /** Where it stands; a function is asked anew on each placing. */
  rules?: PlacementRules | (() => PlacementRules);
  /** A press outside the widget and its popups, or Escape while no other popup lies above. */
  onDismiss?: () => void;
}

/** What a popup leaves free of a narrow window, as its style sheet has it too. */
const WINDOW_MARGIN = 8;

/** The open popups that can be dismissed, the last opened last: Escape goes to that one alone. */
const dismissable: Popup[] = [];

/**
 * A floating part of a widget: it hangs in its container, stands beside its anchor while open, and follows it when the
 * page scrolls, is resized, scaled or dragged about.
 */
export class Popup {
  readonly container: HTMLElement;
  isOpen = false;
  private wasSeen = false;
  private releases: Release[] = [];

  constructor(private readonly options: PopupOptions) {
    const { element, owner, portalClass } = options;
    this.container = popupContainer(owner, options.getPopupContainer);
    element.classList.add(`${getPrefix()}-popup`);
    element.hidden = true;
    if (portalClass && !owner.contains(this.container)) element.classList.add(portalClass);
    this.container.append(element);
    setPopupOwner(element, owner);
  }

  open(): void {
    if (this.isOpen) return;
    const { element, anchor, owner, onDismiss } = this.options;
    this.isOpen = true;
    element.hidden = false;
    element.style.setProperty('--lm-popup-layer', String(Math.max(POPUP_LAYER, layerOf(owner) + 1)));
    // Inside a part of the page it would be made smaller, cut off and covered with that part.
    const isInside = this.container !== document.body || owner.closest('[popover]') !== null;
    // Nothing else is seen over an element on the full screen.
    const isRaised = isInside || document.fullscreenElement !== null;
    element.popover = isRaised ? 'manual' : null;
    if (isRaised && element.isConnected) element.showPopover();
    this.wasSeen = isSeen(anchor);
    this.releases = [autoUpdate(anchor, element, () => this.follow())];
    if (onDismiss) {
      dismissable.push(this);
      this.releases.push(
        () => dismissable.splice(dismissable.indexOf(this), 1),
        clickOutside(() => [owner, element], onDismiss),
        listen(document, 'keydown', (event) => this.onKeyDown(event), { capture: true }),
      );
    }
  }

  close(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    const { element } = this.options;
    element.hidden = true;
    if (element.matches(':popover-open')) element.hidePopover();
    this.release();
  }

  /** Places the open popup again, after its content or its anchor has changed. */
  update(): void {
    if (!this.isOpen) return;
    const { element, anchor, rules } = this.options;
    const { minWidth, ...placement } = (typeof rules === 'function' ? rules() : rules) ?? {};
    const box = anchor.getBoundingClientRect();
    const viewport = { width: document.documentElement.clientWidth, height: window.innerHeight };
    if (minWidth !== undefined) {
      element.style.minWidth = `${Math.min(Math.max(box.width, minWidth), viewport.width - WINDOW_MARGIN)}px`;
    }

    // The size in the layout, which an opening animation does not change.
    const size = { width: element.offsetWidth, height: element.offsetHeight };
    const { left, top, side } = placeBeside(box, size, viewport, placement);
    element.dataset.side = side;
    element.style.left = `${left}px`;
    element.style.top = `${top}px`;
    // For an arrow that points at the anchor.
    element.style.setProperty('--anchor-x', `${box.left + box.width / 2 - left}px`);
    element.style.setProperty('--anchor-y', `${box.top + box.height / 2 - top}px`);
  }

  /** Ends following and removes the popup from the page. */
  destroy(): void {
    this.isOpen = false;
    this.release();
    this.options.element.remove();
  }

  /** A popup goes when its anchor is scrolled out of sight, or is hidden with its tab. */
  private follow(): void {
    const { anchor, onDismiss } = this.options;
    if (onDismiss && this.wasSeen && !isSeen(anchor)) onDismiss();
    else this.update();
  }

  private release(): void {
    for (const release of this.releases.splice(0)) release();
  }

  /** Before the dialog below sees the key, which would close too. */
  private onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || event.isComposing || dismissable.at(-1) !== this) return;
    event.preventDefault();
    event.stopPropagation();
    this.options.onDismiss?.();
  }
}

/** Whether the parts of the page that an anchor lies in show it. */
function isSeen(anchor: PopupOptions['anchor']): boolean {
  if (!(anchor instanceof Element)) return true;
  const { left, top, right, bottom } = anchor.getBoundingClientRect();
  const frames = getOverflowAncestors(anchor).filter((frame) => frame instanceof Element && frame !== document.body);
  return (
    anchor.checkVisibility() &&
    (frames as Element[]).every((frame) => {
      const box = frame.getBoundingClientRect();
      return right >= box.left && left <= box.right && bottom >= box.top && top <= box.bottom;
    })
  );
}
