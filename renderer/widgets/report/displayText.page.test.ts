/*
 * Checks the translation of texts, of option objects and of the select that uses them, by
 * switching the global display language and comparing results. The language is read at each call,
 * so one test can go through both.
 */
import { afterEach, expect, test } from 'vitest';
import { setConfig } from '../base/config';
import { extendDisplayTexts } from '../base/texts';
import { translateDialogText, translateDisplayOptions, translateDisplayText, translateWidgetText } from './displayText';
import { LmSelect } from './LmSelect';

extendDisplayTexts({ 销售额: 'Sales' });
afterEach(() => setConfig({ language: undefined }));

const RANGE = '起始行 5 不能大于结束行 3';

// Each column shows which steps a translator has. Only the one for options knows the cell range
// messages, and the dialog's leaves the popularity label alone. The space before a bracket goes
// even where no translation exists, as in the third row.
test.each([
  // text, in Chinese, in English: options, dialogs, other widgets
  ['销售额', '销售额', 'Sales', 'Sales', 'Sales'],
  ['销售额 【2024】', '销售额【2024】', 'Sales【2024】', 'Sales【2024】', 'Sales【2024】'],
  ['利润 【2024】', '利润【2024】', '利润【2024】', '利润【2024】', '利润【2024】'],
  ['热度：  87', '热度： 87', 'Popularity: 87', '热度：  87', 'Popularity: 87'],
  [RANGE, RANGE, 'Start row 5 cannot be greater than end row 3', RANGE, RANGE],
  [
    '结束单元格 "A" 格式不正确',
    '结束单元格 "A" 格式不正确',
    'End cell "A" is invalid',
    '结束单元格 "A" 格式不正确',
    '结束单元格 "A" 格式不正确',
  ],
])('%s', (text, chinese, option, dialog, widget) => {
  setConfig({ language: 'zh' });
  expect(translateDisplayText(text)).toBe(chinese);
  setConfig({ language: 'en' });
  expect([translateDisplayText(text), translateDialogText(text), translateWidgetText(text)]).toEqual([
    option,
    dialog,
    widget,
  ]);
});

test('options are translated in a copy, and nested options stay untouched', () => {
  setConfig({ language: 'en' });
  // A list under "children" is no string, so it passes through untranslated.
  const children = [{ label: '销售额' }];
  const given = { placeholder: '销售额', options: [{ label: '销售额', value: '销售额', children }, 5] };
  expect(translateDisplayOptions(given)).toEqual({
    placeholder: 'Sales',
    options: [{ label: 'Sales', value: '销售额', children: [{ label: '销售额' }] }, 5],
  });
  expect(given.placeholder).toBe('销售额');
  expect(translateDisplayText(7)).toBe(7);
});

test('the report select translates the options that it gets, early or late', () => {
  setConfig({ language: 'en' });
  const options = [{ label: '销售额', value: 1 }];
  const select = new LmSelect(document.body, { options, value: 1 });
  expect(select.rootElement.textContent).toBe('Sales');
  // The caller's entry still holds the Chinese label, so this passes only if setOptions translates
  // by itself.
  select.setOptions([...options]);
  expect(select.rootElement.textContent).toBe('Sales');
  select.destroy();
});
