/** Runs in a page of each state: makes inputs, and what the state makes of them. */
import { begin } from '../../e2e/kit/plainFigures';
import type { Comparison } from './Comparison';
import type { Job } from './pages.mjs';

const files = import.meta.glob<Record<string, Comparison<unknown>>>('./groups/*.ts', { import: 'default' });
const find = async ({ group, title }: Job) => (await files[`./groups/${group}.ts`]!())[title]!;

/**
 * JSON would drop undefined members, write NaN as null and a Map as `{}`, and such differences
 * would vanish.
 */
const plain = (_key: string, value: unknown): unknown => {
  if (value === undefined) return '(undefined)';
  if (typeof value === 'number' && !Number.isFinite(value)) return `(${value})`;
  if (value instanceof Map || value instanceof Set) return [...value];
  return value instanceof Error ? `failed: ${value.message}` : value;
};

/** Ids that are made anew each time. */
const IDS = /[\da-f]{8}-[\da-f]{4}-[\da-f-]{22}|\b[\da-f]{32}\b/g;

const kit = {
  async jobs(groups: string[]) {
    // A comparison without `names` still gets one job, with an empty name.
    const lists = groups.map(async (group) =>
      Object.entries(await files[`./groups/${group}.ts`]!()).flatMap(([title, { names }]) =>
        (names?.() ?? ['']).map((name) => ({ group, title, name })),
      ),
    );
    return (await Promise.all(lists)).flat();
  },

  async inputs(job: Job): Promise<unknown[]> {
    const { times, input } = await find(job);
    return Array.from({ length: times }, (_, run) => {
      // `run.mjs` sets seeds 10,000 apart: the job at place 2 starts with 20001. Jobs share no
      // number while `times` stays within 10,000.
      begin(run + 1 + job.seed);
      return JSON.parse(JSON.stringify(input(job.name)));
    });
  },

  async outputs(job: Job, inputs: unknown[]): Promise<string[]> {
    const { output } = await find(job);
    const texts: string[] = [];
    for (const input of inputs) {
      // The same start for each input keeps a result independent of its place, as inputs are asked
      // again in smaller portions.
      begin(1);
      let result: unknown;
      try {
        result = await output(structuredClone(input), job.name);
      } catch (error) {
        // A failure is a result to compare too, and the inputs after it still get their turn.
        result = `failed: ${error instanceof Error ? error.message : error}`;
      }
      // A bare function has no JSON text; the fallback is quoted because `run.mjs` parses each
      // text.
      texts.push((JSON.stringify(result, plain) ?? '"(undefined)"').replace(IDS, '(id)'));
    }
    return texts;
  },
};

// `pages.mjs` waits for this name before it calls anything.
Object.assign(globalThis, { compare: kit });
