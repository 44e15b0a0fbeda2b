/*
 * Measures in a real browser what the designer costs per frame with a report of 40,000 cells. Both
 * figures share one `Design`, built on first use, and hand `costOf` a step to repeat. It reads the
 * browser's own counters before and after 200 frames and reports script, layout and punctual
 * frames. The order of the figures matters, since the second one ends by loading an empty report.
 */
import { cdp, page } from 'vitest/browser';
import { figure } from '../../../e2e/kit/bench';
import type { ReportV2Config, TemplateCell } from '../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../contracts/sheet';
import { Design } from './engine/Design';

/**
 * Typed by hand for the two commands sent here; of the answers only `metrics` is read.
 */
const session = cdp() as unknown as {
  send(command: string, options?: object): Promise<{ metrics: { name: string; value: number }[] }>;
};

const datasets = Array.from({ length: 40 }, (_, set): ReportDatasetEntry => {
  const columns = Array.from({ length: 60 }, (_unused, field) => ({ name: `f${field}`, data_type: 2 }));
  return { name: `ds${set}`, type: 1, columns };
});
const cellAt = (index: number, col: number): TemplateCell => {
  const source = `ds${(index + col) % 40}`;
  if (col % 2) return { col, styleRef: col % 3, formula: `=SUM(GETFIELD("${source}","f${col}"),A${index + 1})` };
  const binding = { source, field: `f${col}`, role: 'measure', aggregate: 'sum', fieldType: 'number' } as const;
  // Three styles take turns across the columns, so neighbouring cells differ in style.
  return { col, styleRef: col % 3, binding, expandDown: true };
};
const template: ReportV2Config = {
  version: '2.0',
  sheets: [
    {
      name: 'Large',
      styles: [{ font: { bold: true } }, { font: { size: 14 } }, { font: { italic: true } }],
      rows: Array.from({ length: 1000 }, (_, index) => ({
        index,
        cells: Array.from({ length: 40 }, (_unused, col) => cellAt(index, col)),
      })),
    },
  ],
};

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0';
document.body.append(stage);

/**
 * Holds the promise rather than the design, so a call made during the build waits for the same one
 * instead of starting a second.
 */
let built: Promise<Design> | undefined;
const open = () => {
  built ??= (async () => {
    await page.viewport(1440, 900);
    const design = new Design(stage, {
      // This promise stays pending for good, so anything that waits for a data sheet never goes
      // on.
      readSheet: () => new Promise(() => {}),
      pickData: () => {},
      editData: () => {},
      askTarget: async () => null,
      readRows: async () => [],
      serverAddress: (address) => address,
    });
    design.load(template, datasets);
    // The counters have to be switched on before `costOf` asks for them.
    await session.send('Performance.enable');
    return design;
  })();
  return built;
};

/**
 * Resolves with the time stamp that the browser gives the frame, from which `costOf` takes the
 * gaps.
 */
const nextFrame = () => new Promise<number>(requestAnimationFrame);

/** What the page does in each frame, while something is done in it. */
async function costOf(step: (index: number) => void): Promise<string> {
  // The counters are running totals in seconds, so one reading means little: `costOf` subtracts
  // two of them, in milliseconds.
  const spent = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return ['ScriptDuration', 'LayoutDuration'].map((part) => metrics.find(({ name }) => name === part)!.value * 1000);
  };
  // Twenty steps with a frame each go ahead uncounted, so that first-time work stays out of the
  // averages.
  for (let index = 0; index < 20; index++, await nextFrame()) step(index);
  const before = await spent();
  const frames = 200;
  const gaps: number[] = [];
  let last = await nextFrame();
  for (let index = 0; index < frames; index++) {
    step(index);
    // The step runs before the wait, so its work falls into the gap that this frame closes.
    const now = await nextFrame();
    gaps.push(now - last);
    last = now;
  }
  // Average per frame: 600 ms more script after 200 frames reads "3.00".
  const [script, layout] = (await spent()).map((time, part) => ((time - before[part]!) / frames).toFixed(2));
  // At 60 frames a second a frame lasts about 16.7 ms, so 17 just lets it pass. With 190 such gaps
  // of 200 the text says 95 of 100.
  const inTime = gaps.filter((gap) => gap <= 17).length / frames;
  return `${script} ms of script and ${layout} ms of layout, ${(inTime * 100).toFixed(0)} of 100 frames within 17 ms`;
}

figure('select another cell, with toolbar, panels and formula bar', {
  measure: async () => {
    const { sheet } = (await open()).spreadSheet;
    // Of every eight steps six go down and two to the right, so both row and column change.
    return costOf((index) => sheet.moveSelection(index % 8 < 6 ? 'down' : 'right'));
  },
  goal: 'at most 4 ms of script',
});

figure('widen a panel, beside that of an empty report', {
  measure: async () => {
    const design = await open();
    const handle = stage.querySelector('[role=separator]')!;
    // Eight presses one way are followed by eight the other way, so the panel swings to and fro
    // instead of running into its limit.
    const key = (index: number) => (index % 16 < 8 ? 'ArrowRight' : 'ArrowLeft');
    const widen = (index: number) =>
      handle.dispatchEvent(new KeyboardEvent('keydown', { key: key(index), bubbles: true }));
    // Has to be measured before the next line replaces the large report. `open` hands out this
    // same design afterwards, so a figure placed below would find the empty one.
    const full = await costOf(widen);
    design.load({ version: '2.0', sheets: [{ name: 'Empty', rows: [] }] }, []);
    return `${full}; empty: ${await costOf(widen)}`;
  },
  goal: 'as many frames within 17 ms as for the empty one',
});
