/**
 * Knows the records that the change under way has made itself, and so may write to. All others are shared with the
 * steps of undo, with copied sheets and with what was handed out, and stay as they are for ever.
 */
export class Draft {
  private own: Set<object> | undefined;

  /** `begin` opens a change for what is written outside one. A store that stands alone needs none. */
  constructor(private readonly begin: () => void = () => this.open()) {}

  open(): void {
    this.own = new Set();
  }

  close(): void {
    this.own = undefined;
  }

  owns(record: object): boolean {
    if (!this.own) this.begin();
    return this.own?.has(record) ?? false;
  }

  /** Takes in a record that was made just now. */
  adopt<Made extends object>(made: Made): Made {
    if (!this.own) this.begin();
    this.own?.add(made);
    return made;
  }
}
