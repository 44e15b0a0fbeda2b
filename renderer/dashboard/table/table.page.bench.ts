/*
 * Measures tables in a real browser: opening, scrolling, sorting, filtering, turning pages,
 * exporting, and the memory that one keeps. The big reply is built and parsed once at the start,
 * and `open` and `close` put a table into a box of its own and take both away again. Order
 * matters: the memory figure leaves its table in `shown`, and the scroll, sort and filter
 * measurements below it work on that same table.
 */
import { cdp, page } from 'vitest/browser';
import { bench, figure } from '../../../e2e/kit/bench';
import { salesOrders } from '../../../sample-server/data/tables/orders';
import { wideTable } from '../../../sample-server/data/tables/wide';
import type { SampleTable } from '../../../sample-server/store/tables';
import { type DataBlock, FieldType, type SavedField } from '../../contracts/widget';
import { CompareType } from '../../kernel/conditions';
import type { TableV2Host } from './host/TableV2Host';
import { tableTypes } from './index';

/** A reply as it comes from the server, still as text. */
function replyOf({ columns, rows }: SampleTable) {
  // Months count from 0, so 5 is June. The day is fixed, so the rows don't depend on when the
  // measurement runs.
  const data = JSON.stringify([...rows(new Date(2026, 5, 15))]);
  // Each call of `read` parses the text anew and so gives rows that nobody else holds.
  return { names: columns.map(({ name }) => name), read: () => JSON.parse(data) as unknown[][] };
}

const wide = replyOf(wideTable);
const large = wide.read();
/**
 * Copies the outer array only. A table may reorder its copy without touching the next one's, but
 * the row arrays themselves are shared.
 */
const fresh = (): DataBlock => ({ columns: wide.names, data: large.slice() });

/**
 * The fields come in the order of the table's columns, whatever the order of `names`.
 */
const fieldsOf = ({ columns }: SampleTable, names = columns.map(({ name }) => name)): SavedField[] =>
  columns
    .filter(({ name }) => names.includes(name))
    .map(({ name, data_type }) => ({ field: name, name, type: data_type }) as SavedField);

const [WIDTH, HEIGHT] = [1600, 900];
// What lies outside is not painted.
await page.viewport(WIDTH, HEIGHT);

function createBox(): HTMLElement {
  const box = document.createElement('div');
  box.style.cssText = `position: fixed; inset: 0; width: ${WIDTH}px; height: ${HEIGHT}px; background: #fff`;
  document.body.append(box);
  return box;
}

/** Until the next frame is on the screen. */
const painted = () =>
  new Promise<void>((resolve) => {
    // A frame callback runs before its frame is painted. The message posted from it arrives as a
    // task of its own, by which time the frame's layout and paint have normally been done.
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve();
      port2.postMessage(null);
    });
  });

/**
 * The size is set before the runtime starts, and the promise resolves after the first update, so
 * callers get a table that already has its data.
 */
async function open(type: string, reply: DataBlock, option: Record<string, unknown>): Promise<TableV2Host> {
  const { module } = tableTypes.find((one) => one.type === type)!;
  const table = new module(createBox(), { id: 'a', ...option }) as TableV2Host;
  table.setStyle({ width: `${WIDTH}px`, height: `${HEIGHT}px` });
  table.ensureRuntimeInit();
  await table.update(null, reply);
  return table;
}

const close = (table: TableV2Host) => {
  // The box is looked up before the table is destroyed, because `closest` finds it only while the
  // root element is still inside.
  const box = table.rootEl.el.closest<HTMLElement>('body > *');
  table.destroy();
  box?.remove();
};

const detail = {
  measures: fieldsOf(wideTable),
  chartConfig: { basic: { widthType: 1, freezeCols: 2, pagination: { show: false } } },
};

/**
 * This table is opened just to note the text and place of its visible cells, from which the
 * baseline below draws plain HTML.
 */
const example = await open('BaseTable', fresh(), detail);
const visible = [...example.rootEl.el.querySelectorAll<HTMLElement>('.lm-table-v2__cell, .lm-table-v2__header-cell')]
  .filter(({ offsetWidth }) => offsetWidth > 0)
  .map((cell) => {
    // These are viewport coordinates. The box is fixed at the viewport's corner, so they serve
    // unchanged as `left` and `top` inside another such box.
    const { left, top, width, height } = cell.getBoundingClientRect();
    return { text: cell.textContent, left, top, width, height };
  });
close(example);

// Both `run` and `baseline` return the function that clears up after them, and `after` calls it.
bench('100,000 rows of 50 columns, from the reply to the painted table', {
  run: async (): Promise<() => void> => {
    const table = await open('BaseTable', fresh(), detail);
    await painted();
    return () => close(table);
  },
  baseline: async () => {
    const box = createBox();
    box.innerHTML = visible
      .map(
        ({ text, left, top, width, height }) =>
          `<div style="position: absolute; box-sizing: border-box; overflow: hidden; white-space: pre; padding: 0 8px; border: solid #ddd; border-width: 0 1px 1px 0; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px">${text}</div>`,
      )
      .join('');
    await painted();
    return () => box.remove();
  },
  after: (end) => end(),
  goal: 'at most 3 times the same cells as plain HTML',
});

interface Session {
  send(method: 'Performance.getMetrics'): Promise<{ metrics: { name: string; value: number }[] }>;
  send(method: 'Runtime.getHeapUsage'): Promise<{ usedSize: number }>;
  send(method: string): Promise<unknown>;
}
const session = cdp() as unknown as Session;

async function usedMemory(): Promise<number> {
  // Garbage is collected first, so that the reading counts what is still reachable and not what
  // was merely left over.
  await session.send('HeapProfiler.collectGarbage');
  return (await session.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024;
}

/**
 * Set by the memory figure and used by the measurements after it. The reference also keeps the
 * table from being collected before the second reading.
 */
let shown: TableV2Host;
figure('what the table keeps beside the reply', {
  async measure() {
    // The reply is made before the first reading, so its outer array is not counted as the
    // table's.
    const reply = fresh();
    const before = await usedMemory();
    shown = await open('BaseTable', reply, detail);
    await painted();
    return `${((await usedMemory()) - before).toFixed(1)} MB`;
  },
  goal: 'at most 30 MB',
});

async function busyTime(): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  // TaskDuration is a running total in seconds, so only the difference of two readings says
  // anything; times 1000 gives milliseconds.
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
}

const FRAMES = 60;

/** What the main thread does for each frame in which a step is taken. The rest of a frame it waits for the screen. */
async function workOf(step: () => void): Promise<number> {
  // The metrics have to be enabled before the first reading.
  await session.send('Performance.enable');
  const before = await busyTime();
  for (let frame = 0; frame < FRAMES; frame++) {
    step();
    await new Promise(requestAnimationFrame);
  }
  // For example, 300 ms of work over 60 frames gives 5 ms a frame.
  return ((await busyTime()) - before) / FRAMES;
}

/** The same for a table that is scrolled, and how many times it showed rows without cells. */
async function scroll(table: TableV2Host, step: number): Promise<string> {
  const renderer = table.table!;
  const row = () => {
    const { left, bottom } = renderer.root.getBoundingClientRect();
    // Looks at the point in the middle of the width and 30 pixels above the lower edge, where rows
    // arrive last on the way down.
    return document.elementFromPoint(left + WIDTH / 2, bottom - 30)?.closest('.lm-table-v2__cell');
  };
  const times: number[] = [];
  let empty = 0;
  for (let round = 0; round < 5; round++) {
    renderer.scrollTo({ top: 0 });
    await painted();
    times.push(
      await workOf(() => {
        // Over 60 frames a step of 100 travels 6,000 pixels and one of 3,000 travels 180,000,
        // unless the end comes first.
        renderer.scroller.scrollTop += step;
      }),
    );
    await painted();
    if (!row()?.textContent) empty++;
  }
  // Of five sorted times, index 2 is the median, so a single slow round doesn't decide the result.
  return `${times.sort((one, other) => one - other)[2]!.toFixed(1)} ms a frame, ${empty} times without rows`;
}

figure('a turning wheel, 100 pixels a frame', { measure: () => scroll(shown, 100), goal: 'at most 12 ms' });
figure('a dragged thumb, 3000 pixels a frame', { measure: () => scroll(shown, 3000), goal: 'at most 40 ms' });

const header = (action: string, column: number) =>
  shown.rootEl.el.querySelector<HTMLElement>(
    `[data-lm-table-header-action="${action}"][data-lm-table-header-column-index="${column}"]`,
  )!;

for (const [name, column] of [
  ['numbers', 6],
  ['texts', 4],
] as const) {
  bench(`a sort by a column of ${name}, with its first frame`, {
    run: async () => {
      header('sort', column).click();
      await painted();
    },
    goal: 'at most 60 ms',
  });
}

let wanted = 0;
bench('a header filter, with its first frame', {
  run: async () => {
    const field = shown.getFilterField(shown.tableModel!.columns[6]!)!;
    // The condition goes straight into the field, without the dialog. `wanted` grows with each
    // run, so no run repeats the filter of the one before.
    field._filter = [{ params: [{ type: CompareType.NoEqual, value: ++wanted, data_type: FieldType.number }] }];
    shown._filter_fn();
    await painted();
  },
  goal: 'at most 40 ms',
});

figure('a page turn, with its frame', {
  async measure() {
    const pagination = { show: true, pagination: { size: 100 } };
    const chartConfig = { basic: { ...detail.chartConfig.basic, pagination } };
    const table = await open('BaseTable', fresh(), { ...detail, chartConfig });
    await painted();
    let page = 1;
    // The page number grows before each call: 60 steps show pages 2 to 61.
    const time = await workOf(() => table.changePage(++page));
    close(table);
    return `${time.toFixed(1)} ms`;
  },
  goal: 'at most 16 ms',
});

const field = (name: string, axis?: number): SavedField => ({ field: name, name, type: 3, axis }) as SavedField;
const sum = (name: string): SavedField => ({ field: name, name, type: 2, aggregate: 1 }) as SavedField;
/**
 * Both groups follow the parity of the row number, so of the 50 x 24 = 1,200 crossings only the
 * 600 with equal parity have values; the others stay empty.
 */
const crossed: DataBlock = {
  columns: ['down', 'across', 'one', 'other'],
  data: Array.from({ length: 100_000 }, (_, row) => [`行 ${row % 50}`, `列 ${(row * 7) % 24}`, row % 997, row % 13]),
};

bench('a cross table of 100,000 rows by 50 x 24 groups and two measures', {
  run: () =>
    open(
      'Crosstabs',
      { ...crossed, data: crossed.data.slice() },
      { dimensions: [field('down', 1), field('across', 2)], measures: [sum('one'), sum('other')] },
    ),
  after: close,
  goal: 'at most 100 ms',
});

figure('a turning wheel over 30,000 merged groups', {
  async measure() {
    // Three rows share a group: rows 6, 7 and 8 are all in group 2, and 90,000 rows make 30,000
    // groups.
    const data = Array.from({ length: 90_000 }, (_, row) => [`组 ${Math.floor(row / 3)}`, `行 ${row}`, row]);
    const table = await open(
      'GroupTable',
      { columns: ['group', 'name', 'amount'], data },
      { dimensions: [field('group'), field('name')], measures: [sum('amount')] },
    );
    const result = await scroll(table, 100);
    close(table);
    return result;
  },
  goal: 'at most 12 ms',
});

const orders = replyOf(salesOrders);
figure('a workbook of 12,000 rows and 9 columns', {
  async measure() {
    const table = await open(
      'BaseTable',
      { columns: orders.names, data: orders.read() },
      { measures: fieldsOf(salesOrders) },
    );
    const { writeTableWorkbook } = await import('./export/workbook');
    const write = () => writeTableWorkbook(table.getTableExportOptions());
    // The first export is not timed, so what is loaded or prepared only once stays out of the
    // figure.
    await write();
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    // Browsers report tasks of more than 50 ms here. When there is none, `longest` stays 0.
    observer.observe({ type: 'longtask' });
    const start = performance.now();
    await write();
    const time = performance.now() - start;
    // The entries are delivered later than the tasks that they describe; without this wait the
    // last ones could be missed.
    await new Promise((resolve) => setTimeout(resolve, 100));
    observer.disconnect();
    close(table);
    return `${Math.round(time)} ms, longest task ${Math.round(longest)} ms`;
  },
  goal: 'at most 1 s, no task above 200 ms',
});
