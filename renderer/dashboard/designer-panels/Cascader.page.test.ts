/*
 * Drives a switch and a region control through the DOM, and compares what they report by
 * `config_update` with what was set on them from outside. Each control goes into one shared list,
 * which is emptied after every test, so that none outlives the test that made it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { chartshow } from '../../charts/core/base/chartshow';
import { setConfig } from '../../widgets/base/config';
import { Cascader } from './Cascader';
import { cSwitch } from './cSwitch';

chartshow.setLang('zh');

const built: { destroy(): void }[] = [];
afterEach(() => {
  for (const control of built.splice(0)) control.destroy();
});

test('a switch reports what the author does, not what the panel sets', () => {
  const control = new cSwitch({ key: 'legend', default: true });
  built.push(control);
  const [first, second] = [vi.fn(), vi.fn()];
  // The later listener takes the place of the earlier one: after the click, `first` has still
  // heard nothing.
  control.on('config_update', first).on('config_update', second);
  // 0 reads back as false and is not reported; the click then turns false into true, the single
  // report expected.
  control.setValue(0);
  expect([control.getValue(), second.mock.calls.length]).toEqual([false, 0]);
  control.el.querySelector('button')!.click();
  expect([first.mock.calls, second.mock.calls]).toEqual([[], [[{ key: 'legend', value: true }]]]);
});

test.each([
  ['zh', '浙江', '全部市', '杭州市', '全部省'],
  ['en', 'Zhejiang', 'All cities', 'Hangzhou', 'All provinces'],
])('a region is reported in %s with those that it lies in, by their own names, and found again by them', (...names) => {
  const [language, province, allCities, city, allProvinces] = names;
  setConfig({ language });
  const update = vi.fn();
  const pick = (chosen?: { value: string }[]) => {
    const control = new Cascader({ key: 'region', default: chosen });
    built.push(control);
    document.body.append(control.el);
    control.on('config_update', update).initCascader();
    return control.el.querySelector<HTMLInputElement>('.el-input__inner')!.value;
  };
  expect(pick()).toBe(allProvinces);
  const label = (text: string) =>
    [...document.querySelectorAll<HTMLElement>('.el-cascader-node')].find((row) => row.textContent === text)!;
  label(province).click();
  label(allCities).click();
  // The province is expected as 浙江 in both languages, while the entry for all its cities carries
  // the text that the menu showed.
  const chosen = [
    { value: '330000', label: '浙江' },
    { value: 'custom1', label: allCities },
  ];
  expect(update.mock.calls).toEqual([[{ key: 'region', value: chosen }]]);
  expect(pick(chosen)).toBe(`${province} / ${allCities}`);
  // Of some saved choices only the last region is known.
  expect(pick([{ value: '330100' }])).toBe(`${province} / ${city}`);
  const control = built.at(-1) as Cascader;
  // The count is still 1, from the click above: neither building a control with a saved choice nor
  // setting one reports.
  control.setValue([]);
  expect([control.el.querySelector<HTMLInputElement>('.el-input__inner')!.value, update.mock.calls.length]).toEqual([
    allProvinces,
    1,
  ]);
});
