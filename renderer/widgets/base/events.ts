export type Release = () => void;

type EventsOf<Target> = Target extends Window
  ? WindowEventMap
  : Target extends Document
    ? DocumentEventMap
    : HTMLElementEventMap;

/** Adds a listener and returns the function that removes it. */
export function listen<Target extends EventTarget, Type extends keyof EventsOf<Target> & string>(
  target: Target,
  type: Type,
  handler: (event: EventsOf<Target>[Type]) => void,
  options?: AddEventListenerOptions,
): Release {
  const listener = handler as EventListener;
  target.addEventListener(type, listener, options);
  return () => target.removeEventListener(type, listener, options);
}

/**
 * Calls back after each edit of a text field. What an input method is still putting together doesn't count: a search
 * for "shang" would find nothing on the way to 上海.
 */
export function listenText(field: HTMLInputElement | HTMLTextAreaElement, callback: (text: string) => void): Release {
  let before = '';
  const releases = [
    listen(field, 'input', (event) => {
      if (!(event as InputEvent).isComposing) callback(field.value);
    }),
    listen(field, 'compositionstart', () => {
      before = field.value;
    }),
    listen(field, 'compositionend', () => {
      if (field.value !== before) callback(field.value);
    }),
  ];
  return () => {
    for (const release of releases) release();
  };
}

/**
 * Takes a turn of the wheel over a row that is wider than its place: most mice have a wheel for one direction alone. At
 * the row's end the page scrolls.
 */
export function scrollSideways(event: WheelEvent): void {
  const row = event.currentTarget as HTMLElement;
  const { scrollLeft } = row;
  row.scrollLeft += event.deltaX || event.deltaY;
  if (row.scrollLeft !== scrollLeft) event.preventDefault();
}

type Handler = (...values: never[]) => unknown;

/** One handler per event name: a later `on` replaces the earlier one. */
export class EventRegistry<Events extends { [Name in keyof Events]: Handler } = Record<string, Handler>> {
  private readonly handlers = new Map<keyof Events, Handler>();

  on<Name extends keyof Events>(name: Name, handler: Events[Name]): this {
    this.handlers.set(name, handler);
    return this;
  }

  /** What the handler returns may be a promise, for callers who show that something is under way. */
  trigger<Name extends keyof Events>(name: Name, ...values: Parameters<Events[Name]>): unknown {
    return this.handlers.get(name)?.apply(this, values);
  }
}
