/*
 * Finds what is wrong or misleading in a formula as it is typed and, where a better text can be
 * worked out, offers it as a replacement. The text is read in two ways: a scan yields calls,
 * quotes and parentheses even while the formula is half written, and a parse yields the tree whose
 * references are checked. Separate checks turn these into diagnostics with offsets into the text,
 * and one function joins them by rank. Nothing is kept between runs: datasets, the check of
 * references and the formula's own cell come in with the options.
 */
import { cellName, parseCell } from '../../../kernel/cells/addresses';
import { type FormulaMetadata, getFormulaMetadata, listFormulaMetadata } from '../catalogue';
import type { FormulaSheet } from '../contracts';
import { type CellRef, type FormulaNode, parseFormulaText, REPORT } from '../syntax';
import { findDataset } from './completions';
import type { DatasetMetadataProvider, EditorDataset } from './datasets';
import { designedSheet, movingCells, ownRowOnly } from './meaning';
import {
  escapeFormulaString,
  type FormulaCall,
  type FormulaScan,
  maskStringContents,
  parseStringArgument,
  type Span,
  scanFormula,
} from './scanFormula';
import { nearest } from './similar';
import { say } from './texts';

/**
 * Each key must equal its value, because the code of a diagnostic is typed by the keys.
 */
export const FORMULA_DIAGNOSTIC = {
  SYNTAX: 'SYNTAX',
  UNKNOWN_FUNCTION: 'UNKNOWN_FUNCTION',
  ARGUMENT_COUNT: 'ARGUMENT_COUNT',
  DATASET_NOT_FOUND: 'DATASET_NOT_FOUND',
  FIELD_NOT_FOUND: 'FIELD_NOT_FOUND',
  REFERENCE: 'REFERENCE',
  WHOLE_LINES: 'WHOLE_LINES',
  FIELD_TYPE: 'FIELD_TYPE',
  MOVING_CELL: 'MOVING_CELL',
  OWN_ROW: 'OWN_ROW',
} as const;

export interface DiagnosticSuggestion {
  label: string;
  replacement: string;
  /**
   * Counted in the whole formula, not from the start of the diagnostic.
   */
  replaceRange: Span;
}

export interface FormulaDiagnostic extends Span {
  code: keyof typeof FORMULA_DIAGNOSTIC;
  message: string;
  /**
   * An error keeps the general "not recognised" message away, a warning does not. Neither stops an
   * edit session from committing.
   */
  severity: 'error' | 'warning';
  suggestions: DiagnosticSuggestion[];
  /** Only the end is missing. */
  isUnfinished?: boolean;
}

/** A reference as it is written: one or two addresses, which a whole column of another sheet lacks. */
export interface FormulaReference {
  sheetName?: string;
  endSheetName?: string;
  start?: string;
  end?: string;
}

export interface DiagnosisOptions {
  functionRegistry?: object | null;
  metadataProvider: DatasetMetadataProvider;
  /** Whether the cells of a reference exist. */
  validateReference?(reference: FormulaReference): boolean;
  /** The cell of the formula. */
  place?: Place;
}

type Place = CellRef & { sheet: FormulaSheet };

/**
 * Takes only start and end from what it is given, so calls, arguments and tree nodes can be passed
 * as spans. Whatever stands in the last argument overrides the defaults, such as the severity.
 */
const diagnostic = (
  code: FormulaDiagnostic['code'],
  { start, end }: Span,
  message: string,
  more: Partial<FormulaDiagnostic> = {},
): FormulaDiagnostic => ({ code, start, end, message, severity: 'error', suggestions: [], ...more });

/** What is wrong with a formula that is being written, the most important first. */
export function diagnoseFormula(text: string, options: DiagnosisOptions): FormulaDiagnostic[] {
  const scan = scanFormula(text);
  // The third argument asks for a tree even of a broken formula. The parse further down leaves it
  // out and may therefore yield nothing.
  const tree = parseFormulaText(text, REPORT, true)!;
  // The order of this list is the rank of the messages, so a new check belongs where its
  // importance puts it.
  const found = [
    ...validateSigns(text),
    ...validateBrackets(text, scan),
    ...validateFinalSyntax(text),
    ...scan.calls.flatMap((call) => validateFunction(call, options.functionRegistry)),
    ...scan.calls.flatMap((call) => validateArgumentCount(call, text)),
    ...scan.calls.flatMap((call) => validateGetfield(call, options.metadataProvider)),
    ...validateReferences(tree, text, options),
    ...scan.calls.flatMap((call) => validateKnownFieldTypes(call, scan.calls, options.metadataProvider)),
    ...(options.place ? misleading(tree, text, options.place) : []),
  ];
  // The strict parse is the last resort: it counts only when no check has found an error. Warnings
  // do not count here, as they explain no refusal.
  const isRefused = !found.some(({ severity }) => severity === 'error') && !parseFormulaText(text, REPORT);
  return isRefused ? [diagnostic('SYNTAX', { start: 0, end: text.length }, say('公式无法识别。')), ...found] : found;
}

const WIDE = '（），：；“”‘’！＝＋－＊／＜＞％＆';
/**
 * Matches the wide signs place by place: "，" is at index 2 there and "," at index 2 here. A sign
 * added to one string needs its partner at the same index in the other.
 */
const NARROW = `(),:;""''!=+-*/<>%&`;
/**
 * Quoted parts come first, so they are swallowed whole and the wide signs in them stay as they
 * are. The closing quote is optional, which lets a text still being typed reach to the end.
 */
const OUTSIDE_QUOTES = new RegExp(`"(?:[^"]|"")*"?|'(?:[^']|'')*'?|[${WIDE}]`, 'g');
const narrowed = (text: string) =>
  text.replace(OUTSIDE_QUOTES, (part) => (part.length === 1 ? (NARROW[WIDE.indexOf(part)] ?? part) : part));

/** An input method writes wide commas and parentheses, which look nearly like those of formulas. */
function validateSigns(text: string): FormulaDiagnostic[] {
  // A lone quote at the end of the text is also a match of length one, hence the second test.
  const wide = [...text.matchAll(OUTSIDE_QUOTES)].filter(([part]) => part.length === 1 && WIDE.includes(part));
  const [first] = wide;
  if (!first) return [];
  // One replacement mends all the signs at once. In "=SUM（A1，B1）" the wide signs stand at 4, 7 and
  // 10, so the range is 4 to 11 and the replacement "(A1,B1)".
  const range = { start: first.index, end: wide.at(-1)!.index + 1 };
  const replacement = narrowed(text.slice(range.start, range.end));
  const suggestions = [{ label: replacement, replacement, replaceRange: range }];
  return [
    diagnostic('SYNTAX', range, say('“{sign}”是全角符号，公式中请使用半角符号。', { sign: first[0] }), { suggestions }),
  ];
}

function validateBrackets(text: string, scan: FormulaScan): FormulaDiagnostic[] {
  const open = (start: number, message: string) =>
    diagnostic('SYNTAX', { start, end: text.length }, message, { isUnfinished: true });
  // An open quote is reported alone, since the parentheses behind it belong to the text and not to
  // the formula.
  if (scan.inString) return [open(scan.stringStart, say('文本缺少右引号。'))];
  if (scan.inQuotedSheetName) return [open(scan.quotedSheetNameStart, say('工作表名称缺少右引号。'))];
  const { unexpectedClosingParen: extra, unclosedParen } = scan;
  // A negative position means that there is none. The extra parenthesis is not marked as
  // unfinished, because no further typing at the end can mend it.
  return [
    ...(extra < 0 ? [] : [diagnostic('SYNTAX', { start: extra, end: extra + 1 }, say('多余的右括号。'))]),
    ...(unclosedParen < 0 ? [] : [open(unclosedParen, say('缺少右括号。'))]),
  ];
}

function validateFinalSyntax(text: string): FormulaDiagnostic[] {
  const written = text.trimEnd();
  const isUnfinished = true;
  if (written === '=') {
    return [diagnostic('SYNTAX', { start: 0, end: text.length }, say('公式等号后缺少表达式。'), { isUnfinished })];
  }
  // Measured without trailing blanks, so that for "=A1+ " the mark falls on the plus, 3 to 4.
  const last = { start: written.length - 1, end: written.length };
  return /[-+*/^&=<>:,]$/.test(maskStringContents(written))
    ? [diagnostic('SYNTAX', last, say('公式末尾存在不完整的运算符或参数。'), { isUnfinished })]
    : [];
}

function validateFunction({ name, nameStart, nameEnd }: FormulaCall, registry?: object | null): FormulaDiagnostic[] {
  // Only the registry's own functions count, so an inherited name such as toString does not pass
  // for one.
  const isKnown = registry && Object.hasOwn(registry, name) && typeof (registry as never)[name] === 'function';
  // Filled in before the formula is computed.
  if (isKnown || name === '$PARAM' || getFormulaMetadata(name)) return [];
  const range = { start: nameStart, end: nameEnd };
  const names = listFormulaMetadata(registry).map((metadata) => metadata.name);
  // Among four hundred names many are somewhat alike.
  const suggestions = nearest(name, names, 2).map((label) => ({ label, replacement: label, replaceRange: range }));
  return [diagnostic('UNKNOWN_FUNCTION', range, say('函数“{name}”不存在。', { name }), { suggestions })];
}

interface CountBounds {
  min: number;
  max: number;
  repeatGroupSize: number;
}

/**
 * A repeating parameter or group lifts the upper bound to infinity. Without metadata all three
 * numbers are 0, so callers must rule out unknown functions first.
 */
export function argumentCountBounds(metadata: FormulaMetadata | undefined): CountBounds {
  const parameters = metadata?.parameters ?? [];
  const group = parameters.find(({ repeatGroup }) => repeatGroup)?.repeatGroup;
  return {
    min: parameters.filter(({ optional }) => !optional).length,
    max: parameters.some(({ repeat, repeatGroup }) => repeat || repeatGroup)
      ? Number.POSITIVE_INFINITY
      : parameters.length,
    repeatGroupSize: group ? parameters.filter(({ repeatGroup }) => repeatGroup === group).length : 0,
  };
}

const fillsGroups = (metadata: FormulaMetadata | undefined, count: number): boolean => {
  const { repeatGroupSize } = argumentCountBounds(metadata);
  // Arguments must differ from the listed parameters by whole groups. With three parameters, two
  // of them a group, 5 fits (2 % 2 is 0) and 4 does not (1 % 2 is 1). Fewer arguments give a
  // negative remainder or zero, so the comparison with 0 still holds.
  return repeatGroupSize === 0 || (count - (metadata?.parameters.length ?? 0)) % repeatGroupSize === 0;
};

export function hasValidArgumentCount(metadata: FormulaMetadata | undefined, count: number): boolean {
  const { min, max } = argumentCountBounds(metadata);
  return count >= min && count <= max && fillsGroups(metadata, count);
}

function validateArgumentCount({ name, args, nameStart, end }: FormulaCall, text: string): FormulaDiagnostic[] {
  const metadata = getFormulaMetadata(name);
  if (!metadata || hasValidArgumentCount(metadata, args.length)) return [];
  const { min, max } = argumentCountBounds(metadata);
  const message =
    args.length < min
      ? say('函数 {name} 至少需要 {count} 个参数。', { name, count: min })
      : args.length > max
        ? say('函数 {name} 最多接受 {count} 个参数。', { name, count: max })
        : say('函数 {name} 的参数必须成组出现。', { name });
  // The end of a call is the index of its closing parenthesis, or the length of the text while it
  // is open. An open call may still gain arguments, but too many stay too many.
  const isUnfinished = end === text.length && args.length <= max;
  return [
    diagnostic('ARGUMENT_COUNT', { start: nameStart, end: Math.min(end + 1, text.length) }, message, { isUnfinished }),
  ];
}

/** Fields whose names come close to a missing one. */
export const similarFields = (name: string, dataset: EditorDataset, argument: Span): DiagnosticSuggestion[] =>
  nearest(
    name,
    dataset.fields.map((field) => field.name),
  ).map((label) => ({
    label,
    replacement: escapeFormulaString(label),
    replaceRange: { start: argument.start, end: argument.end },
  }));

export function validateGetfield({ name, args }: FormulaCall, provider: DatasetMetadataProvider): FormulaDiagnostic[] {
  // Only a dataset written as a plain text can be looked up; any other first argument is passed
  // over.
  const named = name === 'GETFIELD' ? parseStringArgument(args[0]) : undefined;
  if (!named) return [];
  const dataset = findDataset(provider, named.value);
  if (!dataset) {
    return [diagnostic('DATASET_NOT_FOUND', named, say('数据集“{name}”不存在。', { name: named.value }))];
  }
  const fields = parseStringArgument(args[1]);
  // One argument may list several fields, as in "a, b". Blanks around the names and empty parts
  // are dropped.
  const names = (fields?.value ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
  // Only the first missing field is reported, and its case must match, although the dataset is
  // found without regard to case.
  const missing = names.find((field) => !dataset.fields.some((known) => known.name === field));
  if (!fields || missing === undefined) return [];
  const message = say('数据集 {dataset} 中未找到字段“{field}”。', { dataset: dataset.name, field: missing });
  // A suggestion replaces the whole argument, which would wipe out the other fields of a list.
  const suggestions = names.length === 1 ? similarFields(missing, dataset, fields) : [];
  return [diagnostic('FIELD_NOT_FOUND', fields, message, { suggestions })];
}

/** Fields of texts and dates where a function adds up numbers. */
export function validateKnownFieldTypes(
  { name, args }: FormulaCall,
  calls: readonly FormulaCall[],
  provider: DatasetMetadataProvider,
): FormulaDiagnostic[] {
  const parameters = getFormulaMetadata(name)?.parameters ?? [];
  return args.flatMap((argument, place) => {
    // Arguments beyond the listed parameters are judged by the last one.
    const parameter = parameters[place] ?? parameters.at(-1);
    if (parameter?.type !== 'number-array') return [];
    // The call must fill the whole argument: in GETFIELD(…)+1 the ends differ and nothing is
    // reported.
    const getfield = calls.find(
      (call) => call.name === 'GETFIELD' && call.nameStart === argument.start && call.end === argument.end - 1,
    );
    const [dataset, field] = (getfield?.args ?? []).map(parseStringArgument);
    // A list such as "a,b" is looked up as one name, so normally only single fields are judged.
    const known =
      dataset && field && findDataset(provider, dataset.value)?.fields.find((entry) => entry.name === field.value);
    if (!known?.dataType || known.dataType === 'number') return [];
    const kind = say(known.dataType === 'text' ? '文本' : '日期');
    const message = say('参数 {parameter} 需要数值字段，但“{field}”是{kind}字段。', {
      parameter: parameter.name,
      field: known.name,
      kind,
    });
    return [diagnostic('FIELD_TYPE', field!, message, { severity: 'warning' })];
  });
}

/** What is right and yet means something else than it seems to. */
function misleading(tree: FormulaNode, text: string, { sheet, ...own }: Place): FormulaDiagnostic[] {
  const sheetOf = (name: string) => {
    const found = sheet.spreadsheet?.getSheetByName(name);
    return found && designedSheet(found);
  };
  return [...movingCells(tree, text, sheetOf), ...ownRowOnly(tree, designedSheet(sheet), own)];
}

type ReferenceNode = Extract<FormulaNode, { kind: 'reference' | 'range' }>;

/** Whole columns or rows as far as they are filled, up to the formula where they hold it. */
function filledRange({ first, last }: Extract<ReferenceNode, { kind: 'range' }>, { sheet, ...own }: Place) {
  // Cells of the whole sheet are taken, not just those in the range, so the longest column decides
  // for all.
  const filled = designedSheet(sheet).cells.filter(({ cell }) => cell.text || cell.binding);
  // Endless rows mean whole columns: the end is then sought among rows, and the columns tell
  // whether the formula lies inside.
  const [line, across] = last.row === Number.POSITIVE_INFINITY ? (['row', 'col'] as const) : (['col', 'row'] as const);
  const isInside = own[across] >= first[across] && own[across] <= last[across];
  // Rows count from 0. For A:A with cells filled down to row 9 and the formula in A5 (row 4), the
  // end is min(9, 3) = 3, giving A1:A4; a formula in column C would get A1:A10. Stopping above the
  // formula keeps it from referring to itself. An empty sheet, or a formula in the first row,
  // gives -1 and no range.
  const end = Math.min(Math.max(-1, ...filled.map((cell) => cell[line])), isInside ? own[line] - 1 : Infinity);
  const corner = { ...last, [line]: end };
  return end < 0 ? undefined : `${cellName(first.row, first.col)}:${cellName(corner.row, corner.col)}`;
}

/** No cell has such an address, however it goes on. */
const ROW_ZERO = /^\$?[A-Z]{1,3}\$?0/i;

function validateReferences(
  tree: FormulaNode,
  text: string,
  { validateReference: isValid, place }: DiagnosisOptions,
): FormulaDiagnostic[] {
  const found: FormulaDiagnostic[] = [];
  const check = (node: ReferenceNode, isCounted: boolean) => {
    const { sheetName, lastSheetName: endSheetName } = node;
    const sheets = {
      ...(sheetName !== undefined && { sheetName }),
      ...(endSheetName !== undefined && { endSheetName }),
    };
    const [first, last] = node.kind === 'range' ? [node.first, node.last] : [node.ref];
    const isWhole =
      last !== undefined && (last.row === Number.POSITIVE_INFINITY || last.col === Number.POSITIVE_INFINITY);
    // The sheets are tried without addresses first, so a missing sheet gets its own message
    // instead of one about its cells.
    if (sheetName !== undefined && isValid && !isValid(sheets)) {
      const name = endSheetName === undefined ? sheetName : `${sheetName}:${endSheetName}`;
      found.push(diagnostic('REFERENCE', node, say('工作表“{name}”不存在。', { name })));
    } else if (isWhole) {
      // Whole lines of another sheet raise no warning, nor do those handed directly to ROWS or
      // COLUMNS.
      if (sheetName !== undefined || isCounted) return;
      const meant = place && filledRange(node as Extract<ReferenceNode, { kind: 'range' }>, place);
      const { start, end } = node;
      const suggestions = meant ? [{ label: meant, replacement: meant, replaceRange: { start, end } }] : [];
      const message = say('本工作表的整列或整行引用按 0 计算。');
      found.push(diagnostic('WHOLE_LINES', node, message, { severity: 'warning', suggestions }));
    } else {
      const start = cellName(first.row, first.col);
      const addresses = last ? { start, end: cellName(last.row, last.col) } : { start };
      // Without a check from the caller, each address is accepted.
      if (!isValid || isValid({ ...sheets, ...addresses })) return;
      const reference = text.slice(node.start, node.end);
      found.push(diagnostic('REFERENCE', node, say('引用“{reference}”不存在。', { reference })));
    }
  };
  const visit = (node: FormulaNode, isCounted = false): void => {
    if (node.kind === 'reference' || node.kind === 'range') check(node, isCounted);
    else if (node.kind === 'function') {
      // Parameters of the query go by any name.
      if (node.name.startsWith('$')) return;
      // Holds for direct arguments only: in ROWS(A:A+1) the sum is visited afresh and A:A is
      // warned about.
      const counts = /^(?:ROWS|COLUMNS)$/i.test(node.name);
      for (const argument of node.args) visit(argument, counts);
    } else if (node.kind === 'binary') {
      visit(node.left);
      visit(node.right);
    } else if (node.kind === 'unary') visit(node.argument);
    else if (node.kind === 'name') {
      // What stands at the end may yet become a function or a sheet.
      const isUnfinished = node.end === text.length && !ROW_ZERO.test(node.name);
      found.push(
        diagnostic('REFERENCE', node, say('引用“{reference}”不存在。', { reference: node.name }), { isUnfinished }),
      );
    } else if (node.kind === 'error' && node.value === '#REF!') {
      found.push(diagnostic('REFERENCE', node, say('引用“{reference}”不存在。', { reference: node.value })));
    }
  };
  visit(tree);
  return found;
}

/** Whether the cells of a reference lie in the sheet of the formula, or in those that it names. */
export function validateWorkbookReference(
  reference: FormulaReference,
  sheet: FormulaSheet | null | undefined,
): boolean {
  // With no sheet there is nothing to compare with, so the reference is let through.
  if (!sheet) return true;
  const { sheetName, endSheetName, start, end } = reference;
  const { spreadsheet } = sheet;
  let targets: readonly (FormulaSheet | undefined)[] = [sheet];
  if (sheetName !== undefined && endSheetName !== undefined) {
    // A run of sheets goes by their order in the workbook: with first and last at 0 and 2,
    // slice(0, 3) takes three sheets. A missing name becomes -1, and a run written backwards is
    // refused.
    const [first, last] = [sheetName, endSheetName].map((name) => spreadsheet?.getSheetIndexByName(name) ?? -1);
    if (first! < 0 || last! < first!) return false;
    targets = spreadsheet!.datas.slice(first, last! + 1);
  } else if (sheetName !== undefined) {
    // An unknown name puts undefined into the list, which fails below.
    targets = [spreadsheet?.getSheetByName(sheetName)];
  }
  // May be empty, when only the sheets are asked about; then it is enough that they exist.
  const addresses = [start, end].filter((address) => address !== undefined);
  return targets.every(
    (target) =>
      target !== undefined &&
      addresses.every((address) => {
        const cell = parseCell(address);
        // Rows and columns count from 0, so with 100 rows A100 (row 99) is inside and A101 is not.
        return cell !== undefined && cell.row < target.reader.rowCount && cell.col < target.reader.colCount;
      }),
  );
}
