import type { KeyboardEvent } from 'react';

const CONTROLS = 'button, a[href], input';
/** Text fields need the keys themselves. */
const PLAIN_CONTROLS = 'tr, button, a, [type="checkbox"]';
const STEPS: Record<string, 'previousElementSibling' | 'nextElementSibling'> = {
  ArrowUp: 'previousElementSibling',
  ArrowDown: 'nextElementSibling',
};

/**
 * The up and down keys lead from a row, or a button or check box in it, to the same one of the next row. The Tab key leads
 * through one row and then out of the list, so that whoever has chosen rows comes to what can be done with them.
 */
export function moveBetweenRows(event: KeyboardEvent<HTMLTableElement>): void {
  const control = event.target as HTMLElement;
  const row = control.closest('tr');
  // Menus that a row has opened stand elsewhere.
  if (!row?.dataset.rowKey || !event.currentTarget.contains(control) || !control.matches(PLAIN_CONTROLS)) return;
  if (event.key === 'Tab') leave(event, row);
  const step = STEPS[event.key];
  const next = step && row[step];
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

function leave({ currentTarget: table, target, shiftKey }: KeyboardEvent<HTMLTableElement>, row: HTMLElement): void {
  const stops = [row, ...row.querySelectorAll<HTMLElement>(`${CONTROLS}, textarea, select, [tabindex]`)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(':disabled'),
  );
  if (stops.some((stop) => !stop.matches(PLAIN_CONTROLS)) || stops.at(shiftKey ? 0 : -1) !== target) return;
  // From an edge of the list, which takes no part in the order itself, the browser goes on to the next stop.
  const edge = shiftKey ? table.tBodies[0] : table.nextElementSibling;
  if (edge instanceof HTMLElement) edge.focus({ preventScroll: true });
}
