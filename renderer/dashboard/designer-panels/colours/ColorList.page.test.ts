/*
 * Checks in a real browser that a colour scale made in the dialog looks the same in the control's
 * strip, in the chart and in the dialog when it is opened again. The scale is made while the
 * language is Chinese and read again in English, because the record keeps its type as a Chinese
 * text. The steps build on each other: the value reported by the first control feeds both the
 * chart and the second control.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { chartshow } from '../../../charts/core/base/chartshow';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import { LmColor } from '../../../kernel/colour/LmColor';
import type { PanelContext } from '../contracts';
import '../index';
import { ColorList } from './ColorList';

let widget: LMChart;
let control: ColorList;
// Each test must have assigned both variables. The control goes first, as its context reads the
// widget.
afterEach(() => {
  control.destroy();
  widget.destroy();
});

/**
 * Colours may be written differently in a style and in chart options, so both are brought to hex
 * before they are compared.
 */
const hex = (css: string) => new LmColor(css).toHexString();
const strip = (holder: Element) =>
  [...holder.querySelectorAll<HTMLElement>('.lmchart-ui_c_d_m_item_bc')].map(({ style }) => hex(style.background));

test('strip, dialog and chart say the same of a scale that was chosen in another language', async () => {
  // The values run from 0 to 90, so three equal parts start at 0, 30 and 60, as expected below.
  const reply = {
    columns: ['region', 'sales'],
    data: [
      ['East', 0],
      ['South', 90],
    ],
  };
  const holder = document.createElement('div');
  document.body.append(holder);
  widget = new ChartFactory().createChart('standardBar', holder, { id: 'a' })!;
  await widget.update({ dimensions: ['region'], measures: ['sales'] }, reply);
  // The control needs little more than the preview from its context, hence the cast.
  const context = { options: {}, preview: () => widget } as unknown as PanelContext;

  chartshow.setLang('zh');
  control = new ColorList({ key: 'newColor', default: {} }, context);
  document.body.append(control.el);
  // Uses the variable `control` and not a fixed element, so the same steps work for the second
  // control too.
  const open = async () => {
    await userEvent.click(control.el);
    // The first of the custom entries opens the dialog; the second one would go back to the theme.
    const [custom] = document.querySelectorAll('.lmchart-ui_c_d_menu:not([hidden]) .lmchart-ui_c_d_m_custom');
    await userEvent.click(custom!);
    return document.querySelector('.lm-modal-open')!;
  };
  const changed = vi.fn();
  control.on('config_update', ({ value }) => changed(value));
  const dialog = await open();
  await userEvent.click(dialog.querySelectorAll('input[type="radio"]')[1]!);
  const [count] = dialog.querySelectorAll<HTMLInputElement>('.lm-input-number-input');
  await userEvent.fill(count!, '3');
  await userEvent.click(dialog.querySelector('.lm-modal-footer .lm-btn-color-primary')!);
  const [value] = changed.mock.lastCall!;
  expect(value).toMatchObject({
    type: '定量',
    colorGroup: [],
    rationColor: { list: [{ value: 0 }, { value: 30 }, { value: 60 }] },
  });
  const colours = strip(control.el);
  expect(colours).toHaveLength(3);

  await widget.update({ extensions: { seriesColors: { newColor: value } } });
  const { pieces } = widget.chartOptions.visualMap as { pieces: { color: string }[] };
  // One piece for each block of the strip, in the same order.
  expect(pieces.map(({ color }) => hex(color))).toEqual(colours);

  chartshow.setLang('en');
  control.destroy();
  // A new control made from the stored value alone, so nothing can be left over from the first
  // one.
  control = new ColorList({ key: 'newColor', default: value }, context);
  document.body.append(control.el);
  expect(strip(control.el)).toEqual(colours);
  const again = await open();
  expect(strip(again)).toEqual(colours);
  await userEvent.click(again.querySelector('.lm-modal-footer .lm-btn')!);
  // The language is shared by the whole page, so it is put back for whatever runs next.
  chartshow.setLang('zh');
  holder.remove();
});
