import type { TypeName } from '../../contracts/sheet';
import { functionTable, reportDescriptions } from './library/functionTable';
import { signatures } from './library/signatures';

/** What an argument may be. A "number-array" is a range of numbers; "dataset" and "field" name data of the report. */
export interface FormulaParameter {
  name: string;
  type: 'number' | 'number-array' | 'array' | 'value' | 'dataset' | 'field';
  optional?: boolean;
  /** The last one may come again. */
  repeat?: boolean;
  /** Parameters of one name repeat together. */
  repeatGroup?: string;
}

export interface FormulaMetadata {
  name: string;
  description: string;
  /** None where it depends on the arguments. */
  returnType?: TypeName | null;
  parameters: FormulaParameter[];
}

const parameter =
  (type: FormulaParameter['type']) =>
  (name: string, more: Partial<FormulaParameter> = {}): FormulaParameter => ({ name, type, ...more });
const [number, numbers, array, value] = [
  parameter('number'),
  parameter('number-array'),
  parameter('array'),
  parameter('value'),
];
const optional = { optional: true };
const criteria = { repeatGroup: 'criteria' };

/** The functions whose arguments are known. */
export const BUILTIN_FORMULAS: Omit<FormulaMetadata, 'description'>[] = [
  { name: 'SUM', returnType: 'number', parameters: [number('number', { repeat: true })] },
  {
    name: 'SUMIF',
    returnType: 'number',
    parameters: [array('range'), value('criteria'), numbers('sum_range', optional)],
  },
  {
    name: 'SUMIFS',
    returnType: 'number',
    parameters: [numbers('sum_range'), array('criteria_range', criteria), value('criteria', criteria)],
  },
  { name: 'COUNTIF', returnType: 'number', parameters: [array('range'), value('criteria')] },
  {
    name: 'COUNTIFS',
    returnType: 'number',
    parameters: [array('criteria_range', criteria), value('criteria', criteria)],
  },
  { name: 'IF', parameters: [value('logical_test'), value('value_if_true'), value('value_if_false', optional)] },
  { name: 'IFERROR', parameters: [value('value'), value('value_if_error')] },
  {
    name: 'VLOOKUP',
    parameters: [value('lookup_value'), array('table_array'), number('col_index_num'), value('range_lookup', optional)],
  },
  { name: 'INDEX', parameters: [array('array'), number('row_num'), number('column_num', optional)] },
  {
    name: 'MATCH',
    returnType: 'number',
    parameters: [value('lookup_value'), array('lookup_array'), number('match_type', optional)],
  },
  {
    name: 'GETFIELD',
    parameters: [
      parameter('dataset')('dataset_name'),
      parameter('field')('field_name'),
      value('row_selector', optional),
    ],
  },
  { name: 'MONEYSTRING', returnType: 'text', parameters: [value('value')] },
  ...['AVERAGEIFS', 'MAXIFS', 'MINIFS'].map((name) => ({
    name,
    returnType: 'number' as const,
    parameters: [numbers('value_range'), array('criteria_range', criteria), value('criteria', criteria)],
  })),
  { name: 'IFS', parameters: [value('logical_test', criteria), value('value_if_true', criteria)] },
  ...signatures.flatMap(([parameters, names]) =>
    names.split(' ').map((name) => ({
      name,
      returnType: functionTable[name]![0],
      parameters: readParameters(parameters),
    })),
  ),
];

/** "x", "[x]", "x..." and "#x" as `signatures` tells them. */
function readParameters(text: string): FormulaParameter[] {
  return [...text.matchAll(/(\[?)(#?)(\w+)\]?(\.{3})?/g)].map(([, bracket, range, name, dots]) =>
    (range ? numbers : value)(name!, { ...(bracket && optional), ...(dots && { repeat: true }) }),
  );
}

const catalog = new Map<string, FormulaMetadata>();

const nameOf = (name: unknown) => (typeof name === 'string' ? name.trim().toUpperCase() : '');

/** One Chinese sentence; empty for an unknown function. */
export function getFormulaDescription(name: string): string {
  const known = nameOf(name);
  if (Object.hasOwn(reportDescriptions, known)) return reportDescriptions[known]!;
  return Object.hasOwn(functionTable, known) ? functionTable[known]![1] : '';
}

function normalizeFormulaMetadata(metadata: Partial<FormulaMetadata>): FormulaMetadata | undefined {
  const name = nameOf(metadata?.name);
  if (!name) return undefined;
  return {
    name,
    description: metadata.description || getFormulaDescription(name),
    returnType: metadata.returnType ?? null,
    parameters: (metadata.parameters ?? []).map((entry) => ({ ...entry })),
  };
}

/** Tells the editors of a function, or tells them better. */
export function registerFormulaMetadata(metadata: Partial<FormulaMetadata>): FormulaMetadata {
  const entry = normalizeFormulaMetadata(metadata);
  if (!entry) throw new Error('registerFormulaMetadata: metadata.name must be a non-empty string');
  catalog.set(entry.name, entry);
  return entry;
}

for (const formula of BUILTIN_FORMULAS) registerFormulaMetadata(formula);

export const getFormulaMetadata = (name: unknown): FormulaMetadata | undefined => catalog.get(nameOf(name));

/** The functions of a library, sorted by name; without one those of the catalogue. */
export function listFormulaMetadata(registry?: object | null): FormulaMetadata[] {
  const names = registry
    ? Object.entries(registry).flatMap(([name, member]) => (typeof member === 'function' ? name.toUpperCase() : []))
    : [...catalog.keys()];
  return names
    .map((name) => catalog.get(name) ?? normalizeFormulaMetadata({ name })!)
    .sort((one, other) => one.name.localeCompare(other.name));
}

/** "SUMIF(range, criteria, [sum_range])" */
export function formatFormulaSignature(metadata: FormulaMetadata | null | undefined): string {
  if (!metadata) return '';
  const parameters = metadata.parameters.map(({ name, repeat, repeatGroup, optional: mayMiss }) => {
    const written = repeat || repeatGroup ? `${name}, ...` : name;
    return mayMiss ? `[${written}]` : written;
  });
  return `${metadata.name}(${parameters.join(', ')})`;
}
