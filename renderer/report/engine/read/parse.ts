/*
 * Turns a stored template into the model that later stages read, bringing its older spellings into
 * one form. parse copies the template, settles how cells grow, checks the result and then builds
 * the model sheet by sheet; parseUnchecked takes the same way for one sheet without the check.
 * Within a sheet the merges are gathered first, because the rows take their spans from them, and
 * conditions are completed last, on the finished model. Keys without a value are mostly left out
 * by `present`.
 */
import type {
  Expansion,
  JoinRelation,
  ReportV2Config,
  TemplateCell as StoredCell,
  TemplateBinding,
  TemplateGroup,
  TemplateSheet,
} from '../../../contracts/reportTemplate';
import { cellKey, parseRange, rangeName } from '../../../kernel/cells/addresses';
import { deepCopy, isAbsent, isRecord } from '../../../kernel/records';
import { completeConditions } from './kinds';
import type {
  DataSourceModel,
  GroupModel,
  JoinModel,
  KeyPair,
  ModelRow,
  ReportModel,
  SheetModel,
  TemplateCell,
} from './model';
import { parseStyle, present } from './styles';
import { rangeToA1Text, sourceName, validateConfig } from './validate';

/** Reads a template. The caller's own record is never changed. */
export function parse(template: ReportV2Config): ReportModel {
  // The steps that follow write into the record: normalizeExpansion sets expansions, and
  // validateConfig takes bindings off cells.
  const config = deepCopy(template);
  // This runs before the check so that a true flag can replace a bad expansion name first. The
  // config may still be null or have no sheets here; the loop then does nothing, and
  // validateConfig reports it.
  for (const sheet of listed(config?.sheets)) {
    for (const row of listed(sheet?.rows)) listed(row?.cells).forEach(normalizeExpansion);
  }
  validateConfig(config);
  // Each sheet gets this same array, not a copy, so a change made through one sheet shows in all.
  const parameters = Array.isArray(config.parameters) ? config.parameters : undefined;
  return present({
    version: config.version,
    name: config.name || undefined,
    parameters,
    sheets: config.sheets.map((sheet) => present({ ...parseSheet(sheet), parameters })),
  });
}

/** Lists that had gaps were stored with null in them. */
export const listed = <Entry>(value: readonly Entry[] | null | undefined): readonly Entry[] =>
  Array.isArray(value) ? value.filter((entry) => !isAbsent(entry)) : [];

/**
 * The order matters: normalizeExpansion computes the index, with 1 for down and 2 for right, so
 * that 3 is both.
 */
const EXPANSIONS: Expansion[] = ['none', 'down', 'right', 'both'];

/** The flags of a stored cell say more than the name that some also carry. */
function normalizeExpansion(cell: StoredCell): void {
  const { expandDown, expandRight, expansion } = cell;
  const hasFlags = expandDown || expandRight;
  const down = hasFlags ? expandDown : expansion === 'down' || expansion === 'both';
  const right = hasFlags ? expandRight : expansion === 'right' || expansion === 'both';
  // When neither direction is set the name stays untouched, so "none" survives and an unknown name
  // reaches validateConfig.
  if (down || right) cell.expansion = EXPANSIONS[(down ? 1 : 0) + (right ? 2 : 0)];
}

/** One sheet without any check: the older expansion also shows what this engine refuses. */
export function parseUnchecked(sheet: TemplateSheet): SheetModel {
  // Bindings that validateConfig would remove stay on their cells here, and unknown expansion
  // names pass through.
  const copy = deepCopy(sheet);
  for (const row of listed(copy.rows)) listed(row.cells).forEach(normalizeExpansion);
  return parseSheet(copy);
}

function parseSheet(sheet: TemplateSheet): SheetModel {
  const { columnsReport, treeReport, paging, print, pageLayoutContext, defaultRowHeight, defaultColWidth } = sheet;
  // Must come before the rows: it reads the stored spans, and withSpans then writes the joined
  // result back to the parsed cells.
  const merges = normalizeSheetMerges(sheet);
  const model: SheetModel = present({
    name: sheet.name,
    rows: withSpans(listed(sheet.rows).map(parseRow), merges),
    // Cells name their styles by place.
    styles: (Array.isArray(sheet.styles) ? sheet.styles : []).map((style) => parseStyle(style ?? {})),
    groups: listed(sheet.groups).map(parseGroup),
    merges,
    columns: listed(sheet.columns).map((column) => ({ ...column })),
    dataSources: listed(sheet.dataSources).map(parseDataSource),
    conditionalFormats: listed(sheet.conditionalFormats).flatMap(({ range, rules }) => {
      // A range may be text or already a rectangle. A format whose range can't be read is dropped,
      // and the sheet is still read.
      const rect = typeof range === 'string' ? parseRange(range) : range;
      return rect ? [{ range: rect, rules: [...listed(rules)] }] : [];
    }),
    validations: [...listed(sheet.validations)],
    columnsReport,
    treeReport,
    paging,
    print,
    pageLayoutContext,
    defaultRowHeight,
    defaultColWidth,
  });
  // Works in place and needs the finished model, since a condition may take its kind from a bound
  // cell or from a field of a data source.
  completeConditions(model);
  return model;
}

/**
 * Gaps in the list don't shift anything, because each row carries its own index. Cells come out in
 * ascending order of column, whatever order they were stored in.
 */
const parseRow = ({ index, cells, height, hide }: NonNullable<TemplateSheet['rows']>[number]): ModelRow =>
  present({
    index,
    cells: listed(cells)
      .map(parseCell)
      .sort((left, right) => left.col - right.col),
    height,
    hide,
  });

/** What a cell computes. Some templates have it as the text of the cell, and some without its "=". */
function formulaOf({ formula, binding, text }: StoredCell): string | undefined {
  // "SUM(A1:A3)" becomes "=SUM(A1:A3)".
  if (formula) return String(formula).startsWith('=') ? String(formula) : `=${formula}`;
  // In a bound cell, text that starts with "=" is no formula, and the binding stays.
  return !binding && typeof text === 'string' && text.startsWith('=') ? text : undefined;
}

function parseCell(stored: StoredCell): TemplateCell {
  const { expandDown, expandRight, text, ...cell } = stored;
  const formula = formulaOf(stored);
  const parsed = present({
    ...cell,
    formula,
    expansion: cell.expansion || undefined,
    // What a formula computes shows in place of the field that the cell was bound to before.
    binding: cell.binding && !formula ? parseBinding(cell.binding) : undefined,
    warn: Array.isArray(cell.warn) && cell.warn.length > 0 ? cell.warn : undefined,
    rowSpan: spanOf(cell.rowSpan),
    colSpan: spanOf(cell.colSpan),
  });
  // Text is added after `present`, so a stored null survives. Text equal to the formula is left
  // out, as it would say the same twice.
  return text === undefined || text === formula ? parsed : { ...parsed, text };
}

/**
 * "3" gives 3 and 2.7 gives 2; 1, 0 and what is no number give nothing.
 */
const spanOf = (span: unknown) => (Number(span) > 1 ? Math.floor(Number(span)) : undefined);

const parseBinding = ({ source, field, role, merge, sort, aggregate, fieldType }: TemplateBinding): TemplateBinding =>
  present({ source, field, role, merge, sort, aggregate, fieldType });

const parseDataSource = (source: NonNullable<TemplateSheet['dataSources']>[number]): DataSourceModel => {
  const { sourceType, sourceRef, id, displayName, fields } = source;
  // The name falls back from name to id to sourceRef, while sourceRef falls back the other way, to
  // id and then to the name. A source with only the id "a" gets "a" for both.
  const name = sourceName(source);
  return present({
    name,
    sourceType,
    sourceRef: String(sourceRef || id || name),
    id,
    displayName,
    fields: Array.isArray(fields) ? fields.map((field) => ({ ...field })) : undefined,
  });
};

/**
 * Calls itself for the children, so groups nested at any depth get the same form. A join without a
 * main source is dropped.
 */
function parseGroup(group: TemplateGroup): GroupModel {
  const { label, noAggregate, join, sort, filter, headerFilter, repeat, children } = group;
  return present({
    range: rangeToA1Text(group.range) || undefined,
    label: label || undefined,
    noAggregate,
    join: join?.mainSource ? parseJoin(join) : undefined,
    sort,
    filter,
    headerFilter,
    repeat: isRecord(repeat)
      ? {
          isRepeat: Boolean(repeat.isRepeat),
          repeatKey: String(repeat.repeatKey ?? ''),
          repeatValue: String(repeat.repeatValue ?? ''),
        }
      : undefined,
    children: Array.isArray(children) ? children.map(parseGroup) : undefined,
  });
}

const parseJoin = ({ mainSource, joinType, relations }: NonNullable<TemplateGroup['join']>): JoinModel =>
  present({ mainSource, joinType, relations: listed(relations).map(parseRelation) });

function parseRelation({
  source,
  targetSource,
  joinType,
  on,
  onFields,
  fields,
}: JoinRelation): JoinModel['relations'][number] {
  // A `fields` list takes precedence over `on` and `onFields`, even when it is empty. Pairs that
  // lack either side are dropped.
  const pairs: readonly KeyPair[] = Array.isArray(fields)
    ? listed(fields)
        .map(({ sourceField, targetField }) => ({ local: sourceField, foreign: targetField }))
        .filter(({ local, foreign }) => local && foreign)
    : listed(onFields);
  // `on` is present in every relation and is the first pair where there is one; `onFields` appears
  // only for two pairs or more and then repeats the first.
  return present({
    source: source || targetSource,
    joinType,
    on: pairs[0] ?? (Array.isArray(fields) ? undefined : on) ?? { local: '', foreign: '' },
    onFields: pairs.length > 1 ? [...pairs] : undefined,
  });
}

/** A merge may stand in the sheet's list alone: its first cell then spans the others all the same. */
function withSpans(rows: ModelRow[], merges: readonly string[]): ModelRow[] {
  // Merges are looked up by their top left cell. Where two share it, the later one counts, and
  // those made by spans stand after the listed ones.
  const corners = new Map(
    merges.flatMap((name) => {
      const range = parseRange(name);
      return range ? [[cellKey(range.sr, range.sc), range]] : [];
    }),
  );
  for (const { index, cells } of rows) {
    for (const cell of cells) {
      const merge = corners.get(cellKey(index, cell.col));
      if (!merge) continue;
      // B1:D2 has rows 0 to 1 and columns 1 to 3, so its first cell gets rowSpan 2 and colSpan 3.
      // A direction of one cell writes nothing.
      if (merge.er > merge.sr) cell.rowSpan = merge.er - merge.sr + 1;
      if (merge.ec > merge.sc) cell.colSpan = merge.ec - merge.sc + 1;
    }
  }
  return rows;
}

/** The merges that the sheet lists, and those that its cells make by their spans. */
function normalizeSheetMerges({ merges, rows }: TemplateSheet): string[] {
  const spans = listed(rows).flatMap(({ index, cells }) =>
    listed(cells)
      .map(({ col, rowSpan, colSpan }) => ({
        sr: index,
        sc: col,
        er: index + (spanOf(rowSpan) ?? 1) - 1,
        ec: col + (spanOf(colSpan) ?? 1) - 1,
      }))
      .filter(({ sr, sc, er, ec }) => er > sr || ec > sc)
      .map(rangeName),
  );
  // Duplicates are found by their text alone, so two spellings of one range both stay.
  return [...new Set([...listed(merges), ...spans])];
}
