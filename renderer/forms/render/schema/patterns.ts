/**
 * Patterns that authors write for texts. With some it takes years to find that a text doesn't fit. So only those that are
 * surely done at once are tried in the page, and all others beside it, for a moment.
 */
import { isRecord } from '../../../kernel/records';
import type { FieldRule } from './required';

const LONGEST_MS = 1000;
const MOST_STEPS = 1_000_000;

/** A group that is repeated, or a part that has to come again. */
const SLOW_PARTS = /\)[*+{]|\\[1-9k]/;
const REPEATS = /[*+]|\{\d*,\d*\}/g;
/** Each may double the ways in which a text is read. */
const CHOICES = /[?|]/g;
/** It can only fit at the beginning of a text. */
const FROM_START = /^\^[^|]*$/;

/** How many steps it may take at most to find that a text doesn't fit. */
function mostSteps({ source }: RegExp, text: string): number {
  const count = (signs: RegExp) => source.match(signs)?.length ?? 0;
  const places = count(REPEATS) + (FROM_START.test(source) ? 0 : 1);
  return (text.length + 1) ** places * 2 ** count(CHOICES);
}

/** What is no pattern asks for nothing. */
function readPattern(pattern: unknown): RegExp {
  try {
    return new RegExp(pattern as string | RegExp);
  } catch {
    return /(?:)/;
  }
}

/** Whether the text fits; undefined when the page might have to wait for the answer. */
export function fitsAtOnce(given: unknown, text: string): boolean | undefined {
  const pattern = readPattern(given);
  return SLOW_PARTS.test(pattern.source) || mostSteps(pattern, text) > MOST_STEPS ? undefined : pattern.test(text);
}

let worker: Worker | undefined;
/** One text after the other: a form may have thousands. */
let last: Promise<unknown> = Promise.resolve();

/** A text that takes too long doesn't fit. */
export async function fits(pattern: unknown, text: string): Promise<boolean> {
  const known = fitsAtOnce(pattern, text);
  if (known !== undefined) return known;
  const answer = last.then(() => fitsInWorker(readPattern(pattern), text));
  last = answer;
  return answer;
}

const fitsInWorker = (pattern: RegExp, text: string) =>
  new Promise<boolean>((resolve) => {
    worker ??= new Worker(new URL('./patterns.worker.ts', import.meta.url), { type: 'module' });
    let limit: ReturnType<typeof setTimeout>;
    const give = (answer: boolean) => {
      clearTimeout(limit);
      resolve(answer);
    };
    worker.onmessage = ({ data }: MessageEvent<'begins' | boolean>) => {
      if (data !== 'begins') return give(data);
      limit = setTimeout(() => {
        worker?.terminate();
        worker = undefined;
        give(false);
      }, LONGEST_MS);
    };
    worker.postMessage({ pattern, text });
  });

/** The rule for the component library, which would try its patterns in the page, also those for parts of a value. */
export function withSafePatterns({ pattern, ...rule }: FieldRule, wrongText: string): FieldRule[] {
  const inside = Object.entries(rule).map(([key, value]) => {
    if (key === 'fields' && isRecord(value)) {
      const fields = Object.entries(value).map(([name, one]) => [name, safeRules(one, wrongText)]);
      return [key, Object.fromEntries(fields)];
    }
    return [key, key === 'defaultField' ? safeRules(value, wrongText) : value];
  });
  const others = Object.fromEntries(inside) as FieldRule;
  if (pattern === undefined || pattern === null || pattern === '') return [others];
  const validator = async (_rule: unknown, value: unknown) => {
    const isEmpty = value === undefined || value === null || value === '';
    if (!isEmpty && !(await fits(pattern, String(value)))) throw new Error(wrongText);
  };
  const own = { validator, ...(rule.message !== undefined && { message: rule.message }) };
  return Object.keys(others).every((key) => key === 'message') ? [own] : [others, own];
}

const safeRules = (rules: unknown, wrongText: string): unknown =>
  [rules].flat().flatMap((rule) => (isRecord(rule) ? withSafePatterns(rule, wrongText) : []));
