import type { ReportV2Config, TemplateCell, TemplateGroup } from '../../../contracts/reportTemplate';
import type { ReportDataset } from '../../../contracts/sheet';
import { parseRange } from '../../../kernel/cells/addresses';
import { recordOf } from '../../../kernel/records';
import { formulaOf, type ReferenceNode } from '../../formula/evaluate/compile';

/** What a cell has whose value nobody knows: "#N/A". */
const UNKNOWN = '=NA()';

interface Place {
  sheet: number;
  row: number;
  cell: TemplateCell;
}

/**
 * The template without what nobody told: rows that did not come, and columns that the reader may not see or that are gone.
 * Of nothing, a sum or a count would read 0 and look like an answer, so these cells and all that are computed from them say
 * that they are not known.
 */
export function withoutLostRows(config: ReportV2Config, datasets: readonly ReportDataset[]): ReportV2Config {
  const { lost, hidden, lacks } = gapsOf(datasets);
  const places = config.sheets.flatMap(({ rows = [] }, sheet) =>
    rows.flatMap(({ index: row, cells }) => cells.map((cell): Place => ({ sheet, row, cell }))),
  );
  const unknown = new Set<Place>();
  const isLost = (name: string | undefined) => name !== undefined && lost.has(name.toLowerCase());
  const emptied = config.sheets.map(({ groups = [] }) => groupsIn(groups).filter((group) => needsLost(group, isLost)));
  for (const place of places) {
    const { binding } = place.cell;
    if (!binding) continue;
    const isInEmptied = emptied[place.sheet]!.some(({ range }) => holds(range, place));
    if (isInEmptied || isLost(binding.source) || lacks(binding)) unknown.add(place);
  }

  const names = config.sheets.map(({ name }) => name.toLowerCase());
  let open = places.filter(({ cell }) => cell.formula);
  for (let before = -1; before !== unknown.size; ) {
    before = unknown.size;
    const found = open.filter((place) => readsUnknown(place, { unknown, names, lost, hidden }));
    for (const place of found) unknown.add(place);
    open = open.filter((place) => !unknown.has(place));
  }

  if (unknown.size === 0) return config;
  const cells = new Set([...unknown].map(({ cell }) => cell));
  const hide = (cell: TemplateCell): TemplateCell => {
    if (!cells.has(cell)) return cell;
    const { binding, links, text, ...rest } = cell;
    return { ...rest, formula: UNKNOWN };
  };
  return {
    ...config,
    sheets: config.sheets.map((sheet, index) => ({
      ...sheet,
      rows: sheet.rows?.map((row) => ({ ...row, cells: row.cells.map(hide) })),
      groups: sheet.groups?.map((group) => withoutJoins(group, emptied[index]!)),
    })),
  };
}

type Binding = Pick<NonNullable<TemplateCell['binding']>, 'source' | 'field'>;

function gapsOf(datasets: readonly ReportDataset[]) {
  // Of datasets that share a name, cells have the rows of the first.
  const first = new Map<string, ReportDataset>();
  for (const dataset of datasets) {
    const name = (dataset.name || dataset.oname)?.toLowerCase();
    if (name && !first.has(name)) first.set(name, dataset);
  }
  const lost = new Set([...first].flatMap(([name, { isFailed }]) => (isFailed ? name : [])));
  const hidden = [...first].flatMap(([source, { response_data }]) =>
    Object.entries(recordOf(recordOf(response_data).masked_columns)).flatMap(([field, mask]) =>
      recordOf(mask).mask_type === 'col_permission' ? { source, field } : [],
    ),
  );
  const answers = datasets.map(({ response_data }) => recordOf(response_data).columns);
  const lacks = ({ source, field }: Binding) => {
    const name = source.toLowerCase();
    if (hidden.some((column) => column.source === name && column.field === field)) return true;
    const columns = recordOf(first.get(name)?.response_data).columns;
    // A joined dataset may have it instead.
    return isNamed(columns) && answers.every((other) => Array.isArray(other) && !other.includes(field));
  };
  return { lost, hidden, lacks };
}

const isNamed = (columns: unknown) =>
  Array.isArray(columns) && columns.length > 0 && columns.every((name) => typeof name === 'string');

const groupsIn = (groups: readonly TemplateGroup[]): TemplateGroup[] =>
  groups.flatMap((group) => [group, ...groupsIn(group.children ?? [])]);

/** Whether a group has no rows at all without a lost dataset: its main one, or any where only common rows count. */
function needsLost({ join }: TemplateGroup, isLost: (name: string | undefined) => boolean): boolean {
  if (!join) return false;
  const joined = join.relations.flatMap(({ source, targetSource }) => [source, targetSource]);
  return isLost(join.mainSource) || (join.joinType === 'inner' && joined.some(isLost));
}

function withoutJoins(group: TemplateGroup, emptied: readonly TemplateGroup[]): TemplateGroup {
  const { join, ...rest } = group;
  const children = group.children?.map((child) => withoutJoins(child, emptied));
  return { ...rest, ...(join && !emptied.includes(group) && { join }), ...(children && { children }) };
}

function holds(range: string | undefined, { row, cell }: Place): boolean {
  const area = range ? parseRange(range) : undefined;
  return Boolean(area && area.sr <= row && row <= area.er && area.sc <= cell.col && cell.col <= area.ec);
}

interface Known {
  unknown: ReadonlySet<Place>;
  names: readonly string[];
  lost: ReadonlySet<string>;
  hidden: readonly Binding[];
}

function readsUnknown({ sheet, cell }: Place, { unknown, names, lost, hidden }: Known): boolean {
  const text = String(cell.formula);
  const formula = formulaOf(text);
  if (!formula) return false;
  const lower = text.toLowerCase();
  if (formula.readsDatasets) {
    if ([...lost].some((name) => lower.includes(name))) return true;
    if (hidden.some(({ source, field }) => lower.includes(source) && text.includes(field))) return true;
  }
  const means = (node: ReferenceNode, place: Place) => {
    const [first, last] = node.kind === 'range' ? [node.first, node.last] : [node.ref, node.ref];
    const isBetween = (value: number, one: number, other: number) =>
      Math.min(one, other) <= value && value <= Math.max(one, other);
    const from = node.sheetName === undefined ? sheet : names.indexOf(node.sheetName.toLowerCase());
    const to = node.lastSheetName === undefined ? from : names.indexOf(node.lastSheetName.toLowerCase());
    return (
      isBetween(place.sheet, from, to) &&
      isBetween(place.row, first.row, last.row) &&
      isBetween(place.cell.col, first.col, last.col)
    );
  };
  return formula.references.some((node) => [...unknown].some((place) => means(node, place)));
}
