/** Tables that scripts of pages make with one call: `lmtable('#sales', { type: 2 }, definition, rows, fields)`. */
import { recordOf } from '../../kernel/records';
import type { OlderTableOptions, TableBinding, TableDefinition, TableRows } from './contracts';
import { OlderTable } from './OlderTable';
import { pageSpeech, speechOf } from './texts';

const modules = new Map<string, unknown>();
/** Scripts make a table anew in its place, and never end the one before. */
const tables = new WeakMap<HTMLElement, OlderTable>();
let speech = pageSpeech;

function create(
  place: string | HTMLElement,
  options?: OlderTableOptions | null,
  definition?: TableDefinition,
  rows?: TableRows,
  binding?: Partial<TableBinding>,
): OlderTable {
  const element = typeof place === 'string' ? document.querySelector<HTMLElement>(place) : place;
  if (!element) throw new Error(`No element for the table: ${place}`);
  const own = options ?? {};
  own.showBottombarMenu = false;
  tables.get(element)?.destroy();
  const table = new OlderTable(element, own, definition, rows, binding, speech);
  tables.set(element, table);
  return table;
}

export const lmtable = Object.assign(create, {
  /** Keeps modules of the page for its other scripts. */
  install(added: Readonly<Record<string, unknown>>): void {
    for (const [name, module] of Object.entries(recordOf(added))) modules.set(name, module);
  },
  /** The language of tables that are made from now on, and messages that take the place of ours. */
  locale(language: string, messages?: unknown): void {
    speech = speechOf(language, messages);
  },
});
