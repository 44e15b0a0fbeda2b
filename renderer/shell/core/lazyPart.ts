import { type ComponentType, type LazyExoticComponent, lazy } from 'react';

interface Loaded<Props> {
  default: ComponentType<Props>;
}

export type LazyPart<Props> = LazyExoticComponent<ComponentType<Props>> & { prepare(): void };

/**
 * A part of a page whose code comes when it is first shown, or before, with `prepare`. What is there by then shows at once:
 * the screen framework keeps the placeholder of any other for 300 ms, however soon it comes.
 */
export function lazyPart<Props>(load: () => Promise<Loaded<Props>>): LazyPart<Props> {
  let loaded: Loaded<Props> | undefined;
  // biome-ignore lint/suspicious/noThenProperty: the framework goes on at once when it is told at once, as no promise can
  const loadedNow = { then: (take: (part: Loaded<Props>) => void) => take(loaded!) } as Promise<Loaded<Props>>;
  const prepare = () => {
    load().then(
      (part) => {
        loaded = part;
      },
      () => {}, // whoever shows it tries again, and hears why
    );
  };
  return Object.assign(
    lazy(() => (loaded ? loadedNow : load())),
    { prepare },
  );
}
