/*
 * Turns a dataset into a header and body of text cells, swaps them into the table in one go, and
 * marks it ready or empty.
 */
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import type { RuntimeDataset } from '../types';
import { asElement, setState } from './states';

/**
 * Null and undefined become blank, while 0 and false keep their text.
 */
const textOf = (value: unknown) => String(value ?? '');

/** A plain table of the rows, which the page's own styles dress. */
export function renderNativeTable(element: HTMLElement, { columns, data }: RuntimeDataset): HTMLTableElement {
  // Another kind of element is replaced in the page, so callers must go on with the returned
  // table.
  const table = asElement(element, 'table');
  const names = Array.isArray(columns) ? columns : [];
  const rows = Array.isArray(data) ? data : [];
  const head = h('tr').children(...names.map((name) => h('th').attr('scope', 'col').innerText(textOf(name))));
  // The columns set the width: with three names, a row of two values gets a blank third cell.
  const cellsOf = (row: unknown) => names.map((_, place) => textOf(Array.isArray(row) ? row[place] : ''));
  const body = rows.map((row) => h('tr').children(...cellsOf(row).map((text) => h('td').innerText(text))));
  if (rows.length === 0) {
    const nothing = h('td', 'html-bi-native-table-state').innerText(displayText('暂无数据'));
    // Without columns the span is still 1.
    body.push(h('tr').children(nothing.attr('colspan', Math.max(1, names.length))));
  }
  table.replaceChildren(h('thead').child(head).el, h('tbody').children(...body).el);
  setState(table, rows.length > 0 ? 'ready' : 'empty');
  return table;
}
