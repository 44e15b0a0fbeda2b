import './popup.css';
import { autoUpdate, getOverflowAncestors } from '@floating-ui/dom';
import { getPrefix } from './config';
import { listen, type Release } from './events';
import { FocusReturn } from './focusReturn';
import { layerOf, POPUP_LAYER } from './layers';
import { clickOutside, setPopupOwner } from './outside';
import { type PlacementRules, placeBeside, type Size } from './placement';
import { scaleOf } from './scale';

export type { Placement, PlacementRules } from './placement';

export type GetPopupContainer = ((owner: HTMLElement) => HTMLElement | null | undefined) | null;

export interface PopupOptions {
  /** The element beside which the popup stands, or anything else that has a box in the viewport. */
  anchor: Element | { getBoundingClientRect(): DOMRect };
  /** The popup itself. It is hidden until `open`. */
  element: HTMLElement;
  /** The widget's root: presses on it do not count as outside. */
  owner: HTMLElement;
  /** Where the popup hangs. Without a choice, or with the page body, it takes the theme of the canvas around its owner. */
  getPopupContainer?: GetPopupContainer;
  /** Goes on the popup when it hangs outside its widget. */
  portalClass?: string;
  /** Where it stands; a function is asked anew on each placing. */
  rules?: PlacementRules | (() => PlacementRules);
  /** A press outside the widget and its popups, or Escape while no other popup lies above. */
  onDismiss?: () => void;
  /** Escape alone, before that: what is being typed is given up. */
  onEscape?: () => void;
}

/** What a popup leaves free of a narrow window, as its style sheet has it too. */
const WINDOW_MARGIN = 8;

/** The open popups that can be dismissed, the last opened last: Escape goes to that one alone. */
const dismissable: Popup[] = [];

/** What happens in a popup is no business of the elements that it hangs in. */
const PRIVATE_EVENTS = ['pointerdown', 'mousedown', 'click', 'dblclick', 'contextmenu', 'wheel'] as const;

/**
 * The part of the page with a theme of its own that an element lies in. Beside an element on the full screen nothing
 * takes the pointer.
 */
function canvasOf(element: HTMLElement): Element {
  const canvas = element.closest<HTMLElement>(':not(:root)[data-theme]') ?? document.body;
  const { fullscreenElement } = document;
  return fullscreenElement?.contains(element) && !fullscreenElement.contains(canvas) ? fullscreenElement : canvas;
}

/**
 * A floating part of a widget: it hangs in its container, stands beside its anchor while open, and follows it when the
 * page scrolls, is resized, scaled or dragged about.
 */
export class Popup {
  isOpen = false;
  /** How much larger than its layout it is shown. */
  scale = 1;
  /** Whether the owner has said where it hangs. */
  readonly isHeld: boolean;
  private isDestroyed = false;
  private wasSeen = false;
  private releases: Release[] = [];
  private readonly owned: Release[];
  private readonly focusReturn: FocusReturn;

  constructor(private readonly options: PopupOptions) {
    const { element, owner, portalClass, getPopupContainer } = options;
    const container = getPopupContainer?.(owner) ?? document.body;
    this.isHeld = container !== document.body;
    element.classList.add(`${getPrefix()}-popup`);
    element.hidden = true;
    if (portalClass && !owner.contains(container)) element.classList.add(portalClass);
    container.append(element);
    setPopupOwner(element, owner);
    this.focusReturn = new FocusReturn(owner);
    this.owned = [
      ...PRIVATE_EVENTS.map((type) => listen(element, type, (event) => event.stopPropagation(), { passive: true })),
      listen(owner, 'pointerdown', () => this.focusReturn.remember(), { capture: true }),
      listen(owner, 'keydown', () => this.isOpen || this.focusReturn.forget(), { capture: true }),
    ];
  }

  get container(): HTMLElement {
    return this.options.element.parentElement ?? document.body;
  }

  open(): void {
    if (this.isOpen || this.isDestroyed) return;
    const { element, anchor, owner, onDismiss } = this.options;
    if (!this.isHeld && this.container !== canvasOf(owner)) canvasOf(owner).append(element);
    this.isOpen = true;
    // Not after a press on something that takes no focus.
    if (document.activeElement !== document.body) this.focusReturn.remember();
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

  /**
   * After closing: gives the focus back to what had it before the mouse came. When there is nothing to give it back to,
   * it answers false, and the widget keeps the focus.
   */
  returnFocus(): boolean {
    return this.focusReturn.giveBack();
  }

  /** Places the open popup again, after its content or its anchor has changed. */
  update(): void {
    if (!this.isOpen) return;
    const { element, anchor, rules } = this.options;
    const { minWidth, ...placement } = (typeof rules === 'function' ? rules() : rules) ?? {};
    const box = anchor.getBoundingClientRect();
    const viewport = { width: document.documentElement.clientWidth, height: window.innerHeight };
    const wanted = this.wantedScale;
    const fit = (scale: number, widthScale = scale): Size => {
      element.style.setProperty('--lm-popup-scale', String(scale));
      if (minWidth !== undefined) {
        const width = Math.min(Math.max(box.width, minWidth * widthScale), viewport.width - WINDOW_MARGIN);
        element.style.minWidth = `${width / widthScale}px`;
      }
      // The size in the layout, which an opening animation does not change.
      return { width: element.offsetWidth * scale, height: element.offsetHeight * scale };
    };
    // No larger than the window has room for. How wide a popup wants to be shows only while it isn't enlarged.
    const widest = wanted > 1 ? (viewport.width - WINDOW_MARGIN) / fit(1, wanted).width : wanted;
    let scale = Math.max(1, Math.min(wanted, widest));
    let size = fit(scale);
    const room = (viewport.height - WINDOW_MARGIN) / size.height;
    if (scale > 1 && room < 1) {
      scale = Math.max(1, scale * room);
      size = fit(scale);
    }
    this.scale = scale;

    // Enlarged, many panels have no room on either side.
    if (scale > 1) Object.assign(placement, { shift: true, clamp: WINDOW_MARGIN / 2 });
    const { left, top, side } = placeBeside(box, size, viewport, placement);
    element.dataset.side = side;
    // For an arrow that points at the anchor.
    element.style.setProperty('--anchor-x', `${(box.left + box.width / 2 - left) / scale}px`);
    element.style.setProperty('--anchor-y', `${(box.top + box.height / 2 - top) / scale}px`);
    // An enlarged popup grows from where its opening begins.
    const [x = 0, y = 0] = scale > 1 ? getComputedStyle(element).transformOrigin.split(' ').map(Number.parseFloat) : [];
    element.style.left = `${left + x * (scale - 1)}px`;
    element.style.top = `${top + y * (scale - 1)}px`;
  }

  /** Ends following and removes the popup from the page. */
  destroy(): void {
    this.isDestroyed = true;
    this.isOpen = false;
    this.release();
    for (const release of this.owned) release();
    this.options.element.remove();
  }

  /** On an enlarged canvas popups are enlarged too; on one that was made smaller they stay readable. */
  private get wantedScale(): number {
    let { owner } = this.options;
    // Some owners are not drawn themselves.
    while (owner.offsetWidth === 0 && owner.parentElement) owner = owner.parentElement;
    // The layout has whole pixels, so that a small widget seems to be scaled where nothing is.
    const isEnlarged = owner.getBoundingClientRect().width - owner.offsetWidth >= 1;
    return isEnlarged ? scaleOf(owner) : 1;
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
    this.options.onEscape?.();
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
