import { listen } from '../../widgets/base/events';

/** An element that had the focus, and where it stood: each element around it with its place among the others there. */
interface Stop {
  element: HTMLElement;
  page: string;
  way: { parent: Element; place: number }[];
}

/** A dialog opens from a menu, and that from a button: whoever closes it goes back to the first that is left. */
const MOST_STOPS = 6;
/** A page that loads longer has lost its reader. */
const LONGEST_WAIT_MS = 10_000;

const pageNow = () => location.hash.split('?')[0]!;

function stopAt(element: HTMLElement): Stop {
  const way = [];
  for (let own: Element = element; own.parentElement; own = own.parentElement) {
    way.push({ parent: own.parentElement, place: [...own.parentElement.children].indexOf(own) });
  }
  return { element, page: pageNow(), way };
}

const isShown = (element: Element): boolean =>
  element.isConnected && element.checkVisibility({ visibilityProperty: true });
const takesFocus = (element: HTMLElement): boolean =>
  isShown(element) &&
  !element.matches(':disabled, [inert] *') &&
  (element.tabIndex >= 0 || element.hasAttribute('tabindex') || element.isContentEditable);

/** What stands there now. Its buttons don't get the focus: a second press of the key would do what nobody has asked for. */
function neighbourOf({ way }: Stop): HTMLElement | undefined {
  const around = way.find(({ parent }) => isShown(parent) && !parent.closest('[inert]'));
  if (!around || around.parent === document.body || around.parent.parentElement === document.body) return undefined;
  const next = around.parent.children[Math.min(around.place, around.parent.children.length - 1)];
  const isPlain =
    next instanceof HTMLElement && isShown(next) && next.tabIndex < 0 && !next.matches(':disabled, [inert]');
  return isPlain ? next : (around.parent as HTMLElement);
}

const heading = () => document.querySelector<HTMLElement>(':is(main, #root) :is(h1, h2)');

function focusPlace(place: HTMLElement): void {
  if (place.tabIndex < 0) place.tabIndex = -1;
  place.focus({ preventScroll: true });
}

/**
 * Whoever works by keyboard stays where he is when the element with the focus goes: with a row that he has deleted, a dialog,
 * a button that can't be pressed again, or a whole page. Readers of the page would begin at the top of the window.
 */
export function keepFocus(): void {
  const stops: Stop[] = [];
  let isByKeyboard = false;
  let endWait = () => {};

  const note = (event: Event) => {
    // The Tab key leads out of the page behind its last element.
    isByKeyboard = event instanceof KeyboardEvent && event.key !== 'Tab';
  };
  listen(window, 'keydown', note, { capture: true });
  listen(window, 'pointerdown', note, { capture: true });
  listen(window, 'focusin', ({ target }) => {
    endWait();
    if (!(target instanceof HTMLElement)) return;
    stops.unshift(stopAt(target));
    stops.length = Math.min(stops.length, MOST_STOPS);
  });
  // The browser also tells of it when the element has been removed, hidden or disabled.
  listen(window, 'focusout', ({ relatedTarget }) => {
    if (!relatedTarget && isByKeyboard && document.activeElement === document.body)
      requestAnimationFrame(() => setTimeout(findPlace));
  });

  function findPlace(): void {
    const [last] = stops;
    if (!last || document.activeElement !== document.body) return;
    // A field may let go of it on purpose. Buttons that choose files do so by mistake.
    if (takesFocus(last.element) && !last.element.matches('button')) return;
    const stop = last.page === pageNow() && stops.find((one) => takesFocus(one.element) || neighbourOf(one));
    if (!stop) waitFor(heading);
    else if (takesFocus(stop.element)) stop.element.focus();
    else {
      const place = neighbourOf(stop)!;
      // A row that is next shows where one stands; a frame around half the page would only look odd. What the Tab key
      // reaches keeps its own.
      if (!place.matches('li, tr, [role$=row], [role$=item], [tabindex="0"]')) place.style.outline = 'none';
      focusPlace(place);
      // A button that waits for the server comes back.
      if (isShown(last.element)) waitFor(() => (takesFocus(last.element) ? last.element : null), place);
    }
  }

  /** Gives the focus to an element that is still to come, unless the user has gone on meanwhile. */
  function waitFor(find: () => HTMLElement | null, from: Element = document.body): void {
    endWait();
    const look = () => {
      const found = document.activeElement === from ? find() : null;
      if (!found) return;
      endWait();
      focusPlace(found);
    };
    const watch = new MutationObserver(look);
    const timer = setTimeout(() => endWait(), LONGEST_WAIT_MS);
    endWait = () => {
      watch.disconnect();
      clearTimeout(timer);
    };
    watch.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled', 'inert'] });
    look();
  }
}
