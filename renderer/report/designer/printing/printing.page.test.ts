/*
 * Runs the print dialogs in a browser on a design loaded from the sample delivery note, and checks
 * which pages come out. Rows come from a mock, and the print function of a frame added to the body
 * is replaced by one that records the orientation of each page image. The single test opens the
 * dialogs in turn on the same design, so printed grows from one to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { deliveryNote } from '../../../../sample-server/data/reports/deliveryNote';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { setConfig } from '../../../widgets/base/config';
import { Design } from '../engine/Design';
import { openPrint } from './choose';
import { openCustomPrint } from './custom';
import { openPreview } from './preview';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 1300px; height: 700px';
let design: Design;
const columns = ['大区', '产品类别', '产品', '数量', '金额'];
const data = [
  ['华东', '办公用品', '纸张', 2, 100],
  ['华南', '办公用品', '纸张', 3, 900],
];
const readRows = vi.fn(async () => [{ name: '销售订单', response_data: { columns, data } }]);

/** The sizes of the pages of each print. */
let printed: string[][];

beforeEach(async () => {
  await page.viewport(1300, 700);
  setConfig({ language: 'zh' });
  document.body.append(stage);
  const readSheet = vi.fn(() => Promise.reject(new Error('offline')));
  const options = { readSheet, pickData: vi.fn(), editData: vi.fn(), askTarget: vi.fn() };
  design = new Design(stage, { ...options, readRows, serverAddress: (address) => address });
  const setting = deliveryNote.setting as { config: ReportV2Config; data: { dataConfig: ReportDatasetEntry[] } };
  design.load(structuredClone(setting.config), setting.data.dataConfig);
  // Calls made while the design was loading must not count, as the test expects exactly one read
  // for the first dialog.
  readRows.mockClear();
  printed = [];
  // Taken before the spy replaces it, because the mock still has to add the nodes for real.
  const { append } = document.body;
  vi.spyOn(document.body, 'append').mockImplementation((...nodes) => {
    // The nodes go in first: a frame has a contentWindow only once it is in the document.
    append.apply(document.body, nodes);
    const [frame] = nodes;
    if (!(frame instanceof HTMLIFrameElement)) return;
    frame.contentWindow!.print = () => {
      const images = [...frame.contentDocument!.images];
      // One word for each image: wider than high is landscape, and a square one would count as
      // portrait.
      printed.push(images.map((image) => (image.naturalWidth > image.naturalHeight ? 'landscape' : 'portrait')));
    };
  });
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

const dialog = page.getByRole('dialog');
const press = (name: RegExp) => dialog.getByRole('button', { name }).click();
const choose = async (name: string) => {
  await dialog.getByRole('combobox', { name: '打印模板' }).click();
  await page.getByRole('option', { name }).click();
};

test('what was chosen last is printed, also when something else was seen before', async () => {
  const isOpen = () => page.getByRole('dialog').elements().length > 0;
  openPreview(design);
  // Nothing is chosen yet, so this press gives only the message and leaves the dialog open for the
  // next steps.
  await press(/^打\s?印$/);
  await expect.element(page.getByText('没有选择打印模板')).toBeVisible();
  await choose('整个报表');
  await press(/^预\s?览$/);
  await vi.waitFor(() =>
    expect(document.querySelectorAll('.lm-report-print-preview canvas').length).toBeGreaterThan(0),
  );
  // Changed without a new preview: the print has to follow the form and not the pages that are
  // still on show.
  await choose('签收说明');
  await press(/^打\s?印$/);
  await expect.poll(() => printed).toEqual([['portrait']]);
  await expect.poll(isOpen).toBe(false);
  // Pages were shown for the preview and again for the print, but PrintHost keeps the promise of
  // its rows, so one read serves both.
  expect(readRows).toHaveBeenCalledTimes(1);

  openPrint(design);
  await choose('整个报表');
  await press(/^确\s?定$/);
  // Earlier prints stay in the list, so only the last entry is looked at.
  await expect.poll(() => printed.at(-1)).toEqual(['landscape', 'landscape']);
  await expect.poll(isOpen).toBe(false);

  openCustomPrint(design);
  await dialog.getByRole('radio', { name: '纵向' }).click();
  await press(/^打\s?印$/);
  await expect.poll(() => printed.at(-1)).toEqual(['portrait', 'portrait']);
  await expect.poll(isOpen).toBe(false);
  expect(design.isChanged).toBe(false);
  // Leaves no grid of a closed dialog behind: only the one of the design may remain.
  expect(document.querySelectorAll('.lm-report')).toHaveLength(1);
});
