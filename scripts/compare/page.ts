/** Runs in a page of each state: makes inputs, and what the state makes of them. */
import { begin } from '../../e2e/kit/plainFigures';
import type { Comparison } from './Comparison';
import type { Job } from './pages.mjs';

const files = import.meta.glob<Record<string, Comparison<unknown>>>('./groups/*.ts', { import: 'default' });
const find = async (group: string, title: string) => (await files[`./groups/${group}.ts`]!())[title]!;

const plain = (_key: string, value: unknown): unknown => {
  if (value === undefined) return '(undefined)';
  if (typeof value === 'number' && !Number.isFinite(value)) return `(${value})`;
  if (value instanceof Map || value instanceof Set) return [...value];
  return value instanceof Error ? `failed: ${value.message}` : value;
};

/** Ids that are made anew each time. */
const IDS = /[\da-f]{8}-[\da-f]{4}-[\da-f-]{22}|\b[\da-f]{32}\b/g;

const kit = {
  titles: async (group: string) => Object.keys(await files[`./groups/${group}.ts`]!()),

  async names(group: string, title: string): Promise<readonly string[]> {
    return (await find(group, title)).names?.() ?? [''];
  },

  async inputs({ group, title, name }: Job, seed: number): Promise<unknown[]> {
    const { times, input } = await find(group, title);
    return Array.from({ length: times }, (_, run) => {
      begin(run + 1 + seed);
      return JSON.parse(JSON.stringify(input(name)));
    });
  },

  async outputs({ group, title, name }: Job, inputs: unknown[]): Promise<string[]> {
    const { output } = await find(group, title);
    const texts: string[] = [];
    for (const input of inputs) {
      begin(1);
      let result: unknown;
      try {
        result = await output(structuredClone(input), name);
      } catch (error) {
        result = `failed: ${error instanceof Error ? error.message : error}`;
      }
      texts.push((JSON.stringify(result, plain) ?? '"(undefined)"').replace(IDS, '(id)'));
    }
    return texts;
  },
};

Object.assign(globalThis, { compare: kit });
