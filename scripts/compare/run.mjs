import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { differenceOf, show, showBoth, smallerThan } from './kinds.mjs';
import { openClient } from './pages.mjs';
import { openState } from './state.mjs';

/** @typedef {import('./pages.mjs').Client} Client */
/** @typedef {import('./pages.mjs').Job} Job */
/** @typedef {{ job: Job, input: unknown, before: string, after: string }} Change */
/** @typedef {{ title: string, name: string, count: number, names: Set<string>, languages: Set<string>, example: Change }} Kind */

const LANGUAGES = ['zh-CN', 'en'];
/** So many inputs go at once. */
const PORTION = 100;
/** How long smaller inputs are looked for, those of frequent kinds first. */
const SEARCH_MS = 45_000;

const differenceIn = (/** @type {Change} */ { before, after }) => differenceOf(JSON.parse(before), JSON.parse(after));
/** Of inputs of one length, that with the shorter results counts, and then the earlier one. @param {Change} change */
const sizeOf = ({ job, input, before, after }) =>
  JSON.stringify(input).length + (before + after).length / 1e6 + job.seed / 1e15;

/**
 * Builds both states (`state.mjs`) and opens each in some pages (`pages.mjs`). There the groups make inputs, and what the
 * state makes of them (`page.ts`). What differs is told by its kinds (`kinds.mjs`).
 * @param {{ commits: (string | undefined)[], groups: string[], folder: string, workers: number }} options
 */
export async function compare({ commits, groups, folder, workers }) {
  const started = Date.now();
  showProgress('Building both states …');
  const states = await Promise.all(
    commits.map((commit, place) => {
      const own = join(folder, String(place));
      mkdirSync(own);
      return openState(commit, own);
    }),
  );
  for (const { name, missing } of states) if (missing.length > 0) console.log(`${name} has no ${missing.join(', ')}`);
  const pairs = await Promise.all(
    Array.from({ length: workers }, async (_, place) => {
      const language = LANGUAGES[place % 2] ?? '';
      return { language, clients: await Promise.all(states.map((state) => openClient(state, language))) };
    }),
  );
  /**
   * Each pair of clients takes what is next in its language.
   * @template {{ language: string }} Item
   * @param {Item[]} items
   * @param {(clients: Client[], item: Item) => Promise<void>} work
   */
  const share = (items, work) =>
    Promise.all(
      pairs.map(async ({ language, clients }) => {
        const next = () => items.find((item) => item.language === language);
        for (let item = next(); item; item = next()) {
          items.splice(items.indexOf(item), 1);
          await work(clients, item);
        }
      }),
    );

  const jobs = await jobsOf(pairs[0]?.clients ?? [], groups, states);
  const total = jobs.length;
  /** @type {Map<string, Kind>} */
  const found = new Map();
  let count = 0;
  await share(jobs, async (clients, job) => {
    showProgress(`${Math.round(100 * (1 - jobs.length / total))} % · ${job.title} ${job.name}`);
    /** @type {unknown[]} */
    const inputs = await clients[0]?.ask('inputs', job);
    count += inputs.length;
    for (let start = 0; start < inputs.length; start += PORTION)
      for (const change of await changesOf(clients, job, inputs.slice(start, start + PORTION))) note(found, change);
  });

  const kinds = [...found.values()].sort((one, other) => other.count - one.count);
  const end = Date.now() + SEARCH_MS;
  showProgress('Looking for smaller inputs …');
  await share(
    kinds.map((kind) => ({ kind, language: kind.example.job.language })),
    async (clients, { kind }) => {
      kind.example = await shrink(clients, kind, end);
    },
  );
  showProgress('');
  for (const title of new Set(kinds.map((kind) => kind.title))) {
    console.log(`\n${title}`);
    for (const kind of kinds) if (kind.title === title) print(kind);
  }
  const changed = kinds.reduce((sum, kind) => sum + kind.count, 0);
  const seconds = Math.round((Date.now() - started) / 1000);
  console.log(`\n${count} inputs, ${changed} differ in ${kinds.length} ways. ${seconds} s`);
}

/**
 * A job for each name that the earlier state has, in each language. What only one has is told.
 * @param {Client[]} clients
 * @param {string[]} groups
 * @param {import('./state.mjs').State[]} states
 */
async function jobsOf(clients, groups, states) {
  /** @type {Job[][]} */
  const lists = await Promise.all(clients.map(({ ask }) => ask('jobs', groups)));
  const [older = [], newer = []] = lists.map((jobs) => jobs.map(({ title, name }) => `${title}: ${name}`));
  for (const key of older) if (!newer.includes(key)) console.log(`Only ${states[0]?.name} has ${key}`);
  for (const key of newer) if (!older.includes(key)) console.log(`Only ${states[1]?.name} has ${key}`);
  const jobs = lists[0]?.flatMap((job) => LANGUAGES.map((language) => ({ ...job, language }))) ?? [];
  return jobs.map((job, place) => ({ ...job, seed: place * 1e4 }));
}

/**
 * What comes out differently, each time in the same way: a page that a busy machine hasn't finished says something else
 * when it is asked again.
 * @param {Client[]} clients
 * @param {Job} job
 * @param {unknown[]} inputs
 */
async function changesOf(clients, job, inputs, times = 3) {
  /** @type {Change[]} */
  let changes = inputs.map((input) => ({ job, input, before: '', after: '' }));
  for (let time = 0; time < times && changes.length > 0; time++) {
    const asked = changes.map(({ input }) => input);
    const [old = [], now = []] = await Promise.all(clients.map((client) => client.outputs(job, asked)));
    changes = changes.flatMap((last, place) => {
      const [before = '', after = ''] = [old[place], now[place]];
      const isSteady = time === 0 || (before === last.before && after === last.after);
      return before !== after && isSteady ? [{ ...last, before, after }] : [];
    });
  }
  return changes;
}

/** @param {Map<string, Kind>} kinds @param {Change} change */
function note(kinds, change) {
  const { title, name: own, language } = change.job;
  const name = differenceIn(change)?.kind ?? '';
  const fresh = { title, name, count: 0, names: new Set(), languages: new Set(), example: change };
  const kind = kinds.get(title + name) ?? fresh;
  kinds.set(title + name, kind);
  kind.count++;
  kind.names.add(own);
  kind.languages.add(language);
  if (sizeOf(change) < sizeOf(kind.example)) kind.example = change;
}

/**
 * Leaves out of an input what its difference can do without.
 * @param {Client[]} clients
 * @param {Kind} kind
 * @param {number} end
 */
async function shrink(clients, { name, example }, end) {
  let smallest = example;
  let inputs = smallerThan(smallest.input);
  while (inputs.length > 0 && Date.now() < end) {
    const changes = await changesOf(clients, smallest.job, inputs.splice(0, 10), 1);
    const found = changes.find((change) => differenceIn(change)?.kind === name);
    if (!found) continue;
    smallest = found;
    inputs = smallerThan(smallest.input);
  }
  return smallest;
}

/** @param {Kind} kind */
function print({ name, count, names, languages, example }) {
  const { job, input } = example;
  const few = [...names].slice(0, 4).join(', ') + (names.size > 4 ? ` and ${names.size - 4} more` : '');
  const only = languages.size === 1 ? `, only in ${job.language}` : '';
  const found = differenceIn(example);
  console.log(`  ${count} × ${name}${few && ` (${few})`}${only}`);
  console.log(`      ${names.size > 1 ? `${job.name}: ` : ''}${show(input)}`);
  console.log(`      ${showBoth(found?.before, found?.after)}`);
}

let told = 0;
/** One line that changes, or where it can't, a new one now and then. @param {string} text */
function showProgress(text) {
  const { isTTY, columns } = process.stderr;
  if (isTTY) process.stderr.write(`\r\x1b[K${text.slice(0, columns - 1)}`);
  else if (text && Date.now() - told > 15_000) {
    console.error(text);
    told = Date.now();
  }
}
