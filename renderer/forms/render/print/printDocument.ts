/**
 * A filled form as an HTML page for the paper. Every text of the form and its values is escaped on its way here; markup
 * comes from `displayValue`, which cleans it.
 */
import type { FormField, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { displayValue, escapeHtml, isEmptyValue } from '../displayValue';
import type { DisplayNames } from '../registry';
import { isRowList, parsePath, readPath } from '../schema/paths';
import { fixedText } from '../widgets/fixedTexts';

export interface PrintConfig extends DisplayNames {
  /** In place of the form's own. */
  title?: string;
  /** Style rules after the usual ones. */
  customStyle?: string;
}

export interface FormSnapshot {
  schema: FormSchema;
  values: Json;
}

export interface PrintEntry {
  /** Dotted, from the root of the values. */
  path: string;
  /**
   * Set on the title row of a group. The fields of the group follow as entries of their own.
   */
  schema: FormField;
  isGroup?: boolean;
}

/** More columns go into a table of their own below. */
const MOST_COLUMNS = 6;
const EMPTY = '<span class="empty">-</span>';

/**
 * The child selectors keep the 24% label width to the outer table, so heads of nested tables don't
 * get it. They name `tbody` because the HTML parser adds one around the rows.
 */
const STYLE = `
body { margin: 24px; font: 14px/1.6 "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif; color: #1f1f1f; }
h1 { margin: 0 0 16px; font-size: 20px; text-align: center; }
table { width: 100%; border-collapse: collapse; }
tr { break-inside: avoid; }
th, td { padding: 6px 10px; text-align: left; vertical-align: top; border: 1px solid #d9d9d9; overflow-wrap: anywhere; }
th { font-weight: 500; background: #fafafa; }
body > table > tbody > tr > th { width: 24%; }
.array-wrap table { margin-bottom: 8px; }
.divider-row td { border-left: 0; border-right: 0; }
.divider-line { border-top: 1px solid #d9d9d9; }
.file-list { padding: 0; margin: 0; list-style: none; }
.img-thumb { max-width: 160px; max-height: 120px; margin: 2px; vertical-align: top; }
.empty { color: #bfbfbf; }
`;

/**
 * An object whose `widgetType` is "field" counts as one value and goes to `displayValue` whole.
 */
const isGroup = ({ type, properties, widgetType }: FormField) =>
  (type === 'object' || type === 'void') && properties !== undefined && widgetType !== 'field';

/** What is hidden stays away, with all that it holds. */
export const collectPrintEntries = ({ properties = {} }: FormField, prefix = ''): PrintEntry[] =>
  Object.entries(properties).flatMap(([key, schema]): PrintEntry[] => {
    const path = prefix ? `${prefix}.${key}` : key;
    // Only the value true hides. A template string here would let the field print, so templates
    // must be resolved before.
    if (schema.hidden === true) return [];
    if (!isGroup(schema)) return [{ path, schema }];
    return [{ path, schema, isGroup: true }, ...collectPrintEntries(schema, path)];
  });

/**
 * The fallback is escaped too, as it is a key or path from the schema.
 */
const titleOf = ({ title }: FormField, otherwise = '') =>
  escapeHtml(typeof title === 'string' && title ? title : otherwise);

/**
 * `content` goes in as markup, so callers must pass text that is already escaped.
 */
const wideRow = (content: string, style = '', attributes = '') =>
  `<tr${attributes}><td colspan="2"${style && ` style="${style}"`}>${content}</td></tr>`;

function renderRow({ path, schema, isGroup: isTitle }: PrintEntry, values: Json, names: DisplayNames): string {
  const title = titleOf(schema);
  // A group without a title adds no row, but its fields still print.
  if (isTitle) return title && wideRow(title, 'background: #fafafa; font-weight: 600');
  // This must come before the general `void` case, which would drop a divider without a title;
  // here its line stays.
  if (schema.type === 'void' && String(schema.widget).toLowerCase() === 'divider') {
    const heading = title && `<div style="text-align: center; font-weight: 500; color: #666">${title}</div>`;
    return wideRow(`${heading}<div class="divider-line"></div>`, '', ' class="divider-row"');
  }
  if (schema.type === 'void') return title && wideRow(title, 'background: #f0f0f0; font-weight: 600; font-size: 14px');
  const value = readPath(values, parsePath(path));
  // Without a title the whole path is the label, such as "group.x"; cells of a list fall back to
  // the bare key.
  const label = titleOf(schema, path);
  // A list takes the full width, with its label above it, because its tables need the room.
  if (schema.type === 'array' && schema.items) {
    const heading = `<div style="font-weight: 600; margin-bottom: 6px">${label}</div>`;
    return `<tr><td colspan="2" class="array-wrap">${heading}${renderPrintArray(value, schema, names)}</td></tr>`;
  }
  return `<tr><th>${label}</th><td>${formatPrintValue(value, schema, names)}</td></tr>`;
}

export const renderPrintRows = (entries: readonly PrintEntry[], values: Json, names: DisplayNames): string =>
  entries.map((entry) => renderRow(entry, values, names)).join('');

/**
 * Calls itself through `renderPrintArray` and `renderPrintSubTable`, so a list inside a cell
 * becomes a table in that cell, and a group there becomes lines of "title: value".
 */
export function formatPrintValue(value: unknown, schema: FormField, names: DisplayNames): string {
  // Comes first, so an empty list or group shows one dash instead of a bare table or labels
  // without values.
  if (isEmptyValue(value)) return EMPTY;
  if (isRowList(schema)) return renderPrintArray(value, schema, names);
  if (!isGroup(schema)) return displayValue(schema, value, names).html || EMPTY;
  // A group in a cell.
  const fields = Object.entries(schema.properties ?? {}).filter(([, field]) => field.hidden !== true);
  return fields
    .map(([key, field]) => `${titleOf(field, key)}: ${formatPrintValue(readPath(value, [key]), field, names)}`)
    .join('<br>');
}

/**
 * Anything but a filled array prints the dash. Items without properties have no columns and are
 * left to `displayValue` as one value.
 */
export function renderPrintArray(value: unknown, schema: FormField, names: DisplayNames): string {
  if (!Array.isArray(value) || value.length === 0) return EMPTY;
  const columns = schema.items?.properties;
  if (!columns) return displayValue(schema, value, names).html;
  // Hiding a column here removes it from all rows.
  const keys = Object.keys(columns).filter((key) => columns[key]?.hidden !== true);
  // With 14 shown columns, 14 / 6 rounds up to 3 groups, and the slices from 0, 6 and 12 hold 6, 6
  // and 2 keys. If all columns are hidden there are no groups, and the result is an empty string.
  const groups = Array.from({ length: Math.ceil(keys.length / MOST_COLUMNS) }, (_, place) =>
    keys.slice(place * MOST_COLUMNS, (place + 1) * MOST_COLUMNS),
  );
  return groups.map((group) => renderPrintSubTable(group, columns, value, names)).join('');
}

/**
 * Each key must exist in `columns`. Every table goes through all rows in the same order, so the
 * nth row of one table continues the nth row of the table before it.
 */
export function renderPrintSubTable(
  keys: readonly string[],
  columns: Readonly<Record<string, FormField>>,
  rows: readonly unknown[],
  names: DisplayNames,
): string {
  const heads = keys.map((key) => `<th style="width: auto">${titleOf(columns[key]!, key)}</th>`).join('');
  const cells = (row: unknown) =>
    keys.map((key) => `<td>${formatPrintValue(readPath(row, [key]), columns[key]!, names)}</td>`).join('');
  return `<table><tr>${heads}</tr>${rows.map((row) => `<tr>${cells(row)}</tr>`).join('')}</table>`;
}

export function buildPrintDocument({ schema, values }: FormSnapshot, config: PrintConfig = {}): string {
  // `titleOf` only tests here whether the schema has a usable title. The raw text is taken,
  // because the next line escapes it: escaping twice would print "A & B" as "A &amp; B". What
  // remains in `names` goes down to the cells.
  const { title = titleOf(schema) && String(schema.title), customStyle = '', ...names } = config;
  // An empty title, from the config or the form, falls back to the fixed text in the locale of the
  // names.
  const heading = escapeHtml(title || fixedText('print_default_title', names.locale));
  const rows = renderPrintRows(collectPrintEntries(schema), values, names);
  // The custom rules stand after the usual ones, so they win where both are equally specific.
  const head = `<meta charset="utf-8"><title>${heading}</title><style>${STYLE}${customStyle}</style>`;
  return `<!doctype html><html><head>${head}</head><body><h1>${heading}</h1><table>${rows}</table></body></html>`;
}
