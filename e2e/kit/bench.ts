import { test } from 'vitest';

/** One printed line of `npm run bench`: the figure, what it stands beside, and what we want of it. */
export interface Measurement {
  figure: string;
  beside?: string;
  goal?: string;
}

declare module 'vitest' {
  interface TaskMeta {
    measurement?: Measurement;
  }
}

interface Bench<Result> {
  /** What is timed. */
  run: () => Result | Promise<Result>;
  /** The same work done another way; timed in turn with `run`, so that a busy machine slows both. */
  baseline?: () => Result | Promise<Result>;
  /** Clears up after each call, untimed. Slow work that starts something stops it here. */
  after?: (result: Result) => unknown;
  /** In words, as printed: "at most 50 ms", "at most twice as long". */
  goal?: string;
  /** How often each is timed; each time as many calls as make `LEAST_SAMPLE_MS`. */
  rounds?: number;
}

const LEAST_SAMPLE_MS = 5;
const WHOLE_MS = 120_000;

/** Times `run`, beside `baseline` where there is one. It prints, and never fails for being slow. */
export function bench<Result>(name: string, options: Bench<Result>): void {
  const { run, baseline, after, goal, rounds = 15 } = options;
  test(name, { timeout: WHOLE_MS }, async ({ task }) => {
    const calls = after ? 1 : await callsPerSample(run);
    const baselineCalls = baseline && !after ? await callsPerSample(baseline) : 1;
    const own: number[] = [];
    const other: number[] = [];
    for (let round = 0; round < rounds; round++) {
      own.push(await sample(run, after, calls));
      if (baseline) other.push(await sample(baseline, after, baselineCalls));
    }
    const time = median(own);
    const besideTime = median(other);
    task.meta.measurement = {
      figure: readableTime(time),
      beside: baseline && `${(time / besideTime).toFixed(2)} x the ${readableTime(besideTime)} of the other way`,
      goal,
    };
  });
}

/** A figure that is no time of one call: memory, the longest pause, rows a second. `measure` gives it with its unit. */
export function figure(name: string, options: { measure: () => string | Promise<string>; goal?: string }): void {
  test(name, { timeout: WHOLE_MS }, async ({ task }) => {
    task.meta.measurement = { figure: await options.measure(), goal: options.goal };
  });
}

/**
 * The longest time for which an act kept the page busy. Tasks below 50 ms don't count as long and aren't told.
 */
export async function longestTask(act: () => unknown): Promise<string> {
  const times: number[] = [];
  const observer = new PerformanceObserver((list) => times.push(...list.getEntries().map(({ duration }) => duration)));
  observer.observe({ entryTypes: ['longtask'] });
  await act();
  await new Promise((resolve) => setTimeout(resolve, 700));
  observer.disconnect();
  return times.length ? `${Math.round(Math.max(...times))} ms` : 'below 50 ms';
}

async function callsPerSample(work: () => unknown): Promise<number> {
  for (let calls = 1; ; calls *= 2) {
    const time = (await sample(work, undefined, calls)) * calls;
    if (time >= LEAST_SAMPLE_MS) return calls;
  }
}

/** Milliseconds of one call. */
async function sample<Result>(
  work: () => Result | Promise<Result>,
  after: ((result: Result) => unknown) | undefined,
  calls: number,
): Promise<number> {
  const start = performance.now();
  let result!: Result;
  for (let call = 0; call < calls; call++) {
    const answer = work();
    result = answer instanceof Promise ? await answer : answer;
  }
  const time = (performance.now() - start) / calls;
  await after?.(result);
  return time;
}

function median(values: number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}

function readableTime(ms: number): string {
  if (ms >= 100) return `${Math.round(ms)} ms`;
  if (ms >= 1) return `${ms.toFixed(1)} ms`;
  return `${(ms * 1000).toFixed(1)} µs`;
}
