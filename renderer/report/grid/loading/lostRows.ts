import type { ReportV2Config, TemplateCell, TemplateGroup } from '../../../contracts/reportTemplate';
import type { ReportDataset } from '../../../contracts/sheet';
import { parseRange } from '../../../kernel/cells/addresses';
import { recordOf } from '../../../kernel/records';
import { countsDifferent, isKnownAggregate } from '../../engine/data/aggregate';
import { compileFilter, isKnownFilter } from '../../engine/data/filter';
import { type DatasetRead, formulaOf, type ReferenceNode } from '../../formula/evaluate/compile';
import { hiddenColumns, maskedColumns } from './datasets';

/** What a cell has whose value nobody knows: "#N/A". */
const UNKNOWN = '=NA()';

/** A name as it is compared; stored templates may lack one. */
const plain = (name: string | null | undefined) => name?.toLowerCase() ?? '';

interface Place {
  sheet: number;
  row: number;
  cell: TemplateCell;
}

/**
 * The template without what nobody told: rows that did not come, columns that the reader may not see or that are gone, how
 * many different values he sees masks of, and numbers for which a newer program has a rule that this one lacks. Of nothing,
 * a sum or a count would read 0 and look like an answer, so these cells and all that are computed from them say that they are
 * not known.
 */
export function withoutLostRows(config: ReportV2Config, datasets: readonly ReportDataset[]): ReportV2Config {
  const { lost, isHidden, isMasked, lacks } = gapsOf(datasets);
  const places = config.sheets.flatMap(({ rows = [] }, sheet) =>
    rows.flatMap(({ index: row, cells }) => cells.map((cell): Place => ({ sheet, row, cell }))),
  );
  const unknown = new Set<Place>();
  const isLost = (name: string | null | undefined) => lost.has(plain(name));
  const groups = config.sheets.map((sheet) => groupsIn(sheet.groups ?? []));
  const isFilteredUnseen = (group: TemplateGroup, sheet: number) => {
    const fields = filterFields(group);
    const sources = new Set(
      fields.length > 0
        ? places.flatMap(
            (place) =>
              (place.sheet === sheet && holds(group.range, place) ? place.cell.binding?.source : undefined) ?? [],
          )
        : [],
    );
    return [...sources].some((source) => fields.some((field) => isHidden({ source, field })));
  };
  const emptied = groups.map((own, sheet) =>
    own.filter((group) => needsLost(group, isLost) || !choosesRows(group) || isFilteredUnseen(group, sheet)),
  );
  for (const place of places) {
    const { binding } = place.cell;
    if (!binding) continue;
    const isInEmptied = emptied[place.sheet]!.some(({ range }) => holds(range, place));
    const isTotal = binding.role === 'measure' && !groups[place.sheet]!.some((group) => lists(group, place));
    const hasNoRule = isTotal && !isKnownAggregate(binding.aggregate);
    const countsMasks = isTotal && countsDifferent(binding.aggregate) && isMasked(binding);
    if (isInEmptied || hasNoRule || countsMasks || isLost(binding.source) || lacks(binding)) unknown.add(place);
  }

  const isMissed = ({ dataset, fields }: DatasetRead) =>
    isLost(dataset) || fields.some((field) => isHidden({ source: dataset, field }));
  addReaders(unknown, places, { names: config.sheets.map(({ name }) => plain(name)), isMissed });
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
  // Of datasets that share a name, cells have the rows of the first. Formulas may use either of its names.
  const first = new Map<string, ReportDataset>();
  const names = [...datasets.map(({ name }) => name), ...datasets.map(({ oname }) => oname)];
  for (const [place, name] of names.entries()) {
    const known = plain(name);
    if (known && !first.has(known)) first.set(known, datasets[place % datasets.length]!);
  }
  const lost = new Set([...first].flatMap(([name, { isFailed }]) => (isFailed ? name : [])));
  const isAmong = (columnsOf: typeof hiddenColumns) => {
    const columns = new Map([...first].map(([source, { response_data }]) => [source, columnsOf(response_data)]));
    return ({ source, field }: Binding) => columns.get(plain(source))?.includes(field) === true;
  };
  const isHidden = isAmong(hiddenColumns);
  const isMasked = isAmong(maskedColumns);
  const answers = datasets.map(({ response_data }) => recordOf(response_data).columns);
  const lacks = (binding: Binding) => {
    if (isHidden(binding)) return true;
    const columns = recordOf(first.get(plain(binding.source))?.response_data).columns;
    // A joined dataset may have it instead.
    return isNamed(columns) && answers.every((other) => Array.isArray(other) && !other.includes(binding.field));
  };
  return { lost, isHidden, isMasked, lacks };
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

/** Whether anybody knows which rows the filters of a group mean. */
const choosesRows = ({ filter, headerFilter }: TemplateGroup): boolean =>
  isKnownFilter(filter) && (headerFilter ?? []).every(isKnownFilter);

/** The columns by which a group chooses its rows. */
function filterFields({ filter, headerFilter = [] }: TemplateGroup): string[] {
  const fields: string[] = [];
  const note = (field: string) => {
    fields.push(field);
    return () => undefined;
  };
  for (const own of [filter, ...headerFilter]) if (own) compileFilter(own, note);
  return fields;
}

const lists = ({ range, noAggregate }: TemplateGroup, place: Place) => noAggregate === true && holds(range, place);

function withoutJoins(group: TemplateGroup, emptied: readonly TemplateGroup[]): TemplateGroup {
  const { join, ...rest } = group;
  const children = group.children?.map((child) => withoutJoins(child, emptied));
  return { ...rest, ...(join && !emptied.includes(group) && { join }), ...(children && { children }) };
}

function holds(range: string | undefined, { row, cell }: Place): boolean {
  const area = range ? parseRange(range) : undefined;
  return Boolean(area && area.sr <= row && row <= area.er && area.sc <= cell.col && cell.col <= area.ec);
}

/** Adds the formulas that read missing rows or any of the cells, and those that read them in turn. */
function addReaders(
  unknown: Set<Place>,
  places: readonly Place[],
  { names, isMissed }: { names: readonly string[]; isMissed(read: DatasetRead): boolean },
): void {
  const readers = places.flatMap((place) => {
    const formula = place.cell.formula ? formulaOf(String(place.cell.formula)) : undefined;
    if (formula?.datasetReads.some(isMissed)) unknown.add(place);
    return formula ? { place, areas: formula.references.map((node) => areaOf(node, place.sheet, names)) } : [];
  });
  // The set grows while it is read, until nothing more follows from it.
  for (const known of unknown) {
    for (const { place, areas } of readers) if (areas.some((area) => isIn(area, known))) unknown.add(place);
  }
}

/** What a reference names, each from one end to the other. */
type Area = Record<'sheets' | 'rows' | 'columns', readonly [from: number, to: number]>;

function areaOf(node: ReferenceNode, own: number, names: readonly string[]): Area {
  const [first, last] = node.kind === 'range' ? [node.first, node.last] : [node.ref, node.ref];
  const from = node.sheetName === undefined ? own : names.indexOf(node.sheetName.toLowerCase());
  const to = node.lastSheetName === undefined ? from : names.indexOf(node.lastSheetName.toLowerCase());
  return { sheets: [from, to], rows: [first.row, last.row], columns: [first.col, last.col] };
}

const isBetween = (value: number, [one, other]: readonly [number, number]) =>
  Math.min(one, other) <= value && value <= Math.max(one, other);

const isIn = ({ sheets, rows, columns }: Area, { sheet, row, cell }: Place) =>
  isBetween(sheet, sheets) && isBetween(row, rows) && isBetween(cell.col, columns);
