import { isRecord } from '../../../kernel/records';
import type { StepOutput } from '../form/types';
import { stepLabel } from './label';

/** A place in the output of a step. Those inside it are looked for when somebody opens it: samples may be large. */
export interface OutputNode {
  /** Unique in the tree. */
  key: string;
  label: string;
  kind: 'text' | 'number' | 'boolean' | 'object' | 'array' | 'untested';
  value: unknown;
  step: StepOutput;
  /** The way from the step here: the name of each place, and for a list its length. */
  way: readonly WayPoint[];
}

interface WayPoint {
  name: string;
  length?: number;
}

const kindOf = (value: unknown): OutputNode['kind'] => {
  if (Array.isArray(value)) return 'array';
  if (typeof value === 'object' && value !== null) return 'object';
  return typeof value === 'number' || typeof value === 'boolean' ? (typeof value as 'number' | 'boolean') : 'text';
};

const wayPoint = (name: string, value: unknown): WayPoint =>
  Array.isArray(value) ? { name, length: value.length } : { name };

/** The steps, each as the root of its output. */
export const outputRoots = (earlier: readonly StepOutput[]): OutputNode[] =>
  earlier.map((step) => ({
    key: String(step.id),
    label: stepLabel(step),
    kind: step.sample === undefined ? 'untested' : kindOf(step.sample),
    value: step.sample,
    step,
    way: [wayPoint(String(step.id), step.sample)],
  }));

/** The fields of a record; of a list those that its first element has. */
export function childrenOf({ key, value, step, way }: OutputNode): OutputNode[] {
  let shape = value;
  let place = way;
  while (Array.isArray(shape)) {
    shape = shape[0];
    if (Array.isArray(shape)) place = [...place, wayPoint('', shape)];
  }
  if (!isRecord(shape)) return [];
  return Object.entries(shape)
    .filter(([name]) => name !== '_sample_data_id')
    .map(([name, entry]) => ({
      key: `${key}\n${name}`,
      label: name,
      kind: kindOf(entry),
      value: entry,
      step,
      way: [...place, wayPoint(name, entry)],
    }));
}

const MOST_INDEXES = 20;
const MOST_CHOICES = 500;

/**
 * The references that a place can mean. For each list on the way that is "[*]", all elements, or one of the first 20;
 * a place that is a list can be taken as a whole too. Others can be typed.
 */
export function referencesTo(node: OutputNode): string[] {
  const { way, step, kind } = node;
  const last = way.length - 1;
  // Of a step's record each field is offered too; the flow's variables are no value together.
  if (last === 0 && kind === 'object') {
    return [
      ...(step.num ? [String(step.id)] : []),
      ...childrenOf(node).flatMap((child) => referencesTo(child)[0] ?? []),
    ];
  }
  return way.reduce<string[]>(
    (paths, { name, length }, place) => {
      const indexes =
        length === undefined
          ? ['']
          : [
              ...(place === last ? [''] : []),
              '[*]',
              ...Array.from({ length: Math.min(length, MOST_INDEXES) }, (_, n) => `[${n}]`),
            ];
      const found = paths.flatMap((path) => indexes.map((index) => addIndex(joinName(path, name), index, place === 0)));
      return found.slice(0, MOST_CHOICES);
    },
    [''],
  );
}

const joinName = (path: string, name: string) => (path && name ? `${path}.${name}` : path || name);
/** A step whose whole output is a list has a dot before the index. */
const addIndex = (path: string, index: string, isStep: boolean) => path + (index && isStep ? '.' : '') + index;

/** What a search finds, level by level; it looks at no more places than people can read about. */
export function searchOutputs(roots: readonly OutputNode[], wanted: string, most = 200): OutputNode[] {
  const text = wanted.trim().toLowerCase();
  const found: OutputNode[] = [];
  let level = [...roots];
  for (let looked = 0; level.length && found.length < most && looked < MOST_LOOKED_AT; ) {
    const next: OutputNode[] = [];
    for (const node of level) {
      looked += 1;
      if (node.label.toLowerCase().includes(text)) found.push(node);
      if (node.kind === 'object' || node.kind === 'array') next.push(...childrenOf(node));
    }
    level = next;
  }
  return found.slice(0, most);
}

const MOST_LOOKED_AT = 20_000;
