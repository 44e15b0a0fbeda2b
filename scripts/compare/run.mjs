import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { differenceOf, show, showBoth, smallerThan } from './kinds.mjs';
import { openPair } from './pages.mjs';
import { openState } from './state.mjs';

/** @typedef {import('./pages.mjs').Pair} Pair */
/** @typedef {import('./pages.mjs').Job & { place: number }} Job */
/** @typedef {{ input: unknown, before: string, after: string }} Change */
/** @typedef {Change & { job: Job, language: string }} Example */
/** @typedef {{ name: string, count: number, names: Set<string>, languages: Set<string>, example: Example }} Kind */
/** @typedef {{ title: string, inputs: number, changed: number, kinds: Map<string, Kind>, refused: Map<string, string[]> }} Part */

const LANGUAGES = ['zh-CN', 'en'];
/** So many inputs go at once. */
const PORTION = 100;
const MOST_TRIES = 150;
const FAILURE = /^"failed: (.*)"$/;

/** The shorter input counts, and of equal ones that of the earlier job. @param {Example} example */
const sizeOf = ({ input, job, language }) =>
  JSON.stringify(input).length + (2 * job.place + LANGUAGES.indexOf(language)) / 1e6;
/** @param {Change} change */
const kindOf = ({ before, after }) => differenceOf(JSON.parse(before), JSON.parse(after))?.kind ?? '';

/** @param {{ commits: (string | undefined)[], groups: string[], folder: string, workers: number }} options */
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
  const pairs = await Promise.all(
    Array.from({ length: workers }, (_, place) => openPair(states, LANGUAGES[place % 2] ?? '')),
  );
  showProgress('');
  for (const { name, missing } of states) if (missing.length > 0) console.log(`${name} has no ${missing.join(', ')}`);

  const jobs = await jobsOf(/** @type {Pair} */ (pairs[0]), groups, states);
  /** @type {Map<string, Part>} */
  const parts = new Map(
    jobs.map(({ title }) => [title, { title, inputs: 0, changed: 0, kinds: new Map(), refused: new Map() }]),
  );
  const queues = new Map(LANGUAGES.map((language) => [language, [...jobs]]));
  let done = 0;
  await Promise.all(
    pairs.map(async (pair) => {
      const queue = queues.get(pair.language) ?? [];
      for (let job = queue.shift(); job; job = queue.shift()) {
        await run(pair, job, /** @type {Part} */ (parts.get(job.title)));
        showProgress(`${Math.round((100 * ++done) / jobs.length / 2)} % · ${job.title} ${job.name}`);
      }
    }),
  );

  const kinds = [...parts.values()].flatMap((part) => [...part.kinds.values()]);
  const left = new Map(LANGUAGES.map((own) => [own, kinds.filter(({ example }) => example.language === own)]));
  await Promise.all(
    pairs.map(async (pair) => {
      const queue = left.get(pair.language) ?? [];
      for (let kind = queue.pop(); kind; kind = queue.pop()) {
        showProgress(`Looking for the smallest inputs: ${kind.example.job.title}, ${kind.name}`);
        kind.example = await shrink(pair, kind.example, kind.name);
      }
    }),
  );
  showProgress('');
  const sorted = [...parts.values()].sort((one, other) => other.changed - one.changed);
  for (const part of sorted) print(part);
  const [inputs, changed] = sorted.reduce(([all, some], part) => [all + part.inputs, some + part.changed], [0, 0]);
  const seconds = Math.round((Date.now() - started) / 1000);
  console.log(`\n${inputs} inputs, ${changed} differ in ${kinds.length} ways. ${seconds} s`);
}

/**
 * A job for each name that the earlier state has. What only one has is told.
 * @param {Pair} pair
 * @param {string[]} groups
 * @param {import('./state.mjs').State[]} states
 */
async function jobsOf(pair, groups, states) {
  /** @type {Job[]} */
  const jobs = [];
  for (const group of groups) {
    for (const title of await pair.ask(1, 'titles', group)) {
      /** @type {string[][]} */
      const [own = [], other = []] = await Promise.all([0, 1].map((place) => pair.ask(place, 'names', group, title)));
      const alone = [own.filter((name) => !other.includes(name)), other.filter((name) => !own.includes(name))];
      for (const [place, names] of alone.entries())
        if (names.length > 0) console.log(`${title}: only ${states[place]?.name} has ${names.join(', ')}`);
      for (const name of own) jobs.push({ group, title, name, place: jobs.length });
    }
  }
  return jobs;
}

/** @param {Pair} pair @param {Job} job @param {Part} part */
async function run(pair, job, part) {
  const { language } = pair;
  const inputs = await pair.ask(0, 'inputs', job, (2 * job.place + LANGUAGES.indexOf(language)) * 1e4);
  part.inputs += inputs.length;
  for (let start = 0; start < inputs.length; start += PORTION) {
    const asked = inputs.slice(start, start + PORTION);
    const first = await changesOf(pair, job, asked);
    // A state that lacks something, or has it in another form, fails each time.
    const failures = [
      first.map(({ before }) => FAILURE.exec(before)?.[1]),
      first.map(({ after }) => FAILURE.exec(after)?.[1]),
    ];
    const place = failures.findIndex(
      (own) => own[0] && own.length === asked.length && own.every((one) => one === own[0]),
    );
    if (place >= 0) {
      const reason = `${place ? 'after' : 'before'}: ${failures[place]?.[0]}`;
      part.refused.set(reason, [...(part.refused.get(reason) ?? []), job.name]);
      return;
    }
    for (const change of await confirm(pair, job, first)) {
      const name = kindOf(change);
      const example = { ...change, job, language };
      const kind = part.kinds.get(name) ?? { name, count: 0, names: new Set(), languages: new Set(), example };
      part.kinds.set(name, kind);
      part.changed++;
      kind.count++;
      kind.names.add(job.name);
      kind.languages.add(language);
      if (sizeOf(example) < sizeOf(kind.example)) kind.example = example;
    }
  }
}

/**
 * @param {Pair} pair
 * @param {Job} job
 * @param {unknown[]} inputs
 * @returns {Promise<Change[]>}
 */
async function changesOf(pair, job, inputs) {
  if (inputs.length === 0) return [];
  const [old, now] = await pair.outputs(job, inputs);
  return inputs.flatMap((input, place) => {
    const [before = '', after = ''] = [old[place], now[place]];
    return before === after ? [] : [{ input, before, after }];
  });
}

/**
 * What a busy machine does comes in another form each time, if it comes again.
 * @param {Pair} pair
 * @param {Job} job
 * @param {Change[]} changes
 */
async function confirm(pair, job, changes) {
  const seen = new Set(changes.map((change) => JSON.stringify(change)));
  /** @type {Change[]} */
  const confirmed = [];
  for (let [left, tries] = [changes, 3]; left.length > 0 && tries > 0; tries--) {
    const again = await changesOf(
      pair,
      job,
      left.map(({ input }) => input),
    );
    left = again.filter((change) => !seen.has(JSON.stringify(change)));
    confirmed.push(...again.filter((change) => !left.includes(change)));
    for (const change of left) seen.add(JSON.stringify(change));
  }
  return confirmed;
}

/**
 * Leaves out of an input what its difference can do without.
 * @param {Pair} pair
 * @param {Example} example
 * @param {string} kind
 */
async function shrink(pair, example, kind) {
  let smallest = example;
  let inputs = smallerThan(smallest.input);
  for (let tries = 0; tries < MOST_TRIES && inputs.length > 0; tries += 10) {
    const changes = await changesOf(pair, smallest.job, inputs.splice(0, 10));
    const found = changes.find((change) => kindOf(change) === kind);
    if (!found) continue;
    smallest = { ...smallest, ...found };
    inputs = smallerThan(smallest.input);
  }
  return smallest;
}

/** @param {Iterable<string>} names */
function few(names) {
  const list = [...names].filter(Boolean);
  return list.length === 0
    ? ''
    : ` (${list.slice(0, 4).join(', ')}${list.length > 4 ? ` and ${list.length - 4} more` : ''})`;
}

/** @param {Part} part */
function print({ title, inputs, changed, kinds, refused }) {
  for (const [reason, names] of refused)
    console.log(`\n${title}${few(new Set(names))} can't be compared. It fails ${reason}`);
  if (changed > 0) console.log(`\n${title}: ${changed} of ${inputs} differ`);
  for (const { name, count, names, languages, example } of [...kinds.values()].sort(
    (one, other) => other.count - one.count,
  )) {
    const only = languages.size === 1 ? `, in ${languages.has('en') ? 'English' : 'Chinese'}` : '';
    const found = differenceOf(JSON.parse(example.before), JSON.parse(example.after));
    console.log(
      `  ${count} × ${name}${few(names)}${only}\n      ${show(example.input)}\n      ${showBoth(found?.before, found?.after)}`,
    );
  }
}

let told = 0;
/** One line that changes, or where it can't, a new one now and then. @param {string} text */
function showProgress(text) {
  const { isTTY } = process.stderr;
  if (isTTY) process.stderr.write(`\r\x1b[K${text.slice(0, process.stderr.columns - 1)}`);
  else if (text && Date.now() - told > 15_000) {
    console.error(text);
    told = Date.now();
  }
}
