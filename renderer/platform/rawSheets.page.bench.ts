/*
 * Times how long the page's event loop stands still while readRawSheets takes in a large workbook
 * built in memory. A timer set to one millisecond notes the widest gap between two of its calls.
 * That gap is the figure held against the goal, and the whole reading time stands beside it.
 */
import { utils, write } from 'xlsx';
import { figure } from '../../e2e/kit/bench';
import { readRawSheets } from './workbook';

const ROWS = 50_000;

figure('a workbook of 50,000 rows and 20 columns is read: the longest halt of the page', {
  async measure() {
    const rows = Array.from({ length: ROWS }, (_, row) =>
      Array.from({ length: 20 }, (_cell, place) => `值 ${row % 97}-${place}`),
    );
    const book = utils.book_new();
    utils.book_append_sheet(book, utils.aoa_to_sheet(rows), 'Sheet1');
    const file = new Blob([write(book, { type: 'array', bookType: 'xlsx', compression: true })]);
    await new Promise((resolve) => setTimeout(resolve, 500));
    let [longest, last] = [0, performance.now()];
    const timer = setInterval(() => {
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
    }, 1);
    const start = performance.now();
    const [sheet] = await readRawSheets(file, new AbortController().signal);
    clearInterval(timer);
    // A reading that loses rows would look fast, so it gives no figure.
    if (sheet?.rows.length !== ROWS) throw new Error('Rows are missing');
    return `${Math.round(longest)} ms, of ${Math.round((performance.now() - start) / 100) / 10} s`;
  },
  goal: 'at most 50 ms',
});
