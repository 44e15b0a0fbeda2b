/** Listeners by event name. */
export class Listeners<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly lists: { [Name in keyof Events]?: Set<(...values: Events[Name]) => void> } = {};

  /** Returns the function that ends it. */
  on<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void): () => void {
    // A set holds a function once: registered twice, it is called once per event, and either
    // returned function removes it.
    const list = this.lists[name] ?? new Set();
    this.lists[name] = list.add(listener);
    return () => list.delete(listener);
  }

  emit<Name extends keyof Events>(name: Name, ...values: Events[Name]): void {
    // Goes through a copy: a listener added meanwhile waits for the next event, one removed
    // meanwhile still gets this one.
    for (const listener of [...(this.lists[name] ?? [])]) listener(...values);
  }
}
