/** Tables that scripts of pages make with one call: `lmtable('#sales', { type: 2 }, definition, rows, fields)`. */
import { extendDisplayTexts } from '../../widgets/base/texts';
import type { OlderTableOptions, TableBinding, TableDefinition, TableRows } from './contracts';
import { OlderTable } from './OlderTable';

const modules = new Map<string, unknown>();

function create(
  place: string | HTMLElement,
  options: OlderTableOptions = {},
  definition?: TableDefinition,
  rows?: TableRows,
  binding?: Partial<TableBinding>,
): OlderTable {
  const element = typeof place === 'string' ? document.querySelector<HTMLElement>(place) : place;
  if (!element) throw new Error(`No element for the table: ${place}`);
  options.showBottombarMenu = false;
  return new OlderTable(element, options, definition, rows, binding);
}

export const lmtable = Object.assign(create, {
  /** Keeps modules of the page for its other scripts. */
  install(added: Readonly<Record<string, unknown>>): void {
    for (const [name, module] of Object.entries(added)) modules.set(name, module);
  },
  /** Messages of tables that are made from now on: the Chinese text, and what stands for it. */
  locale(_language: string, messages: Record<string, string>): void {
    extendDisplayTexts(messages);
  },
});
