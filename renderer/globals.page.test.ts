/*
 * Checks the page globals as a script of a report meets them: by bare name, without imports. The
 * first test publishes them, waits for the libraries and uses a number of them. The second
 * publishes nothing itself: it relies on the language listener that the first one registered, so
 * it fails when run alone.
 */
import { expect, test, vi } from 'vitest';
import { publishPageGlobals } from './globals';
import { loadScriptGlobals } from './shell/core/scriptGlobals';
import { i18n, translationsReady } from './shell/core/translations';

const page = window as unknown as Record<string, never>;

test('scripts of reports and pages find their libraries once these were asked for', async () => {
  publishPageGlobals();
  expect([typeof page.React, typeof page.ReactDOM, typeof page.LMUI]).toEqual(['object', 'object', 'undefined']);
  await Promise.all([loadScriptGlobals(), loadScriptGlobals()]);
  // A function made from text sees only the global scope, so each bare name in it has to come from
  // `window`.
  const run = new Function(`
    const box = $('<div>').appendTo(document.body);
    new LMUI.LmButton(box[0], { children: _.upperCase('ok') });
    new CustomScrollbar(box[0]);
    const frame = new LMDataFrame.DataFrame([{ city: '昆明', sales: 3 }]);
    const text = box.text();
    const workbook = ZUDazavo(box[0], {});
    const sheets = workbook.getData().map(({ name }) => name);
    workbook.destroy();
    const query = new lmSearchPanel([{ name: 'city', linkColumn: 'city', styleType: '10', customDefaultValue: 'x', defaultValue: 3 }]);
    lmSearchManage(box[0]).setData({});
    const drawing = lmChartLib.init(box[0], null, { width: 9, height: 9 });
    drawing.dispose();
    controlDesigner('#chartDesigner', { type: 1 }).destroy();
    $('body').append('<main id="board"></main>');
    LMChartDesigner('#board', { type: 1 }, {}).destroy();
    return [text, frame instanceof LMDataFrame.DataFrame, lmUuidv4().length, ...sheets, LMFORMULAJS.MONEYSTRING(12), query.getData()[0].value];
  `);
  // The 'x' shows that `customDefaultValue` goes before the `defaultValue` of 3; 36 is the length
  // of a UUID with its hyphens.
  expect(run()).toEqual(['OK', true, 36, 'Sheet1', '壹拾贰元整', 'x']);
});

test('the engines hear of another language, each also when one before it fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await translationsReady;
  // Changed before the registry exists, so that 'en' is the one change that `heard` can get.
  await i18n.changeLanguage('zh');
  const heard = vi.fn();
  const failing = () => {
    throw new Error('no such text');
  };
  window.LMI18n = { _registry: [failing, heard] };
  await i18n.changeLanguage('en');
  expect(heard.mock.calls).toEqual([['en']]);
});
