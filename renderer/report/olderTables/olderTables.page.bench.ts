/*
 * Measures tables made by `lmtable` with 100,000 rows on a large, dense screen, for the most part
 * beside a dashboard's table with the same data. The steps build on each other: two tables opened
 * halfway stay up for updating, sorting and filtering, and the scrolling figure closes them before
 * it opens its own. Runs that draw end by waiting for the picture, so that painting counts too.
 */
import { cdp, page } from 'vitest/browser';
import { bench, figure } from '../../../e2e/kit/bench';
import { type DataBlock, FieldType, type SavedField } from '../../contracts/widget';
import type { TableV2Host } from '../../dashboard/table/host/TableV2Host';
import { tableTypes } from '../../dashboard/table/index';
import { CompareType } from '../../kernel/conditions';
import type { TableBinding } from './contracts';
import { lmtable } from './index';

/** A wall screen, whose canvas has 3840 by 2160 pixels. */
const [WIDTH, HEIGHT] = [1920, 1080];
/**
 * The cast gives each answer the same shape, though `metrics` is read only from
 * Performance.getMetrics.
 */
const session = cdp() as unknown as {
  send(command: string, options?: object): Promise<{ metrics: { name: string; value: number }[] }>;
};
await session.send('Emulation.setDeviceMetricsOverride', {
  width: WIDTH,
  height: HEIGHT,
  deviceScaleFactor: 2,
  mobile: false,
});
await page.viewport(WIDTH, HEIGHT);

const columns = Array.from({ length: 20 }, (_, place) => `列${place}`);
/**
 * The first column repeats 50 texts, and each number column has 997 values, so lists of values
 * stay short beside the number of rows.
 */
const data = Array.from({ length: 100_000 }, (_, row) =>
  columns.map((_name, place) =>
    place < 4 ? `文字 ${(row * (place + 3)) % (50 * (place + 1))}` : (row * 7 + place) % 997,
  ),
);
/**
 * Each call gets an outer list of its own over the same row arrays, so no table is handed a list
 * that another one has read.
 */
const rows = (): DataBlock => ({ columns, data: data.slice() });
const fields = columns.map((name, place) => ({ uuid: name, field: name, name, type: place < 4 ? 3 : 2 }));
const binding = { indexs: [], columns: fields } as unknown as TableBinding;
const definition = { basic: { widthType: 1, filter: true, sort: true } };

function createBox(): HTMLElement {
  const box = document.createElement('div');
  box.style.cssText = `position: fixed; inset: 0; width: ${WIDTH}px; height: ${HEIGHT}px; background: #fff`;
  document.body.append(box);
  return box;
}

const nextFrame = () => new Promise<number>(requestAnimationFrame);

/** Until the page can go on behind the frame that shows it: canvases and elements alike are painted by then. */
async function painted(): Promise<void> {
  // A frame callback runs before its frame is painted. The second one therefore comes after the
  // first picture.
  await nextFrame();
  await nextFrame();
}

async function openDashboard(): Promise<TableV2Host> {
  const { module } = tableTypes.find(({ type }) => type === 'BaseTable')!;
  const chartConfig = { basic: { widthType: 1, pagination: { show: false } } };
  const table = new module(createBox(), { id: 'a', measures: fields as SavedField[], chartConfig }) as TableV2Host;
  table.setStyle({ width: `${WIDTH}px`, height: `${HEIGHT}px` });
  table.ensureRuntimeInit();
  await table.update(null, rows());
  return table;
}
const closeDashboard = (table: TableV2Host) => {
  // Looked up before `destroy`, which may take the root element out of its box.
  const box = table.rootEl.el.closest<HTMLElement>('body > *');
  table.destroy();
  box?.remove();
};

function open(more: object = {}) {
  const box = createBox();
  const table = lmtable(box, { type: 1 }, { ...definition, ...more }, rows(), binding);
  return {
    table,
    close: () => {
      table.destroy();
      box.remove();
    },
  };
}

// As on pages that make their tables anew, each one takes over the canvases of the one before.
bench('100,000 rows of 20 columns, from the call to the first picture, beside a dashboard’s table', {
  run: async () => {
    // The closing function is passed on to `after` instead of being called within the run.
    const { close } = open();
    await painted();
    return close;
  },
  baseline: async () => {
    const table = await openDashboard();
    await painted();
    return () => closeDashboard(table);
  },
  after: (close) => close(),
  goal: 'at most 1.5 times as long',
});

/**
 * Both stay open for the benches below, which rely on their order in the file.
 */
const shown = open();
const beside = await openDashboard();

bench('the same rows again, beside the first call', {
  run: async () => {
    shown.table.update(definition, rows());
    await painted();
    // `after` calls what it gets, and the table must stay open for the next run.
    return () => {};
  },
  baseline: async () => {
    const { close } = open();
    await painted();
    return close;
  },
  after: (close) => close(),
  // The first call, too, finds canvases that are there.
  goal: 'at most 1.2 times as long',
});

/**
 * Shared by the sort and filter benches and counted up in each run, so that a run asks for
 * something else than the one before and has work to do.
 */
let turn = 0;
const header = (column: number) =>
  beside.rootEl.el.querySelector<HTMLElement>(
    `[data-lm-table-header-action="sort"][data-lm-table-header-column-index="${column}"]`,
  )!;
bench('a sort by a header, beside a dashboard’s table', {
  run: async () => {
    const { sheet } = shown.table;
    sheet.trigger('icon-click', sheet.data.getCell(0, 6)!, 0, 6, ++turn % 2 ? 'asc' : 'desc');
    await painted();
  },
  baseline: async () => {
    header(6).click();
    await painted();
  },
  goal: 'at most 1.5 times as long',
});

const openFilter = () => {
  const { sheet } = shown.table;
  sheet.trigger('icon-click', sheet.data.getCell(0, 6)!, 0, 6, 'filter');
};
bench('the values of a column in its header', {
  run: async () => {
    openFilter();
    await painted();
  },
  goal: 'at most 60 ms',
});

bench('a filter by a header, beside a dashboard’s table', {
  run: async () => {
    // The card may still be open from the bench above or from an earlier run, and its ticks go on
    // from there.
    if (!document.querySelector('.lm-older-table_values')) openFilter();
    const boxes = document.querySelectorAll<HTMLInputElement>('.lm-older-table_values .lm-checkbox-group input');
    boxes[++turn % 5]!.click();
    await painted();
  },
  baseline: async () => {
    const field = beside.getFilterField(beside.tableModel!.columns[6]!)!;
    // Leaves out one value of the column, another one each time.
    field._filter = [{ params: [{ type: CompareType.NoEqual, value: ++turn % 900, data_type: FieldType.number }] }];
    beside._filter_fn();
    await painted();
  },
  goal: 'at most 1.5 times as long',
});

/** Frames a second, while something goes on by itself or is done in each. */
async function framesOf(step: () => void = () => {}, count = 240): Promise<string> {
  // Twenty frames pass first, so that the work of opening isn't counted.
  for (let index = 0; index < 20; index++) await nextFrame();
  const start = await nextFrame();
  let last = start;
  for (let index = 0; index < count; index++) {
    step();
    last = await nextFrame();
  }
  // 240 frames within 4000 ms give 60.
  return ((1000 * count) / (last - start)).toFixed(0);
}

figure('a table that plays on a wall screen, beside one that is scrolled', {
  measure: async () => {
    // Two more tables on the page could take time from the frames that are counted.
    shown.close();
    closeDashboard(beside);
    const { table, close } = open({ carousel: { open: true, scrollType: 1, speed: 4 } });
    const playing = await framesOf();
    // Otherwise the table would go on playing while it is scrolled by hand.
    table.clearCarouselEvent();
    const { verticalScrollbar, data: sheet } = table.sheet;
    const scrolled = await framesOf(() => verticalScrollbar.move({ top: sheet.scroll.y + 2 }));
    close();
    return `${playing} frames a second; scrolled ${scrolled}`;
  },
  goal: 'as many',
});

figure('memory after a table has played all of its 100,000 rows', {
  measure: async () => {
    await session.send('Performance.enable');
    const heap = async () => {
      // Collected first, so that only what is still held counts.
      await session.send('HeapProfiler.collectGarbage');
      const { metrics } = await session.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 1e6;
    };
    const { table, close } = open();
    const { verticalScrollbar } = table.sheet;
    const round = async () => {
      for (let top = 0; top < verticalScrollbar.end; top += 2 * HEIGHT) {
        verticalScrollbar.move({ top });
        // A step is two views high, so a frame is awaited at every twentieth step, the first
        // included.
        if (top % (40 * HEIGHT) === 0) await nextFrame();
      }
    };
    // The first round may fill what is kept on purpose; growth in the two after it would be memory
    // that isn't given back.
    await round();
    const before = await heap();
    await round();
    await round();
    const more = (await heap()) - before;
    close();
    return `${more.toFixed(1)} MB more after two further rounds`;
  },
  goal: 'nothing more',
});
