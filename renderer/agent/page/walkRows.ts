import type { KeyboardEvent } from 'react';

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** The arrow keys walk from the search field through the rows below it, and back. `rows` selects these. */
export function walkRows(event: KeyboardEvent, rows: string): void {
  const step = STEPS[event.key];
  const stops = Array.from(event.currentTarget.querySelectorAll<HTMLElement>(`input, ${rows}`));
  const place = stops.indexOf(event.target as HTMLElement);
  if (!step || place < 0) return;
  event.preventDefault();
  stops[place + step]?.focus();
}
