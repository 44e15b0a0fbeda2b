import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { differenceOf, show, showBoth, smallerThan } from './kinds.mjs';
import { openPair } from './pages.mjs';
import { openState } from './state.mjs';

/** @typedef {import('./pages.mjs').Job & { place: number }} Job */
/** @typedef {{ job: Job, language: string, input: unknown, before: string, after: string }} Difference */
/** @typedef {{ count: number, names: Set<string>, languages: Set<string>, smallest: Difference }} Kind */

/** So many inputs go at once. */
const PORTION = 100;
const MOST_TRIES = 400;
const LANGUAGES = ['zh-CN', 'en'];

/** The smaller input counts, and of equal ones that of the earlier job. @param {Difference} one */
const sizeOf = ({ input, job, language }) =>
  JSON.stringify(input).length + (job.place + LANGUAGES.indexOf(language) / 2) / 1e6;

/** @param {{ commits: (string | undefined)[], groups: string[], folder: string, workers: number }} options */
export async function compare({ commits, groups, folder, workers }) {
  const started = Date.now();
  let last = 0;
  const progress = (/** @type {string} */ text) => {
    if (process.stderr.isTTY) process.stderr.write(`\r\x1b[K${text}`);
    else if (text && Date.now() - last > 10_000) console.error(text);
    else return;
    last = Date.now();
  };
  progress('Building both states …');
  const states = await Promise.all(
    commits.map((commit, place) => {
      const own = join(folder, String(place));
      mkdirSync(own);
      return openState(commit, own);
    }),
  );
  progress('');
  for (const { name, missing } of states) if (missing.length > 0) console.log(`${name} has no ${missing.join(', ')}`);

  const pairs = await Promise.all(
    Array.from({ length: Math.max(2, workers) }, async (_, place) => {
      const language = /** @type {string} */ (LANGUAGES[place % 2]);
      return { language, pair: await openPair(states, language) };
    }),
  );
  const [{ pair: first }] = /** @type {[typeof pairs[0]]} */ (pairs);
  /** @type {Job[]} */
  const jobs = [];
  for (const group of groups) {
    for (const title of await first.ask(1, 'titles', group)) {
      const [own, other] = await Promise.all([0, 1].map((place) => first.ask(place, 'names', group, title)));
      for (const [place, names, others] of /** @type {const} */ ([
        [0, own, other],
        [1, other, own],
      ])) {
        const alone = names.filter((/** @type {string} */ name) => !others.includes(name));
        if (alone.length > 0) console.log(`${title}: only ${states[place]?.name} has ${alone.join(', ')}`);
      }
      for (const name of own) jobs.push({ group, title, name, place: jobs.length });
    }
  }

  /** @type {Map<string, Map<string, Kind>>} */
  const found = new Map(jobs.map(({ title }) => [title, new Map()]));
  /** @type {[Map<string, number>, Map<string, number>]} */
  const [all, differing] = [new Map(), new Map()];
  const add = (/** @type {Map<string, number>} */ to, /** @type {string} */ title, count = 1) =>
    to.set(title, (to.get(title) ?? 0) + count);
  const queues = Object.fromEntries(LANGUAGES.map((language) => [language, [...jobs]]));
  let done = 0;
  await Promise.all(
    pairs.map(async ({ language, pair }) => {
      const queue = queues[language] ?? [];
      for (let job = queue.shift(); job; job = queue.shift()) {
        const inputs = await pair.ask(
          0,
          'inputs',
          job.group,
          job.title,
          job.name,
          (2 * job.place + LANGUAGES.indexOf(language)) * 1e4,
        );
        add(all, job.title, inputs.length);
        for (let start = 0; start < inputs.length; start += PORTION) {
          const part = inputs.slice(start, start + PORTION);
          // What comes only once is the busy machine's.
          const changed = await changes(pair, job, part);
          for (const { input, before, after } of await changes(
            pair,
            job,
            changed.map(({ input }) => input),
          )) {
            add(differing, job.title);
            const difference = { job, language, input, before, after };
            const kinds = /** @type {Map<string, Kind>} */ (found.get(job.title));
            const name = /** @type {string} */ (differenceOf(JSON.parse(before), JSON.parse(after))?.kind);
            const kind = kinds.get(name) ?? { count: 0, names: new Set(), languages: new Set(), smallest: difference };
            kinds.set(name, kind);
            kind.count++;
            kind.names.add(job.name);
            kind.languages.add(language);
            if (sizeOf(difference) < sizeOf(kind.smallest)) kind.smallest = difference;
          }
        }
        progress(`${Math.round((100 * ++done) / jobs.length / 2)} % · ${job.title} ${job.name}`);
      }
    }),
  );

  // Of each kind the smallest input, without all that it can do without.
  const left = [...found.values()].flatMap((kinds) => [...kinds]);
  await Promise.all(
    pairs.map(async ({ language, pair }) => {
      for (const [name, kind] of left) {
        if (kind.smallest.language !== language || kind.languages.has('taken')) continue;
        kind.languages.add('taken');
        progress(`Looking for the smallest inputs: ${name}`);
        kind.smallest = await shrink(pair, kind.smallest, name);
      }
    }),
  );
  progress('');
  const order = [...found].filter(([, kinds]) => kinds.size > 0);
  for (const [title, kinds] of order.sort(
    ([one], [other]) => (differing.get(other) ?? 0) - (differing.get(one) ?? 0),
  )) {
    console.log(`\n${title}: ${differing.get(title)} of ${all.get(title)} differ`);
    for (const [name, kind] of [...kinds].sort(([, one], [, other]) => other.count - one.count)) print(name, kind);
  }
  const sum = (/** @type {Map<string, number>} */ counts) =>
    [...counts.values()].reduce((total, one) => total + one, 0);
  console.log(
    `\n${sum(all)} inputs, ${sum(differing)} differ in ${left.length} ways. ${Math.round((Date.now() - started) / 1000)} s`,
  );
}

/**
 * @param {import('./pages.mjs').Pair} pair
 * @param {Job} job
 * @param {unknown[]} inputs
 */
async function changes(pair, job, inputs) {
  const [old, now] = inputs.length > 0 ? await pair.both(job, inputs) : [[], []];
  return inputs.flatMap((input, place) => {
    const [before = '', after = ''] = [old[place], now[place]];
    return before === after ? [] : [{ input, before, after }];
  });
}

/**
 * @param {import('./pages.mjs').Pair} pair
 * @param {Difference} difference
 * @param {string} kind
 */
async function shrink(pair, difference, kind) {
  let smallest = difference;
  let inputs = smallerThan(smallest.input);
  for (let tries = 0; tries < MOST_TRIES && inputs.length > 0; tries += 10) {
    const part = inputs.splice(0, 10);
    const found = (await changes(pair, smallest.job, part)).find(
      ({ before, after }) => differenceOf(JSON.parse(before), JSON.parse(after))?.kind === kind,
    );
    if (!found) continue;
    smallest = { ...smallest, ...found };
    inputs = smallerThan(smallest.input);
  }
  return smallest;
}

/** @param {string} name @param {Kind} kind */
function print(name, { count, names, languages, smallest: { input, before, after, language } }) {
  const list = [...names].filter(Boolean);
  const where =
    list.length > 0 ? ` (${list.slice(0, 4).join(', ')}${list.length > 4 ? ` and ${list.length - 4} more` : ''})` : '';
  const only = languages.size === 2 ? (language === 'en' ? ', in English' : ', in Chinese') : '';
  const found = differenceOf(JSON.parse(before), JSON.parse(after));
  console.log(
    `  ${count} × ${name}${where}${only}\n      ${show(input)}\n      ${showBoth(found?.before, found?.after)}`,
  );
}
