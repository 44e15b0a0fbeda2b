/*
 * Holds a stored report template against the datasets of its report and lists the names that no
 * longer fit. `validateReportRefs` makes one `Check` around the catalogue and hands it to the
 * walkers, which go through bindings, formulas, groups, tree, paging, warnings and drill links
 * sheet by sheet, and through the parameters last. The walkers return nothing: what they find is
 * pushed onto `check.problems`, so the order of the calls is the order of the result. Unknown
 * sources are errors; the other findings are warnings.
 */
import type { ReportV2Config, TemplateCell, TemplateGroup, TemplateSheet } from '../../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../../contracts/sheet';
import type { Json } from '../../../../contracts/widget';
import { cellName, columnName, holdsCell, parseRange } from '../../../../kernel/cells/addresses';
import { isSameName } from '../../../../kernel/cells/references';
import { isRecord, recordOf, recordsIn } from '../../../../kernel/records';
import { type DesignedSheet, movingCells } from '../../../formula/edit/meaning';
import { parseFormulaText, REPORT } from '../../../formula/syntax';
import { buildCatalog, type Catalogue, type CatalogueItem } from './catalogue';
import { type RefCategory, type ReportRefProblem, say, truncate } from './messages';
import { collectColumns, extractGetfieldRefs, type FieldReference, parseRef } from './references';

/**
 * Where a problem stands. `label` opens the message and is also kept as `cellLabel`; `sheetName`
 * is empty for parameters, which belong to no sheet.
 */
interface Place {
  category: RefCategory;
  sheetName: string;
  label: string;
}

/** One look through a template, with what was found so far. */
class Check {
  readonly problems: ReportRefProblem[] = [];
  private readonly sources: readonly string[];
  /**
   * Keyed by the set itself and not by its content, so problems about the same fields share one
   * array instead of copying it each time.
   */
  private readonly lists = new Map<ReadonlySet<string>, readonly string[]>();

  constructor(readonly catalogue: Catalogue) {
    this.sources = catalogue.items.map(({ name }) => name);
  }

  /**
   * An empty or absent name counts as no source, so callers need not tell the two apart.
   */
  source(name: string | undefined): CatalogueItem | undefined {
    return name ? this.catalogue.bySource.get(name) : undefined;
  }

  /** Nobody can say that a field is missing where no fields are known. */
  hasField(source: string | undefined, field: string): boolean {
    // An unknown source passes here as well. That keeps one lost dataset from adding a warning for
    // each of its fields, but the caller has to report the source itself.
    const fields = this.source(source)?.fields;
    return !fields?.size || fields.has(field);
  }

  /**
   * The list is made at the first call and kept, so a set must not change once it has been listed.
   */
  listOf(names: ReadonlySet<string>): readonly string[] {
    const list = this.lists.get(names) ?? [...names];
    this.lists.set(names, list);
    return list;
  }

  sourceError({ category, sheetName, label }: Place, value: string): void {
    const available = this.sources;
    this.problems.push({
      ...{ severity: 'error', category, sheetName, cellLabel: label, refKind: 'source', badValue: value, available },
      message: say('{label}：引用的数据源「{value}」已不存在（现有：{list}）', {
        label,
        value,
        list: truncate(available),
      }),
    });
  }

  /**
   * `fields` is for callers that found the dataset by another way than `source()`; without it the
   * list comes from the source of that name. `available` keeps all names, while the message shows
   * a shortened list.
   */
  fieldWarn({ category, sheetName, label }: Place, source: string, value: string, fields?: ReadonlySet<string>): void {
    const available = this.listOf(fields ?? this.source(source)?.fields ?? new Set());
    this.problems.push({
      ...{ severity: 'warn', category, sheetName, cellLabel: label, refKind: 'field', badValue: value },
      ...{ sourceName: source, available },
      message: say('{label}：字段「{value}」不在数据源「{source}」中（现有：{list}）', {
        ...{ label, value, source },
        list: truncate(available),
      }),
    });
  }

  /** A reference that may leave out its source. */
  reference(place: Place, text: string, ownSource: string | undefined): void {
    // "orders.amount_q1" is read as the field "amount_q1" and then as "amount". One reading that
    // the source knows is enough; if none fits, the warning names the first.
    const readings = parseRef(text, (name) => this.source(name) !== undefined);
    const [first] = readings;
    if (!first) return;
    // A text without a point, such as "amount", has an empty source and falls back to the one
    // around it. Where there is none either, nothing can be said and nothing is reported.
    const source = first.source || ownSource;
    if (first.source && !this.source(first.source)) this.sourceError(place, first.source);
    else if (source && !readings.some(({ field }: FieldReference) => this.hasField(source, field))) {
      this.fieldWarn(place, source, first.field);
    }
  }
}

interface PlacedCell {
  row: number;
  cell: TemplateCell;
}

/**
 * The row number is the stored `index`, not the place in the list, so templates that leave out
 * empty rows still give the right addresses.
 */
const cellsOf = ({ rows = [] }: TemplateSheet): PlacedCell[] =>
  rows.flatMap(({ index, cells = [] }) => cells.map((cell) => ({ row: index, cell })));

function walkBinding(check: Check, sheetName: string, { row, cell: { col, binding } }: PlacedCell): void {
  if (!isRecord(binding)) return;
  const { source, field, role, aggregate } = binding;
  // A function, so that the label is only put together for a cell that has a problem.
  const place = (): Place => ({
    category: 'binding',
    sheetName,
    label: say('单元格 {cell}', { cell: cellName(row, col) }),
  });
  // A lost source is told alone; its fields are not looked at. A binding without a source passes
  // both checks.
  if (source && !check.source(source)) check.sourceError(place(), source);
  else if (source && field && !check.hasField(source, field)) check.fieldWarn(place(), source, field);
  // Independent of the check above: a measure with a lost source and no aggregate gives two
  // problems. No name is wrong here, hence the empty `badValue`.
  if (role !== 'measure' || aggregate) return;
  const { category, label } = place();
  check.problems.push({
    ...{ severity: 'warn', category, sheetName, cellLabel: label, refKind: 'field', badValue: '' },
    message: say('{label} 角色为度量(measure)但缺少聚合方式 aggregate，转换时会报错', { label }),
  });
}

function walkFormula(check: Check, sheetName: string, { row, cell: { col, formula } }: PlacedCell): void {
  if (typeof formula !== 'string') return;
  const told = new Set<string>();
  // True once per key: `add` returns the set, which is truthy, and a second call finds the key. A
  // formula that names the same lost field three times gives one warning.
  const isNew = (key: string) => !told.has(key) && told.add(key);
  for (const { source, fields } of extractGetfieldRefs(formula)) {
    const place = (): Place => ({
      ...{ category: 'formula', sheetName },
      label: say('单元格 {cell} 的公式', { cell: cellName(row, col) }),
    });
    // Looked up in lower case, so the case in which a formula writes the dataset makes no
    // difference, unlike in a binding.
    const item = check.catalogue.byFormulaName.get(source.toLowerCase());
    if (!item) {
      if (isNew(source)) check.sourceError(place(), source);
      continue;
    }
    if (item.fields.size === 0) continue;
    for (const field of fields) {
      // The key takes the name from the catalogue, so "Orders" and "ORDERS" in one formula count
      // as one source. `item.fields` is passed on because the spelling in the formula may not be
      // found by `source()`.
      if (!item.fields.has(field) && isNew(`${item.name}\0${field}`))
        check.fieldWarn(place(), source, field, item.fields);
    }
  }
}

/** Cells of other sheets that stand elsewhere once these have their rows. */
function walkOtherSheets(
  check: Check,
  sheetName: string,
  { row, cell: { col, formula } }: PlacedCell,
  sheetOf: (name: string) => DesignedSheet | undefined,
): void {
  // Parsing is the costly part, and formulas without "!" are spared it.
  const tree = typeof formula === 'string' && formula.includes('!') ? parseFormulaText(formula, REPORT, true) : null;
  if (!tree) return;
  // `start` and `end` are places in the formula text, so `badValue` is the reference just as the
  // author wrote it.
  for (const { message, start, end } of movingCells(tree, formula!, sheetOf)) {
    const label = say('单元格 {cell} 的公式', { cell: cellName(row, col) });
    check.problems.push({
      ...{ severity: 'warn', category: 'formula', sheetName, cellLabel: label, refKind: 'cell' },
      ...{ badValue: formula!.slice(start, end), message: say('{label}：{message}', { label, message }) },
    });
  }
}

/** The source of the first bound cell, in a range where one is given. */
function firstSource(cells: readonly PlacedCell[], range?: string): string | undefined {
  // Ranges may be written "A2-B2" as well as "A2:B2". Without a usable area, each bound cell of
  // the sheet is a candidate, and the first in stored order wins.
  const area = range ? parseRange(range.replace('-', ':')) : undefined;
  const found = cells.find(
    ({ row, cell: { col, binding } }) => binding?.source && (!area || holdsCell(area, row, col)),
  );
  return found?.cell.binding?.source;
}

function walkGroup(check: Check, sheetName: string, cells: readonly PlacedCell[], group: TemplateGroup): void {
  const { range = '', sort, filter, repeat, join, children } = group;
  const place: Place = { category: 'group', sheetName, label: say('分组 {range}', { range }) };
  const own = firstSource(cells, range);
  // Fields named by sorting, by the filter at any depth, and by the repeat key if repeating is on.
  // The set below drops doubles and the type check drops what is no text.
  const names = [
    ...recordsIn(sort).map(({ field }) => field),
    ...collectColumns(filter),
    ...(repeat?.isRepeat ? [repeat.repeatKey] : []),
  ];
  // A group may say the same of a field in several places.
  for (const name of new Set(names)) if (typeof name === 'string') check.reference(place, name, own);
  // A relation that gives no `source` is known by its `targetSource`.
  for (const { targetSource, source = targetSource, fields = [] } of recordsIn(join?.relations) as Json[]) {
    const target = String(source ?? '');
    if (target && !check.source(target)) check.sourceError(place, target);
    for (const { sourceField, targetField } of recordsIn(fields)) {
      // Each side of a pair is looked up in its own dataset: `sourceField` in the main source,
      // `targetField` in the joined one.
      const pairs = [
        [join!.mainSource, sourceField],
        [target, targetField],
      ] as const;
      for (const [name, field] of pairs) {
        if (typeof field === 'string' && field && !check.hasField(name, field)) check.fieldWarn(place, name, field);
      }
    }
  }
  // Outside the loop, so a lost main source is told once per group, however many relations use it.
  if (join?.mainSource && !check.source(join.mainSource)) check.sourceError(place, join.mainSource);
  // Children get the cells of the whole sheet, because each finds its own source by its own range.
  for (const child of children ?? []) walkGroup(check, sheetName, cells, child);
}

function walkTreePaging(check: Check, sheetName: string, sheet: TemplateSheet, cells: readonly PlacedCell[]): void {
  const { treeReport, paging } = sheet;
  // If the range has no bound cell, the first bound cell of the sheet decides.
  const mainSource = (range?: string) => firstSource(cells, range) ?? firstSource(cells);
  if (isRecord(treeReport)) {
    const source = mainSource(treeReport.group || treeReport.targetGroup);
    for (const member of ['idField', 'parentField', 'leafField']) {
      const field = treeReport[member];
      if (!source || typeof field !== 'string' || !field || check.hasField(source, field)) continue;
      check.fieldWarn({ category: 'tree', sheetName, label: say('树形报表 {member}', { member }) }, source, field);
    }
  }
  // Both spellings of paging by group are accepted, the word and the number 1. Other kinds of
  // paging have no field to check.
  if (!isRecord(paging) || (paging.type !== 'perGroup' && paging.type !== 1)) return;
  const { groupBy, targetGroup } = paging as { groupBy?: string; targetGroup?: string };
  const source = mainSource(targetGroup);
  if (source && groupBy && !check.hasField(source, groupBy)) {
    check.fieldWarn({ category: 'paging', sheetName, label: say('分页(perGroup)', {}) }, source, groupBy);
  }
}

/**
 * A compared cell as "row:column", counted like `row` and `col` of the cells: "1:4" is row 1,
 * column 4.
 */
const COORDINATE = /^(\d+):(\d+)$/;

function walkWarn(check: Check, sheetName: string, cells: readonly PlacedCell[], { row, cell }: PlacedCell): void {
  if (!cell.warn?.length) return;
  const name = cellName(row, cell.col);
  for (const column of new Set(collectColumns(cell.warn))) {
    const [, ownRow, col] = COORDINATE.exec(column) ?? [];
    if (col === undefined) {
      const place: Place = { category: 'warn', sheetName, label: say('单元格 {cell} 的预警', { cell: name }) };
      // Bare digits are no name of a field and are passed over. Any other text is a reference,
      // which may leave out the source of the cell that has the warning.
      if (!/^\d+$/.test(column)) check.reference(place, column, cell.binding?.source);
      continue;
    }
    const inColumn = cells.filter(({ cell: other }) => other.col === Number(col) && other.binding?.source);
    // The exact cell if it is bound, otherwise the first bound cell of the column: "5:2" with
    // bound cells in rows 1 and 3 of column 2 takes row 1.
    const compared = inColumn.find((other) => other.row === Number(ownRow)) ?? inColumn[0];
    const { source, field } = compared?.cell.binding ?? {};
    // A lost source was already told by `walkBinding` for the compared cell.
    if (!source || !field || !check.source(source) || check.hasField(source, field)) continue;
    const label = say('单元格 {cell} 的预警(列 {column})', { cell: name, column: columnName(Number(col)) });
    check.fieldWarn({ category: 'warn', sheetName, label }, source, field);
  }
}

function walkDrill(check: Check, sheetName: string, { row, cell: { col, links, binding } }: PlacedCell): void {
  if (!links?.length || !check.source(binding?.source)) return;
  for (const { key = '', type, value, fromField } of links.flatMap((link) => recordsIn((link as Json).params))) {
    // Only parameters of type 1, or with `fromField` true, are taken to name a field in `value`.
    // `Number` also accepts a stored "1".
    if ((Number(type) !== 1 && fromField !== true) || typeof value !== 'string' || !value) continue;
    const values = { cell: cellName(row, col), key: String(key) };
    const place: Place = { category: 'drill', sheetName, label: say('单元格 {cell} 穿透参数「{key}」', values) };
    check.reference(place, value, binding!.source);
  }
}

/** Also as the query panel stores them, with the looks of the panel around them. */
function definitionsOf(parameters: unknown): Json[] {
  if (Array.isArray(parameters)) return recordsIn(parameters);
  return recordsIn(recordOf(recordOf(parameters).paramsManagement).paramsConfig);
}

function walkParams(check: Check, parameters: unknown): void {
  for (const definition of definitionsOf(parameters)) {
    const { name, label, linkSheet, optionsType, linkColumn } = definition;
    const base = say('参数「{name}」', { name: String(label || name || say('未命名', {})) });
    // `text` has its own {label}, which is filled with the name of the parameter.
    const place = (text: string): Place => ({ category: 'param', sheetName: '', label: say(text, { label: base }) });
    const source = typeof linkSheet === 'string' ? linkSheet : '';
    const item = check.source(source);
    if (!item) {
      // A leftover `linkSheet` only matters while the options come from a dataset, which is
      // `optionsType` 2. Without a known dataset the remaining checks have nothing to compare
      // with.
      if (source && Number(optionsType) === 2) check.sourceError(place('{label} 关联数据表'), source);
      continue;
    }
    const { actual, show } = recordOf(definition.sheetOptions);
    if (typeof actual === 'string' && actual && !check.hasField(source, actual)) {
      check.fieldWarn(place('{label} 取值(实际)列'), source, actual);
    }
    if (typeof show === 'string' && show && !check.hasField(source, show)) {
      check.fieldWarn(place('{label} 显示列'), source, show);
    }
    // The choices may come from another dataset than the rows that they filter.
    const isKnown = (column: string) =>
      check.catalogue.items.some(({ fields, params }) => fields.size === 0 || fields.has(column) || params.has(column));
    // A single dataset without known fields lets each column pass, since the column could belong
    // to it.
    if (typeof linkColumn === 'string' && linkColumn && !isKnown(linkColumn)) {
      check.fieldWarn(place('{label} 过滤'), source, linkColumn);
    }
    const { open, assParams } = recordOf(definition.associationParamsOption);
    if (open !== true) continue;
    for (const { sheetParamsValue } of recordsIn(assParams)) {
      const value = String(sheetParamsValue ?? '');
      // A value may name a parameter or a field of the linked dataset, though the message lists
      // the parameters alone.
      if (!value || item.params.has(value) || item.fields.has(value)) continue;
      const available = check.listOf(item.params);
      const { category, label: cellLabel } = place('{label} 关联数据表参数');
      check.problems.push({
        ...{ severity: 'warn', category, sheetName: '', cellLabel, refKind: 'field', badValue: value },
        ...{ sourceName: source, available },
        message: say('{label}：关联的数据表参数「{value}」不存在（现有参数：{list}）', {
          ...{ label: base, value },
          list: truncate(available),
        }),
      });
    }
  }
}

/** Where a template names datasets, fields and parameters that its report no longer has, in the order of its sheets. */
export function validateReportRefs(
  config: Partial<ReportV2Config> = {},
  datasets: readonly ReportDatasetEntry[] = [],
): ReportRefProblem[] {
  const check = new Check(buildCatalog(Array.isArray(datasets) ? datasets : []));
  const sheets = Array.isArray(config.sheets) ? config.sheets : [];
  const designed = new Map<string, DesignedSheet>();
  // Finds a sheet by the name in a formula and prepares its cells at the first request. The entry
  // is kept under the stored name, so different spellings share it.
  const sheetOf = (name: string) => {
    const found = sheets.find((sheet) => isRecord(sheet) && isSameName(String(sheet.name), name)) as TemplateSheet;
    if (found && !designed.has(found.name)) {
      const cells = cellsOf(found).map(({ row, cell }) => ({ row, col: cell.col, cell }));
      designed.set(found.name, { name: found.name, cells });
    }
    return designed.get(found?.name);
  };
  for (const [place, sheet] of sheets.entries()) {
    if (!isRecord(sheet)) continue;
    // Entries that are no records are skipped but still counted: an unnamed sheet in third place
    // is "sheet3" either way.
    const name = String(sheet.name || `sheet${place + 1}`);
    const cells = cellsOf(sheet as TemplateSheet);
    // One loop for each kind of check, not one loop for all, so the problems of a sheet come
    // grouped by kind.
    for (const cell of cells) walkBinding(check, name, cell);
    for (const cell of cells) walkFormula(check, name, cell);
    for (const cell of cells) walkOtherSheets(check, name, cell, sheetOf);
    for (const group of (sheet as TemplateSheet).groups ?? []) walkGroup(check, name, cells, group);
    walkTreePaging(check, name, sheet as TemplateSheet, cells);
    for (const cell of cells) walkWarn(check, name, cells, cell);
    for (const cell of cells) walkDrill(check, name, cell);
  }
  walkParams(check, config.parameters);
  return check.problems;
}
