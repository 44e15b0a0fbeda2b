/*
 * Times the report designer in a real browser page: opening its dialogs, previewing 1,000 records,
 * exporting a template and writing to many cells. All but the export share one designer, which
 * `open` builds on first use and then keeps, so each case meets whatever state the earlier ones
 * left. Where a case has a `baseline`, that does comparable work without the designer's own layer,
 * and the goal is worded relative to it.
 */
import { page } from 'vitest/browser';
import { bench, figure } from '../../../../../e2e/kit/bench';
import { deliveryNote } from '../../../../../sample-server/data/reports/deliveryNote';
import { salesOrders } from '../../../../../sample-server/data/tables/orders';
import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../../contracts/sheet';
import { rangeSetCell } from '../../../grid/designer/cells';
import { spreadsheet } from '../../../grid/workbook/factory';
import { setCells } from '../../engine/commands';
import { Design } from '../../engine/Design';
import { PreviewGrids } from '../../printing/grids';
import { PrintHost } from '../../printing/host';
import { exportSpreadsheetTemplate } from '../../templates/exportTemplate';
import { dialogs } from '.';
import { formatDialogs } from './formats';

const { config, data } = deliveryNote.setting as { config: ReportV2Config; data: { dataConfig: ReportDatasetEntry[] } };
const columns = salesOrders.columns.map(({ name }) => name);
/**
 * Months count from zero, so the date is 31 December 2026. The slice caps the rows at 1,000.
 */
const rows = [...salesOrders.rows(new Date(2026, 11, 31))].slice(0, 1000);
const readRows = async () => [{ name: salesOrders.name, response_data: { columns, data: rows } }];
const serverAddress = (address: string) => address;

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0';
document.body.append(stage);
/**
 * Holds the promise and not the finished design, so callers that overlap wait for the same build
 * instead of starting a second one on the same stage.
 */
let built: Promise<Design> | undefined;
const open = () => {
  built ??= (async () => {
    await page.viewport(1440, 900);
    // The promise of `readSheet` never settles, so nothing that waits for it can go on in the
    // middle of a measurement.
    const options = { readSheet: () => new Promise<never>(() => {}), pickData: () => {}, editData: () => {} };
    const design = new Design(stage, { ...options, askTarget: async () => null, readRows, serverAddress });
    design.load(config, data.dataConfig);
    const { sheet } = design.spreadSheet;
    // The format dialogs return at once when nothing is selected; without this selection their
    // rounds would time an empty call.
    sheet.selectorSet(false, 3, 3);
    sheet.triggerSelectEvent(3, 3);
    return design;
  })();
  return built;
};

const nextFrame = () => new Promise<number>(requestAnimationFrame);

figure('open a dialog of the report designer and paint it', {
  async measure() {
    const design = await open();
    const times: [title: string, time: number][] = [];
    const all = [...dialogs, ...Object.entries(formatDialogs).map(([title, show]) => ({ title, open: show }))];
    for (const { title, open: show } of all) {
      const own: number[] = [];
      for (let round = 0; round < 5; round++) {
        const start = performance.now();
        show(design);
        await nextFrame();
        own.push(performance.now() - start);
        // Closing and the pause of 350 ms come after the time is taken, so neither counts, and the
        // next round does not start while this dialog is still going away.
        document.querySelector<HTMLElement>('.lm-modal-close')?.click();
        await new Promise((resolve) => setTimeout(resolve, 350));
      }
      // The median of five rounds: 12, 14, 15, 30 and 80 give 15, so one slow first round does not
      // decide. The comparator is needed because a plain sort would order the numbers as text.
      times.push([title, own.sort((one, other) => one - other)[2]!]);
    }
    const [title, slowest] = times.reduce((one, other) => (other[1] > one[1] ? other : one));
    return `${slowest.toFixed(0)} ms for the slowest, "${title}"`;
  },
  goal: 'at most 50 ms',
});

const place = document.createElement('div');
place.style.cssText = 'position: fixed; inset: 0; width: 900px; height: 600px; z-index: 1';
bench('preview a report of 1,000 records', {
  async run() {
    const host = new PrintHost(await open());
    const grids = new PreviewGrids(host);
    document.body.append(place);
    place.replaceChildren(grids.el);
    await grids.show(host.templates[0]!);
    // Both `run` and `baseline` return their teardown, and `after` calls it. The grids go before
    // the host they were built on.
    return () => {
      grids.destroy();
      host.destroy();
    };
  },
  async baseline() {
    document.body.append(place);
    const book = spreadsheet(place, { onUpdateData: readRows }, config, data.dataConfig);
    await book.open();
    return () => book.destroy();
  },
  after: (end) => (end as () => void)(),
  goal: 'at most 100 ms more than a reader waits',
});

bench('make a template of a report with ten datasets, beside their requests', {
  run: () =>
    exportSpreadsheetTemplate({
      designerData: {
        config,
        data: Array.from({ length: 10 }, (_, place) => ({ name: `d${place}`, type: 4, id: place })),
      },
      // Answers at once with the same 50 rows for each dataset, which keeps request time out of
      // the result.
      fetchSampleRows: () => ({ columns, data: rows.slice(0, 50) }),
    }),
  goal: 'at most 100 ms',
});

// The last one: the report is larger from then on.
const area = { sri: 10, sci: 0, eri: 409, eci: 24 };
/**
 * Shared by both sides of the next case. The value written runs 2, 3, 1, 2 and so on, so no call
 * writes the value that the call before it left. The area is 400 rows by 25 columns.
 */
let turn = 0;
bench('set 10,000 selected cells', {
  async run() {
    const design = await open();
    turn++;
    design.edit((sheet) => setCells(sheet, area, { wrapType: 1 + (turn % 3) }));
  },
  async baseline() {
    const { sheet } = (await open()).spreadSheet;
    turn++;
    rangeSetCell(area, sheet.data, { wrapType: 1 + (turn % 3) });
  },
  goal: 'at most twice as long',
});
