import type { KeyboardEvent } from 'react';

const CONTROLS = 'button, a[href], input';
const STEPS: Record<string, 'previousElementSibling' | 'nextElementSibling'> = {
  ArrowUp: 'previousElementSibling',
  ArrowDown: 'nextElementSibling',
};

/** The up and down keys lead from a button or check box to the same one of the next row. */
export function moveBetweenRows(event: KeyboardEvent<HTMLTableElement>): void {
  const step = STEPS[event.key];
  const control = event.target as HTMLElement;
  // Menus that a row has opened stand elsewhere, and text fields need the keys themselves.
  if (!step || !event.currentTarget.contains(control) || !control.matches('button, a, [type="checkbox"]')) return;
  const cell = control.closest('td');
  const row = cell?.parentElement as HTMLTableRowElement | null | undefined;
  const next = row?.[step];
  if (!cell || !(next instanceof HTMLTableRowElement) || !next.dataset.rowKey) return;
  const place = [...cell.querySelectorAll(CONTROLS)].indexOf(control);
  const controls = next.cells[cell.cellIndex]?.querySelectorAll<HTMLElement>(CONTROLS);
  const target = controls?.[place] ?? controls?.[0];
  if (!target) return;
  event.preventDefault();
  target.focus();
}
