/*
 * Runs a dashboard in a box the size of a phone and follows it through typing, capture and
 * turning. One dashboard lives through the whole test, and each step builds on the state that the
 * last one left, above all the text typed into the filter.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { control, place, titled, widget } from '../../../sample-server/data/reports/records';
import type { DashboardConfig } from '../../contracts/dashboard';
import { readSetting } from '../records/read';
import type { LMDashboard } from '../runtime/LMDashboard';
import { capture } from '../runtime/toolbar/exports';
import { createOnPhone } from './createOnPhone';

let dashboard: LMDashboard | undefined;
afterEach(() => {
  dashboard?.destroy();
  document.body.replaceChildren();
});

const config: DashboardConfig = readSetting({
  version: 2,
  canvas: { width: 1200, height: 600 },
  charts: [
    control('customer', 'InputFilter', { title: '客户', field: '客户', targets: [] }),
    widget('row', 'FlexContainer'),
    widget('total', 'IndicatorCard', titled('销售额')),
    widget('count', 'IndicatorCard', titled('订单数')),
  ],
  layout: {
    mode: 'free',
    items: {
      customer: place(0, 0, 1200, 60),
      row: place(0, 80, 1200, 200),
      total: place(0, 0, 580, 160, { parentId: 'row', slotId: 'content', order: 0 }),
      count: place(600, 0, 580, 160, { parentId: 'row', slotId: 'content', order: 1 }),
    },
  },
});

test('a phone shows one column upright, and the page as designed on its side and in files', async () => {
  const box = document.body.appendChild(document.createElement('div'));
  // 390 is below the 600 pixels up to which the single column is shown.
  box.style.cssText = 'width:390px;height:700px';
  dashboard = createOnPhone(box, { ...config, reportType: 3, previewType: 'app' }, { options: {} });
  const { mainEl } = dashboard;
  const width = () => mainEl.el.offsetWidth;
  const card = (title: string) => page.getByText(title).element().getBoundingClientRect();
  expect(width()).toBe(375);
  await expect.element(page.getByText('订单数')).toBeVisible();
  expect(card('订单数').right).toBeLessThan(390);

  await page.getByRole('textbox').fill('云岭');
  const picture = await createImageBitmap(await capture(dashboard, 'png'));
  // The ratio 2 is that of the canvas, 1200 by 600: the picture has the designed page although the
  // box is still narrow.
  expect(picture.width / picture.height).toBeCloseTo(2, 1);
  expect(width()).toBe(375);
  // The text survives because the running dashboard is updated with another layout instead of
  // being created anew.
  await expect.element(page.getByRole('textbox')).toHaveValue('云岭');

  box.style.width = '800px';
  // Polled, as the change comes from a ResizeObserver, which reports only after the style was set.
  await expect.poll(width).toBe(1200);
  // Side by side again: the cards are laid out 600 apart, and such a gap tells the row from the
  // column.
  await expect.poll(() => card('订单数').left - card('销售额').left).toBeGreaterThan(350);
  box.style.width = '390px';
  await expect.poll(width).toBe(375);
  await expect.poll(() => card('订单数').right).toBeLessThan(390);
  await expect.element(page.getByRole('textbox')).toHaveValue('云岭');
});
