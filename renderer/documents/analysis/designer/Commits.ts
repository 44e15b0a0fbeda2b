/** How long nobody may have written before a change is told. */
const REST = 400;

/** Tells of the changes of a writer when there is a pause, and at once when somebody needs to know. */
export class Commits {
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly commit: () => void) {}

  get isWaiting(): boolean {
    return this.timer !== undefined;
  }

  schedule(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.flush(), REST);
  }

  flush(): void {
    if (!this.isWaiting) return;
    clearTimeout(this.timer);
    this.timer = undefined;
    this.commit();
  }
}
