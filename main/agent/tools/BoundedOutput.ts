import { MAX_TOOL_OUTPUT_BYTES } from '../../limits';

/** Keeps the beginning of a long output. The rest is counted and dropped: nothing that a tool reads may fill the memory. */
export class BoundedOutput {
  private readonly parts: Buffer[] = [];
  private kept = 0;
  private dropped = 0;

  add(part: Buffer): void {
    const room = Math.min(MAX_TOOL_OUTPUT_BYTES - this.kept, part.length);
    if (room > 0) this.parts.push(part.subarray(0, room));
    this.kept += room;
    this.dropped += part.length - room;
  }

  get text(): string {
    return Buffer.concat(this.parts).toString();
  }

  /** Says that something is missing; empty when nothing is. */
  get note(): string {
    return this.dropped ? `\n[output cut: ${this.dropped} more bytes were dropped]` : '';
  }
}
