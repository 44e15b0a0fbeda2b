import { type FormulaMetadata, formatFormulaSignature, getFormulaMetadata, listFormulaMetadata } from '../catalogue';
import type { FormulaType } from '../inferType';
import type { DatasetMetadataProvider, EditorDataset } from './datasets';
import { escapeFormulaString, type FormulaCall, parseStringArgument, type Span, scanFormula } from './scanFormula';

interface OpenFunction {
  name: string;
  argumentIndex: number;
}

/** What stands around the caret of a formula, and what may be completed there. */
export interface FormulaCursorContext {
  mode: 'function' | 'dataset' | 'field' | 'none';
  /** As much of the name as is typed. */
  query: string;
  /** What a completion replaces. */
  replaceRange: Span;
  /** Of a field. */
  datasetName?: string;
  /** The open calls around the caret, the innermost last. */
  parentFunctions: OpenFunction[];
  functionName?: string;
  argumentIndex?: number;
}

export interface FormulaCompletion {
  kind: 'function' | 'dataset' | 'field';
  label: string;
  detail: string;
  insertText: string;
  /** Where the caret goes, from the start of what is replaced. */
  cursorOffset: number;
  replaceRange: Span;
  signature?: string;
  metadata?: FormulaMetadata;
  datasetName?: string;
  dataType?: FormulaType;
}

/** Whether an argument names a dataset or its fields. */
function namedBy(call: FormulaCall | undefined): 'dataset' | 'field' | undefined {
  const type = getFormulaMetadata(call?.name)?.parameters[call!.commas.length]?.type;
  return type === 'dataset' || type === 'field' ? type : undefined;
}

export function getFormulaCursorContext(text: string, caret: number): FormulaCursorContext {
  const before = text.slice(0, caret);
  const scan = scanFormula(before);
  const open = scan.calls.filter(({ end }) => end === before.length);
  const parentFunctions = open.map(({ name, commas }) => ({ name, argumentIndex: commas.length }));
  const innermost = scan.unclosedParen === open.at(-1)?.openIndex ? open.at(-1) : undefined;
  const around = {
    parentFunctions,
    functionName: parentFunctions.at(-1)?.name,
    argumentIndex: parentFunctions.at(-1)?.argumentIndex,
  };
  const none = { ...around, mode: 'none' as const, query: '', replaceRange: { start: caret, end: caret } };
  if (scan.inQuotedSheetName || !text.startsWith('=')) return none;

  const named = namedBy(innermost);
  if (named && innermost) {
    const start = scan.inString ? scan.stringStart : (innermost.args.at(-1)?.start ?? caret);
    const typed = before.slice(start).trim();
    // Whatever is more than a name is an expression of its own.
    if (scan.inString || /^[\p{L}\p{N}_ ]*$/u.test(typed)) {
      const query = scan.inString ? before.slice(start + 1).replaceAll('""', '"') : typed;
      const replaceRange = { start: Math.min(start, caret), end: caret + restOfName(text.slice(caret), scan.inString) };
      const datasetName = named === 'field' ? parseStringArgument(innermost.args[0])?.value : undefined;
      return { ...around, mode: named, query, replaceRange, ...(datasetName !== undefined && { datasetName }) };
    }
  }
  if (scan.inString) return none;
  const [typed] = /[A-Za-z_$][\w.$]*$/.exec(before) ?? [];
  const [rest = ''] = /^[\w.$]*/.exec(text.slice(caret)) ?? [];
  const isWhole = typed && !/[\w.]/.test(before[caret - typed.length - 1] ?? '');
  // A function that has its parentheses needs no other name.
  if (!isWhole || /^\s*[(!:]/.test(text.slice(caret + rest.length))) return none;
  const replaceRange = { start: caret - typed.length, end: caret + rest.length };
  return { ...around, mode: 'function', query: typed, replaceRange };
}

/** What is left of a name behind the caret: up to its quote, if it has one. */
function restOfName(rest: string, isQuoted: boolean): number {
  if (!isQuoted) return /^[\p{L}\p{N}_]*/u.exec(rest)![0].length;
  // The next quote may begin another text.
  return /^[^",()]*"(?=\s*(?:[,)]|$))/.exec(rest)?.[0].length ?? 0;
}

const includesQuery = (name: string, query: string) => name.toLowerCase().includes(query.toLowerCase());

interface CompletionOptions {
  context: FormulaCursorContext | null | undefined;
  source?: string;
  functionRegistry?: object | null;
  metadataProvider: DatasetMetadataProvider | null | undefined;
}

/** What fits at the caret: functions by their beginning, datasets and fields by any part of their names. */
export function getFormulaCompletions({
  context,
  source = '',
  functionRegistry,
  metadataProvider,
}: CompletionOptions): FormulaCompletion[] {
  if (!context || !metadataProvider) return [];
  const { mode, query, replaceRange } = context;
  if (mode === 'function') return completeFunctions(query, replaceRange, functionRegistry);
  if (mode === 'dataset') {
    const comma = /^\s*,/.test(source.slice(replaceRange.end)) ? '' : ',';
    return metadataProvider
      .getDatasets()
      .filter(({ name, displayName }) => includesQuery(name, query) || includesQuery(displayName, query))
      .map(({ name, displayName }) => {
        const insertText = escapeFormulaString(name) + comma;
        const detail = displayName === name ? '' : displayName;
        return { kind: 'dataset', label: name, detail, insertText, cursorOffset: insertText.length, replaceRange };
      });
  }
  const dataset = mode === 'field' ? findDataset(metadataProvider, context.datasetName) : undefined;
  return (dataset?.fields ?? [])
    .filter(({ name }) => includesQuery(name, query))
    .map(({ name, dataType }) => {
      const insertText = escapeFormulaString(name);
      return {
        kind: 'field',
        label: name,
        detail: dataType ?? '',
        insertText,
        cursorOffset: insertText.length,
        replaceRange,
        datasetName: dataset!.name,
        ...(dataType && { dataType }),
      };
    });
}

function completeFunctions(query: string, replaceRange: Span, registry?: object | null): FormulaCompletion[] {
  const beginning = query.toUpperCase();
  return listFormulaMetadata(registry)
    .filter(({ name }) => name.startsWith(beginning))
    .map((metadata) => ({
      kind: 'function',
      label: metadata.name,
      detail: metadata.description,
      insertText: `${metadata.name}()`,
      cursorOffset: metadata.name.length + 1,
      replaceRange,
      signature: formatFormulaSignature(metadata),
      metadata,
    }));
}

/** By either of its names; a name that differs only in its case may be another dataset's. */
export const findDataset = (provider: DatasetMetadataProvider, name: string | undefined): EditorDataset | undefined =>
  provider.resolveDataset(name) ?? provider.getDatasets().find((dataset) => dataset.name === name);

/** The text after a completion, and where its caret is. */
export function applyFormulaCompletion(
  source: string | null | undefined,
  completion: Partial<Pick<FormulaCompletion, 'insertText' | 'cursorOffset' | 'replaceRange'>>,
): { text: string; selection: Span } {
  const text = String(source ?? '');
  const { insertText = '', cursorOffset, replaceRange } = completion;
  const start = replaceRange?.start ?? text.length;
  const end = replaceRange?.end ?? start;
  const caret = start + (Number.isInteger(cursorOffset) ? cursorOffset! : insertText.length);
  return { text: text.slice(0, start) + insertText + text.slice(end), selection: { start: caret, end: caret } };
}
