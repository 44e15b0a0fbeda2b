import { chromium } from 'playwright-core';
import { watch } from './watch.mjs';

/** @typedef {import('./state.mjs').State} State */
/** @typedef {{ group: string, title: string, name: string, language: string, seed: number }} Job */

/** Some functions count up to any number that they meet. */
const PATIENCE_MS = 90_000;

/** @type {ReturnType<typeof chromium.launch> | undefined} */
let browser;

/** @param {State} state @param {string} language */
async function openPage(state, language) {
  browser ??= chromium.launch({ executablePath: process.env.CHROMIUM });
  const context = await (await browser).newContext({ locale: language, timezoneId: 'Asia/Shanghai' });
  await context.clock.install({ time: '2026-06-15T08:00:00+08:00' });
  await context.addInitScript((own) => Object.assign(localStorage, own), { i18nextLng: language, token: state.token });
  await context.addInitScript(watch);
  context.setDefaultTimeout(0); // a busy machine takes long
  const page = await context.newPage();
  await page.goto(`${state.url}/compare.html`);
  await page.waitForFunction(() => 'compare' in globalThis);
  return page;
}

/** A state in one language. @param {State} state @param {string} language */
export async function openClient(state, language) {
  let page = await openPage(state, language);
  /** Calls what `page.ts` offers. @type {(name: string, ...given: unknown[]) => Promise<any>} */
  const ask = (name, ...given) =>
    page.evaluate(
      ([own, all]) => /** @type {any} */ (globalThis).compare[own](...all),
      /** @type {const} */ ([name, given]),
    );
  return {
    ask,
    /** The page is opened anew where an input never ends. @type {(job: Job, inputs: unknown[]) => Promise<string[]>} */
    async outputs(job, inputs) {
      const late = AbortSignal.timeout(PATIENCE_MS);
      const ended = new Promise((done) => late.addEventListener('abort', () => done(undefined)));
      const found = await Promise.race([ask('outputs', job, inputs).catch(() => undefined), ended]);
      if (found) return found;
      void page.context().close();
      page = await openPage(state, language);
      if (inputs.length === 1) return ['"failed: it does not end"'];
      const half = inputs.length >> 1;
      return [...(await this.outputs(job, inputs.slice(0, half))), ...(await this.outputs(job, inputs.slice(half)))];
    },
  };
}
/** @typedef {Awaited<ReturnType<typeof openClient>>} Client */
