import type { KeyboardEvent } from 'react';

const CONTROLS = 'button, a[href], input';
const STEPS: Record<string, 'previousElementSibling' | 'nextElementSibling'> = {
  ArrowUp: 'previousElementSibling',
  ArrowDown: 'nextElementSibling',
};

/** The up and down keys lead from a row, or a button or check box in it, to the same one of the next row. */
export function moveBetweenRows(event: KeyboardEvent<HTMLTableElement>): void {
  const step = STEPS[event.key];
  const control = event.target as HTMLElement;
  // Menus that a row has opened stand elsewhere, and text fields need the keys themselves.
  if (!step || !event.currentTarget.contains(control) || !control.matches('tr, button, a, [type="checkbox"]')) return;
  const next = control.closest('tr')?.[step];
  if (!(next instanceof HTMLTableRowElement) || !next.dataset.rowKey) return;
  const cell = control.closest('td');
  const target = cell ? sameControl(cell, control, next) : next;
  if (!target) return;
  event.preventDefault();
  target.focus();
}

function sameControl(cell: HTMLTableCellElement, control: HTMLElement, next: HTMLTableRowElement) {
  const place = [...cell.querySelectorAll(CONTROLS)].indexOf(control);
  const controls = next.cells[cell.cellIndex]?.querySelectorAll<HTMLElement>(CONTROLS);
  return controls?.[place] ?? controls?.[0];
}
