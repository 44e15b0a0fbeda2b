import type { TypeName } from '../../contracts/sheet';
import { functionTable, reportDescriptions } from './library/functionTable';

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

const TYPES = ['number', 'number-array', 'array', 'value', 'dataset', 'field'] as const;

/** "x", "[x]", "x...", "x*", "#x" and "x:type" as the table of functions tells them. */
function readParameters(text: string): FormulaParameter[] {
  return [...text.matchAll(/(\[?)(#?)(\w+)(?::(\w+))?\]?(\.{3}|\*)?/g)].map(
    ([, bracket, range, name, type, again]) => ({
      name: name!,
      type: range ? 'number-array' : (TYPES.find((known) => known === type) ?? 'value'),
      ...(bracket && { optional: true }),
      ...(again === '...' && { repeat: true }),
      ...(again === '*' && { repeatGroup: 'criteria' }),
    }),
  );
}

const catalog = new Map<string, FormulaMetadata>();

const nameOf = (name: unknown) => (typeof name === 'string' ? name.trim().toUpperCase() : '');

/** One Chinese sentence; empty for an unknown function. */
export function getFormulaDescription(name: string): string {
  const known = nameOf(name);
  if (Object.hasOwn(reportDescriptions, known)) return reportDescriptions[known]!;
  return Object.hasOwn(functionTable, known) ? functionTable[known]![3] : '';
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

for (const [name, [returnType, , parameters]] of Object.entries(functionTable)) {
  if (parameters !== null) registerFormulaMetadata({ name, returnType, parameters: readParameters(parameters) });
}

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
