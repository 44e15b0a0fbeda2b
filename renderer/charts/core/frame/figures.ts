import { h } from '../../../widgets/base/h';
import { cssPrefix } from '../base/cssPrefix';

/** Whoever hears a table wants no more; the export has all. */
export const MOST_ROWS = 50;
const NAMED_ROWS = 3;

interface Figures {
  /** The title of the widget, and what kind of drawing it is. */
  names: readonly string[];
  columns: readonly string[];
  /** The first ones. */
  rows: readonly (readonly unknown[])[];
}

const HEARD = `${cssPrefix}-chart_figures`;

/** A place for what is heard, not seen. */
export const heardOnly = () => h('div', HEARD);

/** Says what a drawing shows to those who can't see it: a name with its first values, and a table that only they find. */
export function describeDrawing(drawing: HTMLElement, { names, columns, rows }: Figures): void {
  const first = rows.slice(0, NAMED_ROWS).map((row) => row.join(' '));
  const more = rows.length > NAMED_ROWS ? '…' : '';
  drawing.role = 'img';
  drawing.ariaLabel = [...names, first.join(', ') + more].filter(Boolean).join(', ');

  const line = (tag: 'th' | 'td', cells: readonly unknown[]) =>
    h('tr').children(...cells.map((cell) => h(tag).innerText(String(cell ?? ''))));
  const table = h('table').attr('aria-label', names.join(', '));
  table.children(line('th', columns), ...rows.map((row) => line('td', row)));
  const place = heardOnly().child(table).el; // a table would be as wide as its texts
  const known = drawing.nextElementSibling;
  if (known?.classList.contains(HEARD)) known.replaceWith(place);
  else drawing.after(place);
}
