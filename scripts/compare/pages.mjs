import { chromium } from 'playwright-core';
import { watch } from './watch.mjs';

/** @typedef {import('./state.mjs').State} State */
/** @typedef {import('playwright-core').Page} Page */
/** @typedef {{ group: string, title: string, name: string }} Job */

/** Some functions count up to any number that they meet. */
const PATIENCE_MS = 60_000;

/** @type {ReturnType<typeof chromium.launch> | undefined} */
let browser;

/** @param {State} state @param {string} language */
async function openPage(state, language) {
  browser ??= chromium.launch({ executablePath: process.env.CHROMIUM });
  const context = await (await browser).newContext({ locale: language, timezoneId: 'Asia/Shanghai' });
  await context.clock.install({ time: '2026-06-15T08:00:00+08:00' });
  await context.addInitScript((own) => Object.assign(localStorage, own), { i18nextLng: language, token: state.token });
  await context.addInitScript(watch);
  const page = await context.newPage();
  await page.goto(`${state.url}/compare.html`);
  await page.waitForFunction(() => 'compare' in globalThis);
  return page;
}

/**
 * Both states side by side in one language, each with a page of its own. One that hangs is opened anew.
 * @param {State[]} states
 * @param {string} language
 */
export async function openPair(states, language) {
  const pages = await Promise.all(states.map((state) => openPage(state, language)));
  /** @type {(place: number, call: string, ...given: unknown[]) => Promise<any>} */
  const ask = (place, call, ...given) =>
    /** @type {Page} */ (pages[place]).evaluate(
      ([name, own]) => /** @type {any} */ (globalThis).compare[String(name)](.../** @type {unknown[]} */ (own)),
      [call, given],
    );
  /** @type {(place: number, job: Job, inputs: unknown[]) => Promise<string[]>} */
  const outputs = async (place, job, inputs) => {
    const answer = ask(place, 'outputs', job, inputs);
    /** @type {NodeJS.Timeout | undefined} */
    let timer;
    const late = new Promise((done) => {
      timer = setTimeout(done, PATIENCE_MS);
    });
    const found = await Promise.race([answer, late]).finally(() => clearTimeout(timer));
    if (found) return found;
    answer.catch(() => {}); // its page is closed
    void pages[place]?.context().close();
    pages[place] = await openPage(/** @type {State} */ (states[place]), language);
    if (inputs.length === 1) return ['"failed: it does not end"'];
    const half = inputs.length >> 1;
    return [...(await outputs(place, job, inputs.slice(0, half))), ...(await outputs(place, job, inputs.slice(half)))];
  };
  return {
    language,
    ask,
    outputs: (/** @type {Job} */ job, /** @type {unknown[]} */ inputs) =>
      Promise.all([outputs(0, job, inputs), outputs(1, job, inputs)]),
  };
}
/** @typedef {Awaited<ReturnType<typeof openPair>>} Pair */
