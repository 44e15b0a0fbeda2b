/** How long nobody may have written before a change is told. */
const REST = 400;

/** Tells of the changes of a writer when there is a pause, and at once when somebody needs to know. */
export class Commits {
  private timer?: ReturnType<typeof setTimeout>;

  /** While `isUnready`, a pause is not enough: only what has to know at once is told. */
  constructor(
    private readonly commit: () => void,
    private readonly isUnready: () => boolean,
  ) {}

  get isWaiting(): boolean {
    return this.timer !== undefined;
  }

  schedule(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => (this.isUnready() ? this.schedule() : this.flush()), REST);
  }

  flush(): void {
    if (!this.isWaiting) return;
    clearTimeout(this.timer);
    this.timer = undefined;
    this.commit();
  }
}
