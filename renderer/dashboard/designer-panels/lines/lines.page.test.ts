/*
 * Works the list of reference lines in a browser: opens its dialog, picks axes, values and
 * measures, and checks the lines reported at the end. `build` mounts a `ChartLine` with a stubbed
 * context whose preview has two categories across and, unless told otherwise, one numeric axis.
 * The other helpers act on the dialog that is open, so they need a click that opens it first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { translateBlock } from '../../../charts/core/definition/Block';
import { referenceLinesBlock } from '../../../charts/core/definition/blocks/series';
import type { BoundField, ReferenceLine } from '../../../contracts/widget';
import type { PanelContext, SchemaItem } from '../contracts';
import '../index';
import { setLang } from '../toolkit';
import { ChartLine, measureChoices } from './ReferenceLines';

/**
 * Two measures share a name and differ in their aggregation, so the name alone does not tell which
 * is meant.
 */
const sum: BoundField = { uuid: 's', name: '金额', aggregate: 1 };
const mean: BoundField = { uuid: 'm', name: '金额', aggregate: 5 };
const count: BoundField = { uuid: 'c', name: '数量', aggregate: 1, format: { newName: '件数' } };

let control: ChartLine | undefined;
// Set before each test, because one of them switches to English.
beforeEach(() => setLang('zh'));
afterEach(() => {
  control?.destroy();
  control = undefined;
});

/**
 * Translates the block on each call, so the language has to be set before. A second entry in
 * `yAxis` is the right axis.
 */
function build(lines: ReferenceLine[], yAxis: object[] = [{ type: 'value' }]) {
  const widget = { chartOptions: { xAxis: [{ type: 'category', data: ['华东', '华南'] }], yAxis } };
  const context = {
    fields: () => ({ indexs: [], columns: [sum, mean, count] }),
    preview: () => widget,
  } as unknown as PanelContext;
  const [item] = (translateBlock(referenceLinesBlock()) as SchemaItem).children!;
  control?.destroy();
  control = new ChartLine({ ...item!, default: lines }, context);
  document.body.append(control.el);
  // Records only what the control reports by `config_update`.
  const changed = vi.fn<(lines: ReferenceLine[]) => void>();
  control.on('config_update', ({ value }) => changed(value));
  return changed;
}

/**
 * The last one in the document, in case several are open.
 */
const dialog = () => [...document.querySelectorAll<HTMLElement>('.lm-modal-open')].at(-1)!;
/**
 * Looks at lines rather than whole rows, so that a match does not bring the dependent settings
 * along.
 */
const row = (name: string) =>
  [...dialog().querySelectorAll<HTMLElement>('.lmchart-row_line')].find(
    (line) => line.checkVisibility() && line.querySelector('.lmchart-row_label')!.textContent === name,
  )!;
const choices = () => [...document.querySelectorAll<HTMLElement>('.lm-select-dropdown:not([hidden]) .lm-select-item')];
async function choose(name: string, label: string) {
  await userEvent.click(row(name).querySelector('.lm-select')!);
  await userEvent.click(choices().find(({ textContent }) => textContent === label)!);
}
const confirm = async () => {
  await userEvent.click(dialog().querySelector('.lm-modal-footer .lm-btn-color-primary')!);
  // Waits until the dialog has left the page, so that later checks do not meet it.
  await expect.poll(() => document.querySelector('.lm-modal-root')).toBeNull();
};
const open = (place: number) => userEvent.click(control!.el.querySelectorAll('.lmchart-entries_name')[place]!);

test('measures with one name say what each shows of it', () => {
  expect(measureChoices([sum, mean, count])).toEqual([
    { name: '金额(求和)', value: '金额(求和)' },
    { name: '金额(平均值)', value: '金额(平均值)' },
    { name: '件数', value: '数量' },
  ]);
  // The text chosen in English stays as the value, while the name follows the present language.
  expect(measureChoices([sum, mean], '金额(Average)')[1]).toEqual({ name: '金额(平均值)', value: '金额(Average)' });
});

test('a line stands on a category, and keeps its number for the axis that has numbers', async () => {
  const changed = build([]);
  await userEvent.click(control!.el.querySelector(':scope > .lm-btn')!);
  await userEvent.fill(row('固定值').querySelector('input')!, '1000');
  await userEvent.click(row('所在轴').querySelector('.lm-select')!);
  // The list is left open here, and the next click picks from it directly; `choose` would click
  // the select again.
  expect(choices().map(({ textContent }) => textContent)).toEqual(['纵轴', '横轴']);
  await userEvent.click(choices()[1]!);
  await choose('所在轴', '纵轴');
  // Switching to the categories and back replaced the field twice, but nothing was picked in
  // between, so 1000 is still there.
  expect(row('固定值').querySelector('input')!.value).toBe('1000');
  await choose('所在轴', '横轴');
  await choose('固定值', '华南');
  await confirm();
  // Exactly one report: the changes made while the dialog was open do not count.
  expect(changed).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ Axis: 'xAxis', fixedValue: '华南' })]);
});

test('a line that was saved in Chinese is edited in English, also to the mean of a measure that is bound twice', async () => {
  setLang('en');
  const line: ReferenceLine = { title: '目标', valueType: '固定值', fixedValue: 5, contentShow: '数值', Axis: 'yAxis' };
  // The second axis is in use, which adds a third choice to the two usual ones.
  const changed = build([line], [{ type: 'value' }, { isUse: true }]);
  expect(control!.el.textContent).toContain('Fixed value 5');
  await open(0);
  // The saved Chinese text must not show in the English dialog, yet it has to come back unchanged
  // below.
  expect(row('Text shown').textContent).not.toContain('数值');
  await userEvent.click(row('Axis').querySelector('.lm-select')!);
  expect(choices()).toHaveLength(3);
  await userEvent.keyboard('{Escape}');
  await choose('Value', 'Calculated value');
  await choose('Measure', '金额(Average)');
  await confirm();
  // The `uuid` was not in the saved line: it comes from the chosen text, which leads to the mean
  // and not to the sum of the same name.
  expect(changed.mock.lastCall![0]).toMatchObject([
    { title: '目标', contentShow: '数值', calculation: 'average', columns: '金额(Average)', uuid: 'm' },
  ]);
});
