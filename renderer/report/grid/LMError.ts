/** A failure that the report engine reports to its author rather than to its developer. */
export class LMError extends Error {
  override name = 'LMError';
  override stack = undefined;

  override toString(): string {
    return `${this.name}: ${this.message}`;
  }

  logError(): void {
    console.error(this.toString());
  }
}
