/*
 * Keeps a set of listeners for each event name and calls them in the order in which they were
 * added. The same function added twice under one name is called once, and one release ends it.
 */
import type { Release } from '../../../widgets/base/events';

type Listener = (...values: never[]) => unknown;

/** Events by name, each with all who listen. */
export class EventMap<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly listeners = new Map<PropertyKey, Set<Listener>>();

  /** Returns the function that ends it. */
  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => unknown): Release;
  on(name: string, listener: (...values: never[]) => unknown): Release;
  on(name: PropertyKey, listener: Listener): Release {
    const known = this.listeners.get(name) ?? new Set();
    this.listeners.set(name, known.add(listener));
    return () => known.delete(listener);
  }

  trigger<Name extends keyof Events>(name: Name, ...values: Events[Name]): void;
  trigger(name: string, ...values: unknown[]): void;
  trigger(name: PropertyKey, ...values: unknown[]): void {
    // Goes through a copy: a listener added during the call waits for the next one, and one
    // removed meanwhile is still called this time.
    for (const listener of [...(this.listeners.get(name) ?? [])]) listener(...(values as never[]));
  }

  /** How many listen. */
  count(name: PropertyKey): number {
    return this.listeners.get(name)?.size ?? 0;
  }

  clear(): void {
    this.listeners.clear();
  }
}
