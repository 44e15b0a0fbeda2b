/*
 * Feeds the project's own checks with small pieces of source text and compares the problems they
 * return. `parseSource` gets a made-up path with each piece, and the path matters as much as the
 * code, since the rules differ by folder. Expected lists are compared whole, so a missing problem,
 * a second one or a false alarm fails a test alike. Texts and sample translations are passed in as
 * plain records in place of the locale files.
 */
import { expect, test } from 'vitest';
import { checkDisplayTexts } from './lib/checkDisplayTexts.mjs';
import { checkEvents } from './lib/checkEvents.mjs';
import { checkFieldTypes } from './lib/checkFieldTypes.mjs';
import { checkImports } from './lib/checkImports.mjs';
import { checkMarkup } from './lib/checkMarkup.mjs';
import { checkTranslations } from './lib/checkTranslations.mjs';
import { checkEnglish, toEnglish } from './lib/english.mjs';
import { parseSource } from './lib/sources.mjs';

/**
 * Takes file texts by path, so a row can place code in any folder without such a file on disk.
 */
const problemsOf = (files: Record<string, string>) =>
  checkImports(Object.entries(files).map(([path, text]) => parseSource(path, text)));

// Each row has a path, its code and a piece of the one problem expected, or undefined where the
// import is allowed. Type imports, `import('…')` and `export * from` are held to the same borders
// as plain imports. The same import can change sides with its folder: 'echarts' is refused in
// renderer/charts and allowed in renderer/platform.
test.each([
  ['main/host/a.ts', "import { x } from '../platform'", undefined],
  ['main/host/a.ts', "import { x } from '../../renderer/kernel/dates'", 'main/host may import only'],
  ['renderer/shell/core/a.ts', "import type { X } from '../../../main/host/a'", 'renderer/shell/core may import only'],
  ['renderer/widgets/a.ts', "import { x } from '../shell/core/http'", 'An engine gets what it needs from above'],
  ['renderer/widgets/a.ts', "const react = import('react')", 'Engines build on the widget kit'],
  ['renderer/widgets/a.ts', "type Node = import('react').ReactNode", 'Engines build on the widget kit'],
  ['renderer/charts/a.ts', "export * from 'echarts'", 'Use the thin layer'],
  ['renderer/platform/a.ts', "export * from 'echarts'", undefined],
  ['renderer/dashboard/a.ts', "import './designer-panels/b'", 'renderer/dashboard may import only'],
  ['renderer/dashboard/designer-panels/a.tsx', "import { Button } from 'antd'; import '../b'", undefined],
  ['renderer/agent/page/a.ts', "import { picker } from '../../data'", undefined],
  ['renderer/agent/page/a.ts', "import { picker } from '../../data/picker'", 'export it there'],
  ['renderer/shell/frame/a.ts', "import { routes } from '../../data/routes'", undefined],
  ['renderer/kernel/a.test.ts', "import '../../sample-server/server'; import 'node:fs'", undefined],
  ['renderer/globals.page.test.ts', "import './widgets'", undefined],
  ['renderer/somewhere/a.ts', '', 'has no row'],
])('%s with %s', (path, text, problem) => {
  const problems = problemsOf({ [path]: text });
  expect(problems).toEqual(problem ? [expect.stringContaining(problem)] : []);
});

// data uses forms, forms uses agent, agent uses data. A report for each member would give three
// problems; the one expected follows the chain until its first name comes back.
test('features in a circle are told once, with a place', () => {
  const problems = problemsOf({
    'renderer/data/a.ts': "import '../forms'",
    'renderer/forms/a.ts': "\nimport '../agent'",
    'renderer/agent/a.ts': "import '../data'",
  });
  expect(problems).toEqual([
    expect.stringContaining('renderer/agent -> renderer/data -> renderer/forms -> renderer/agent use each other'),
  ]);
});

// True marks code that must be refused. The pairs draw the line: reading `innerHTML` passes but
// setting it does not, parsing as 'text/html' is refused but 'application/xml' passes, and `write`
// counts on a document but not on a stream. A cast to `CleanHtml` does not help.
test.each([
  ['box.innerHTML = text', true],
  ['const { innerHTML } = box; show(box.innerHTML)', false],
  ["Object.assign(document.createElement('b'), { innerHTML: text })", true],
  ["box.insertAdjacentHTML('beforeend', text)", true],
  ['frame.attr({ srcdoc: text })', true],
  ["frame.setAttribute('srcdoc', text)", true],
  ["document.createElement('template').content", true],
  ["new DOMParser().parseFromString(text, 'text/html').body", true],
  ["new DOMParser().parseFromString(text, 'application/xml')", false],
  ['frame.contentDocument.write(text)', true],
  ['stream.write(text)', false],
  ['h("b").html(text as CleanHtml)', true],
  ['const Part = () => <b dangerouslySetInnerHTML={{ __html: text }} />', true],
  ['const Part = () => <b dangerouslySetInnerHTML={innerHtml(text)} />', false],
])('%s gets markup into a page in a way of its own: %s', (code, isRefused) => {
  const problems = (path: string) => checkMarkup([parseSource(path, code)]);
  // The message has to name `innerText`, so that its reader learns what to use.
  expect(problems('renderer/forms/a.tsx')).toEqual(isRefused ? [expect.stringContaining('innerText')] : []);
  // The same code passes in renderer/widgets/frame, so the rule depends on the folder and not on
  // the code alone.
  expect(problems('renderer/widgets/frame/a.tsx')).toEqual([]);
});

// 'server:gone' does appear as a string in a page, but messages of the bridge have to be sent from
// the host's side, so that doesn't count. In the sheet, "scroll" is triggered, while "zoom" is
// only listened to.
test('an event that nobody sends is named, also when its name is sent on the other side', () => {
  const files = {
    'bridge/channels.ts': "export interface Messages {\n  'server:changed': string;\n  'server:gone': string;\n}",
    'main/index.ts': "broadcast('server:changed', entry)",
    'renderer/sheet.ts': "interface SheetEvents { scroll: []; zoom: [] }\nsheet.on('zoom', draw).trigger('scroll')",
    'renderer/other.ts': "show('server:gone')",
  };
  const problems = checkEvents(Object.entries(files).map(([path, code]) => parseSource(path, code)));
  // The place is the declaration, not the listener: 'server:gone' stands on the third line of
  // channels.ts.
  expect(problems).toEqual([
    'bridge/channels.ts:3: nobody sends "server:gone"',
    'renderer/sheet.ts:1: nobody sends "zoom"',
  ]);
});

// The reverse of the test before: here the message has a subscription, but no page calls it. The
// call of `onGone` in main/index.ts does not count, as only pages take up messages.
test('a message of the host that no page takes up is named', () => {
  const table =
    "{\n  server: { onChanged: 'server:changed' },\n  app: { onGone: 'app:gone' } } as const satisfies Table";
  const files = {
    'bridge/channels.ts': `export const subscriptions = ${table}`,
    'renderer/page.ts': 'desktopBridge()?.server.onChanged(show)',
    'main/index.ts': 'app.onGone(show)',
  };
  const problems = checkEvents(Object.entries(files).map(([path, code]) => parseSource(path, code)));
  expect(problems).toEqual(['bridge/channels.ts:3: no page takes up "app:gone"']);
});

// A bare number is refused on either side of the comparison, after destructuring and inside
// `Number(…)`. The last row passes because 2 is assigned there, not compared, and `dataType` is
// another property.
test.each([
  ['if (field?.data_type === 2) sum()', true],
  ['rows.filter(({ data_type }) => 3 !== data_type)', true],
  ['if (Number(column.data_type) === 1) sort()', true],
  ['if (field.data_type === FieldType.number) sum()', false],
  ['const field = { data_type: 2 }; if (chart.dataType === 2) draw()', false],
])('the kind of a field is compared by its name: %s', (code, isRefused) => {
  const problems = checkFieldTypes([parseSource('renderer/data/a.ts', code)]);
  expect(problems).toEqual(isRefused ? [expect.stringContaining('FieldType')] : []);
});

/**
 * Keys are language and namespace, in the form in which scripts/check.mjs hands over the locale
 * files. There is no 'router' namespace here, which the row with a route's label relies on.
 */
const texts = {
  'zh/common': { baocun: '保存', tiaoshu_other: '{{count}} 条', result: { 403: { title: '没有权限' } } },
  'en/common': {
    baocun: 'Save',
    tiaoshu_one: '1 row',
    tiaoshu_other: '{{count}} rows',
    result: { 403: { title: 'No' } },
  },
  'zh/pages/login': { denglu: '登录' },
  'en/pages/login': { denglu: 'Log in' },
};
/**
 * Puts code into a component whose `t` is bound to 'pages/login', so a key without a prefix is
 * looked up there alone.
 */
const inLogin = (code: string) => `function Page() { const { t } = useTranslation('pages/login'); ${code} }`;

// Rows give code and a piece of the expected problem. `t('baocun')` fails in the login page
// although common has that key, and both branches of a condition are looked up. A `t` of unknown
// origin passes if any namespace has the key. A template matches by its fixed parts:
// `result.${kind}.title` fits result.403.title, but with `.text` nothing fits. For a helper such
// as `say`, the keys its callers pass are filled in.
test.each([
  [inLogin("return rows.map((row) => t('denglu'))"), undefined],
  [inLogin("t('baocun')"), 'pages/login.json'],
  [inLogin("t(busy ? 'denglu' : 'dengluzhong')"), 'dengluzhong'],
  [inLogin("t('common:baocun')"), undefined],
  [inLogin("t('common:result', { returnObjects: true })"), undefined],
  [`${inLogin('')} function Other() { const { t } = useTranslation('common'); t('denglu') }`, 'common.json'],
  ["function Other({ t }) { t('denglu') }", undefined],
  ["const label = (t) => t('bucunzai')", 'any namespace'],
  ["const { t: common } = useTranslation('common'); common('tiaoshu', { count })", undefined],
  [`const { t } = useTranslation('common'); t(\`result.\${kind}.title\`)`, undefined],
  [`const { t } = useTranslation('common'); t(\`result.\${kind}.text\`)`, 'result'],
  ["i18n.t('common:queshao')", 'queshao'],
  [`i18n.t(\`common:result.\${kind}.title\`)`, undefined],
  [`i18n.t(\`common:reason.\${kind}\`)`, 'reason'],
  [inLogin(`const say = (key) => t(\`common:result.403.\${key}\`); say('title')`), undefined],
  [inLogin(`const say = (key) => t(\`common:result.403.\${key}\`); say('text')`), 'result.403.text'],
  ["const routes = [{ path: 'a', meta: { label: 'tuisongrenwu' } }]", 'router.json'],
  ["const titles = { a: 'common:queshao', b: 'common:baocun' }", 'queshao'],
])('texts of %s', (code, problem) => {
  const problems = checkTranslations([parseSource('renderer/data/a.tsx', code)], texts);
  expect(problems).toEqual(problem ? [expect.stringContaining(problem)] : []);
});

test('a text that only one language has is told', () => {
  const onlyChinese = { ...texts, 'zh/common': { ...texts['zh/common'], xinjian: '新建' } };
  // No sources are needed, since the languages are compared with each other. The file named is the
  // one that lacks the key, not the one that has it.
  expect(checkTranslations([], onlyChinese)).toEqual(['renderer/locales/en/common.json lacks "xinjian"']);
});

// "{{count}} rows chosen" would read "1 rows chosen" for a single row. With the two forms the
// Chinese side may keep its plain key: `yixuan` is then not reported as lacking in English.
test('an English text for several needs its form for one', () => {
  const page = { zh: { yixuan: '已选 {{count}} 行' }, en: { yixuan: '{{count}} rows chosen' } };
  const forms = { yixuan_one: '{{count}} row chosen', yixuan_other: '{{count}} rows chosen' };
  const problemsWith = (en: object) => checkTranslations([], { 'zh/pages/a': page.zh, 'en/pages/a': { ...en } });
  expect(problemsWith(page.en)).toEqual([expect.stringContaining('write "yixuan_one" and "yixuan_other"')]);
  expect(problemsWith(forms)).toEqual([]);
});

// "左对齐" has two different translations, so the later file is told which one the first has. "打印" is
// covered by the report's own texts.
test('engines say nothing without English, and nothing with two', () => {
  const files = {
    'renderer/report/texts.ts': "extendDisplayTexts({ 打印: 'Print', 左对齐: 'Left' })",
    'renderer/widgets/texts.ts': "extendDisplayTexts({ 左对齐: 'Align left' })",
    'renderer/report/a.ts':
      "say(isOpen ? '打印' : '关上'); const button = { title: '预览', name: '金额' }; const orders = [['升序', 1]];",
  };
  // Both branches of the condition, the `title` and the first entry of the pair in `orders` count
  // as shown texts. "金额" lacks English too but isn't expected here, as it stands under `name`.
  expect(checkDisplayTexts(Object.entries(files).map(([path, text]) => parseSource(path, text)))).toEqual([
    expect.stringMatching(/^renderer\/widgets\/texts\.ts:1: "左对齐" is "Left" in renderer\/report/),
    expect.stringMatching(/^renderer\/report\/a\.ts:1: "关上" has no English/),
    expect.stringMatching(/^renderer\/report\/a\.ts:1: "预览" has no English/),
    expect.stringMatching(/^renderer\/report\/a\.ts:1: "升序" has no English/),
  ]);
});

// `keep` lists texts that stay Chinese on purpose. In `texts`, "{1}" stands for the first
// expression of a template, so one entry covers the whole sentence whatever is filled in.
test('sample data get their English, names in code included, and what lacks it is told', () => {
  const list = {
    keep: ['固定值'],
    texts: { 金额: 'Amount', '共 {1} 单，已审': '{1} orders, approved', 华东: 'East', 多余: 'More' },
  };
  // biome-ignore-start lint/suspicious/noTemplateCurlyInString: it is source code
  const code =
    "const row = { 金额: 1, kind: '固定值' };\ntell(`共 ${row.金额} 单，已审`, 'sum(\"金额\") of 华东', '华南');";
  // A name in code becomes a quoted key, and `row.金额` turns into `row["Amount"]` to match it.
  // Inside the longer string only the known words are replaced, and its new quotes are escaped.
  // "华南" has no entry and stays as it is.
  const english =
    'const row = { "Amount": 1, kind: \'固定值\' };\ntell(`${row["Amount"]} orders, approved`, "sum(\\"Amount\\") of East", \'华南\');';
  // biome-ignore-end lint/suspicious/noTemplateCurlyInString: it is source code
  expect(toEnglish('sample-server/a.ts', code, list, { missing: () => {} })).toBe(english);
  // Both directions are checked: a text in the code without an entry, and an entry that no code
  // uses. "固定值" is in neither list because `keep` has it.
  expect(checkEnglish({ 'sample-server/a.ts': code }, list)).toEqual([
    'sample-server/a.ts:2: sample-server/english.json lacks "华南"',
    'sample-server/english.json: nothing uses "多余"',
  ]);
});
