/*
 * Measures in a browser how fast the sheet preview shows a large reply and how fast it sorts a
 * wide one. `openPreview` mounts the real component over a stubbed `fetch` and waits until its
 * rows are in the page. Each figure repeats its measurement nine times and reports the middle
 * value, so that a single slow turn doesn't decide. Every opened preview has to be closed again,
 * or its page would stay in the document and burden the next turn.
 */
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { vi } from 'vitest';
import { figure } from '../../../../e2e/kit/bench';
import type { DataAssetTable } from '../../../contracts/data';
import { ThemeProvider } from '../../../shell/core/theme';
import { i18n, translationsReady } from '../../../shell/core/translations';
import { forgetAnswers } from './previewCache';
import { SheetPreview } from './SheetPreview';

/** As it comes over the line. */
function replyOf(columns: number, rows: number): Uint8Array<ArrayBuffer> {
  // Columns 0, 5, 10 and so on hold text, the others numbers below 9973. Row 1 has 客户 7919 in
  // column 0, the text `openPreview` waits for, so a reply needs at least two rows.
  const cellOf = (row: number, column: number) =>
    column % 5 ? (row * column) % 9973 : `客户 ${(row * 7919) % 10_000}`;
  const reply = {
    columns: Array.from({ length: columns }, (_, column) => `列 ${column}`),
    data: Array.from({ length: rows }, (_, row) => Array.from({ length: columns }, (_, column) => cellOf(row, column))),
  };
  return new TextEncoder().encode(JSON.stringify(reply));
}
const sheet: DataAssetTable = { id: 1, name: '宽表', type: 1, columns: [] };

/** Settles when the rows are there, and tells how long that took since the reply was. */
async function openPreview(reply: Uint8Array<ArrayBuffer>): Promise<{ box: HTMLElement; time: number; close(): void }> {
  await translationsReady;
  // Loaded before the clock starts, so that translations don't count in the time.
  await i18n.loadNamespaces(['pages/dataApplication', 'common']);
  // The sheet has the same id in every turn; rows kept from the turn before would end the wait too
  // early.
  forgetAnswers(sheet.id);
  let replied = 0;
  vi.stubGlobal('fetch', async () => {
    // The clock starts when the request is answered: mounting before it doesn't count, reading and
    // parsing the body does.
    replied = performance.now();
    return new Response(reply, { headers: { 'content-type': 'application/json' } });
  });
  const box = document.body.appendChild(document.createElement('div'));
  box.style.height = '600px';
  const root = createRoot(box);
  const page = createElement(MemoryRouter, null, createElement(SheetPreview, { sheet }));
  root.render(createElement(ThemeProvider, null, page));
  // Looks once per frame, so the time is only as fine as a frame.
  while (!box.textContent?.includes('客户 7919')) await new Promise(requestAnimationFrame);
  return {
    box,
    time: performance.now() - replied,
    close() {
      root.unmount();
      box.remove();
    },
  };
}

/**
 * Sorts a copy and takes the middle: of nine values the one at index 4. The list must not be
 * empty.
 */
const middle = (values: number[]) => values.toSorted((one, other) => one - other)[values.length >> 1]!;

figure('a preview of 10 000 rows x 50 columns, from the reply to the painted table', {
  async measure() {
    const reply = replyOf(50, 10_000);
    const times: number[] = [];
    const parses: number[] = [];
    for (let turn = 0; turn < 9; turn++) {
      const { time, close } = await openPreview(reply);
      close();
      times.push(time);
      // Decodes and parses the same bytes without any page, as the share of the time that the
      // preview can't avoid.
      const start = performance.now();
      JSON.parse(new TextDecoder().decode(reply));
      parses.push(performance.now() - start);
    }
    const [time, parse] = [middle(times), middle(parses)];
    return `${time.toFixed(0)} ms, ${(time - parse).toFixed(0)} ms more than its JSON.parse`;
  },
  goal: 'at most 50 ms more',
});

figure('a click on a heading of 1,000 columns, until the page is laid out', {
  async measure() {
    const sort = async (columns: number) => {
      const { box, close } = await openPreview(replyOf(columns, 100));
      const times: number[] = [];
      for (let turn = 0; turn < 9; turn++) {
        const start = performance.now();
        box.querySelector<HTMLElement>('th button')!.click();
        await Promise.resolve(); // then the rows are there
        // Asking for a rectangle forces the layout now, so that it falls within the measured time.
        box.querySelector('tbody')!.getBoundingClientRect();
        times.push(performance.now() - start);
        // Waits for the next frame outside the measured time, before the next click.
        await new Promise(requestAnimationFrame);
      }
      close();
      return middle(times);
    };
    // One after the other, so they don't disturb each other. Middles of 20 and 30 ms read as 30
    // ms, 1.5 x.
    const [few, many] = [await sort(50), await sort(1000)];
    return `${many.toFixed(0)} ms, ${(many / few).toFixed(1)} x that of 50 columns (${few.toFixed(0)} ms)`;
  },
  goal: 'at most twice as long',
});
