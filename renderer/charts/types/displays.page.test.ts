/*
 * Tests the widgets that are not plain axis charts in a real page: texts, cards, counters, codes,
 * rich texts, web pages, tree maps, calendars, trees and timelines. Each test calls draw(), which
 * creates the widget through the factory, sizes it and gives it one row of data. Many tests then
 * update it with data of their own. Clicks are checked through the messages that a listener
 * collects from the transition topic. The widget, its element and the listener are shared
 * variables, set up before each test and taken down after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChartOption, Drawing, SeriesOption } from '../../platform/drawing';
import type { WidgetRecord } from '../contracts';
import { chartshow } from '../core/base/chartshow';
import { inNextTask } from '../core/base/nextTask';
import { subscribeEvent, TRANSTION_EVENT } from '../core/base/topics';
import { chartAction } from '../core/draw/highlight';
import type { LMChart } from '../core/LMChart';
import { ChartFactory } from './ChartFactory';
import { drawnTexts } from './testWidgets';

let widget: LMChart;
let element: HTMLElement;
let messages: unknown[];
let stop: () => void;
beforeEach(() => {
  // Some expectations hold Chinese texts, such as the values that a click on a label tells, so the
  // language has to be fixed.
  chartshow.setLang('zh');
  element = document.createElement('div');
  document.body.append(element);
  messages = [];
  stop = subscribeEvent(TRANSTION_EVENT, (message) => messages.push(message));
});
afterEach(() => {
  stop();
  widget.destroy();
  element.remove();
});

/**
 * The grid test reaches this method through a cast, so only its shape is described here.
 */
interface CellWidget {
  _gridContainerRender(cell: object): void;
}

const columns = ['amount', 'last', 'html'];

/**
 * A test may call this several times. The former widget is destroyed first, which keeps its texts
 * out of later queries on the element, and afterEach destroys the last one. The default value is
 * negative and has a fraction, so sign, separator and decimals can all be checked.
 */
async function draw(type: string, record: object, value: unknown = -1234.5): Promise<HTMLElement> {
  widget?.destroy();
  const holder = document.createElement('div');
  element.append(holder);
  widget = new ChartFactory().createChart(type, holder, { id: 'w1', ...record } as WidgetRecord)!;
  widget.setStyle({ width: '400px', height: '200px' });
  widget.ensureRuntimeInit();
  await widget.update(null, { columns, data: [[value, 60, '<b>1</b>']] });
  return widget.controlEl.el;
}

const field = (name: string, more = {}) => ({ name, type: 2, aggregate: 'none', ...more });
const navigate = (content: string) => ({ type: 'navigate', content });
const textOf = (selector: string) => element.querySelector(selector)?.textContent;

test('older texts look like new ones, and a link is one only while it leads to the web', async () => {
  // The older form keeps size, decorations and link text directly under textStyle. Its link
  // "a.html" is not a web address, so a paragraph is expected instead of a link.
  const old = { txt: 'A', txtStyle: { fontSize: 16 }, fontStyle: ['underline', 'line-through'], linkText: 'a.html' };
  const control = await draw('Label', { chartConfig: { textStyle: old } });
  const box = control.querySelector<HTMLElement>('.lmdashboard-label')!;
  expect([box.style.fontSize, box.style.textDecoration, box.innerHTML]).toEqual([
    '16px',
    'underline line-through',
    '<p>A</p>',
  ]);
  // With a full address the text becomes a link, even though the text itself is empty.
  await widget.update({ chartConfig: { content: { text: '', link: 'https://a.example/' } } } as WidgetRecord);
  expect(box.innerHTML).toBe('<a href="https://a.example/"></a>');
  // Of this layout only the alignment may reach the box. A fixed position, given directly or
  // through cssText, has to be ignored.
  const layout = { position: 'fixed', cssText: 'position: fixed; inset: 0', alignItems: 'end' };
  await widget.update({ chartConfig: { content: { text: 'B', link: '' }, layout } } as WidgetRecord);
  expect([box.innerHTML, control.childElementCount]).toEqual(['<p>B</p>', 1]);
  expect([getComputedStyle(box).position, box.style.alignItems]).toEqual(['static', 'end']); // it covers no other widget
});

test('a link opens beside the dashboard', async () => {
  // The mock keeps a window from opening and records the arguments of the call.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await draw('Label', { chartConfig: { content: { text: 'A', link: 'https://a.example/' } } });
  // The event has to be cancelable, or defaultPrevented would stay false even after
  // preventDefault().
  const click = new MouseEvent('click', { bubbles: true, cancelable: true });
  element.querySelector('a')!.dispatchEvent(click);
  expect([click.defaultPrevented, open.mock.calls[0]?.slice(0, 2)]).toEqual([true, ['https://a.example/', '_blank']]);
  open.mockRestore();
});

test('a click on a text tells its first jump, once', async () => {
  // The first entry is no jump and has to be passed over. Of the two jumps, a label tells only the
  // first.
  const click = { dataPoint: ['crossFilter', navigate('one'), navigate('two')] };
  await draw('Label', { interactions: { click } });
  // The additional update would show up as a second message if each update added another click
  // listener.
  await widget.update(null);
  element.querySelector<HTMLElement>('.lmdashboard-label p')!.click();
  await expect.poll(() => messages).toHaveLength(1);
  expect(messages).toEqual([{ content: 'one', values: [{ name: '标题', value: '标题' }], controlType: 'Label' }]);
});

test('a click on a figure leads on with its value, and with what its selector bar says', async () => {
  const click = { dataPoint: navigate('details') };
  const dimensions = [{ name: 'last', usage: 'filter' }];
  await draw('IndicatorCard', { dimensions, measures: [field('amount')], interactions: { click } });
  element.querySelector<HTMLElement>('.main_val')!.click();
  await expect.poll(() => messages).toHaveLength(1);
  // The message has the raw number rather than the formatted text. The 60 comes from the dimension
  // whose usage is filter, not from a measure.
  const values = [
    { name: 'amount', value: -1234.5 },
    { name: 'last', value: 60 },
  ];
  expect(messages).toMatchObject([{ content: 'details', values }]);
});

test.each(['Label', 'Richtext'])('a click on a %s goes to its address, as on any other widget', async (type) => {
  const penetrate = vi.fn();
  // The backslash keeps the placeholder as literal text in this template string. The address is
  // expected to reach penetrate() with the placeholder still in it.
  const url = `https://a.example/?x=\${amount}`;
  await draw(type, {
    parent: { penetrateManager: { penetrate } },
    measures: type === 'Label' ? [] : [field('amount')],
    chartConfig: { chartBasic: { txt: '<p>A</p>' } },
    interactions: { click: { dataPoint: { type: 'navigate', url } } },
  });
  element.querySelector('p')!.click();
  expect(penetrate.mock.calls).toEqual([[expect.objectContaining({ id: 'w1' }), expect.objectContaining({ url })]]);
  // A jump with an address goes to the manager alone and isn't told on the topic as well.
  expect(messages).toEqual([]);
});

test('a card shows its second value in one place, and the parts of the first one', async () => {
  const measures = [field('amount', { format: { thousandSeparator: true, decimal: 1, suffix: ' t' } }), field('last')];
  const shown: unknown[] = [];
  // The first three values name a place each. The last one names none, and then the second value
  // isn't shown at all.
  for (const showPosition of ['mainText', 'mainVal', 'onlyOne', 'elsewhere']) {
    await draw('IndicatorCard', { measures, chartConfig: { subVal: { val: { showPosition } } } });
    // Each hit is noted with the class of its parent, so a value shown twice or in the wrong box
    // changes the list.
    shown.push(
      [...element.querySelectorAll('.mainText_box .sub_val, .val_box .sub_val, .subVal_box')].map(
        (found) => `${found.parentElement!.className.split(' ')[0]}: ${found.textContent}`,
      ),
    );
  }
  const body = 'lmdashboard-indicator_body';
  expect(shown).toEqual([['mainText_box: last 60'], ['val_box: last 60'], [`${body}: last 60`], []]);
  // The format splits -1234.5 into a main part with its separator, and a smaller part that holds
  // the decimal and the suffix.
  expect([textOf('.main_val .val > span'), textOf('.decimals')]).toEqual(['-1,234', '.5 t']);
});

test.each([
  ['IndicatorCard', { mainIcon: { use: true } }],
  ['textValData', {}],
  ['FlipNumber', {}],
  ['textProgressBar', { mainValue: { showMainValue: true }, viceValue: { showViceValue: true } }],
])('a low and narrow %s shows its figures whole', async (type, chartConfig) => {
  // Text cards and counters get one measure, the other two types get both.
  const measures = [field('amount'), field('last')].slice(0, type === 'textValData' || type === 'FlipNumber' ? 1 : 2);
  const control = await draw(type, { measures, chartConfig, container: { title: { show: true, text: 'Sales' } } });
  for (const height of ['40px', '110px']) {
    widget.setStyle({ width: '130px', height });
    await widget.update(null, { columns, data: [[5_527_454.5, 8_000_000, '']] });
    const box = control.getBoundingClientRect();
    // Only elements without children that contain a digit count as figures, which leaves out boxes
    // and titles.
    const figures = [...control.querySelectorAll('span, div')].filter(
      ({ childElementCount, textContent }) => childElementCount === 0 && /\d/.test(textContent),
    );
    expect(figures.length).toBeGreaterThan(0);
    for (const figure of figures) {
      const { left, right, top, bottom } = figure.getBoundingClientRect();
      expect(Math.max(box.left - left, right - box.right), figure.textContent).toBeLessThan(1);
      // Sideways a figure may stick out by less than a pixel. Vertically its middle has to lie
      // more than 4 pixels inside the box, since a line can be taller than the digits in it.
      const middle = (top + bottom) / 2;
      expect(Math.min(middle - box.top, box.bottom - middle), figure.textContent).toBeGreaterThan(4);
    }
  }
});

test('a counter takes all its settings from the extensions, and shows what it can’t count', async () => {
  const counter = (record: object, value: unknown) => draw('FlipNumber', record, value);
  const chartConfig = { prefix: { text: 'a' }, separator: { decimals: 1 } };
  const measures = [field('amount')];
  // Without a measure the counter shows 9999 as an example, here with the prefix and one decimal.
  await draw('FlipNumber', { chartConfig });
  expect(textOf('.flipNumber')).toBe('a9999.0');
  // As soon as there are extensions, the settings beside them no longer count: the result is 12b,
  // without the prefix a and without a decimal.
  await counter({ measures, chartConfig: { ...chartConfig, extensions: { suffix: { text: 'b' } } } }, 12);
  expect(textOf('.flipNumber')).toBe('12b');
  await counter({ measures }, 'abc');
  expect(textOf('.flipNumber')).toBe('NULL');
});

test.each(['FlipNumber', 'textValData'])(
  'a number that is too long for a %s is written smaller, not cut',
  async (type) => {
    const style = { fontSize: '60px' };
    const chartConfig =
      type === 'FlipNumber' ? { number: { textStyle: style } } : { textStyle: { valueTextStyle: style } };
    const control = await draw(type, { measures: [field('amount')], chartConfig }, 123_456_789_012);
    const box = control.firstElementChild!;
    // One pixel of tolerance covers the rounding of both widths to whole numbers.
    const fits = () => box.scrollWidth <= box.clientWidth + 1;
    expect([box.textContent, fits()]).toEqual([expect.stringContaining('123456789012'), true]);
    // No update follows the new width, so the text has to shrink in answer to the resize alone.
    // That may take a moment, hence the polling.
    widget.setStyle({ width: '150px' });
    await expect.poll(fits).toBe(true);
  },
);

test('each counter of a grid shows its row in the format of the measure', async () => {
  await draw('FlipNumber', {});
  const columns = [field('a'), field('b', { format: { thousandSeparator: true, suffix: ' t' } })];
  const childData = {
    data: [
      ['A', 5, 1],
      ['B', 7, 1234],
    ],
    columns,
  };
  // Row 1 is B with 7 and 1234. Column indexes start after the name, so 0 gives 7 and 1 gives
  // 1,234 t. With several indexes the last one is shown.
  const shown = [[0], [1], [0, 1]].map((colIndexs) => {
    (widget as unknown as CellWidget)._gridContainerRender({ childData, realIndex: 1, colIndexs });
    return textOf('.flipNumber');
  });
  expect(shown).toEqual(['7', '1,234 t', '1,234 t']);
});

test('codes say 0000 without a value, and stay empty when the kind can’t hold it', async () => {
  const svg = async (type: string, record: object, value: unknown) => {
    await draw(type, { measures: [field('amount')], ...record }, value);
    return element.querySelector('.qrcode_box')!.innerHTML;
  };
  // Two identical drawings prove that a null is encoded exactly like the text 0000.
  expect(await svg('QRCode', {}, null)).toBe(await svg('QRCode', {}, '0000'));
  // EAN13 takes digits only, so letters leave the box empty. The default CODE128 on the next line
  // can hold the same text.
  expect(await svg('BarCode', { chartConfig: { codeSet: { type: 'EAN13' } } }, 'abc')).toBe('');
  expect(await svg('BarCode', {}, 'abc')).toContain('<svg');
});

/**
 * Both jumps are expected to be told by a rich text, unlike a label, which stops at the first.
 */
const html = (txt: string) => ({
  measures: [field('amount'), field('html')],
  chartConfig: { chartBasic: { txt } },
  interactions: { click: { dataPoint: [navigate('one'), navigate('two')] } },
});

test('plain HTML stands in the page, with values as texts and its styles to itself', async () => {
  // The selectors include a list within :is() and a rule within a media query, so splitting at
  // commas or looking only at the top level would not be enough to confine them.
  const style = '<style>p, i:is(p, i) { color: rgb(1, 2, 3) } @media (min-width: 1px) { .x { margin: 7px } }</style>';
  // A paragraph outside the widget shows whether the author's rule for paragraphs reaches the rest
  // of the page.
  const outside = document.createElement('p');
  element.before(outside);
  await draw('Richtext', html(`${style}<p class="x">\${<b>html</b>}, \${none}, \${amount}</p>`));
  const own = element.querySelector('p')!;
  // Markup around the name within a placeholder is ignored. The value of the html column appears
  // as literal text with its tags, and an unknown name leaves nothing.
  expect(own.textContent).toBe('<b>1</b>, , -1234.5');
  const looks = [own, outside].map((one) => [getComputedStyle(one).color, getComputedStyle(one).marginLeft]);
  expect(looks).toEqual([
    ['rgb(1, 2, 3)', '7px'],
    [expect.not.stringContaining('1, 2, 3'), '0px'],
  ]);
  own.click();
  await expect.poll(() => messages).toHaveLength(2);
  outside.remove();
});

test('a value runs nothing, wherever the author puts it', async () => {
  const reports: unknown[] = [];
  // Messages without a report come from elsewhere and are passed over.
  const listen = ({ data }: MessageEvent) => data?.report && reports.push(data.report);
  addEventListener('message', listen);
  // The value closes a quote, a style element and a tag in turn, so wherever it is taken for code
  // it would report 'bad'.
  const value = `');parent.postMessage({report:'bad'},'*');//</style><img src=x: onerror=parent.postMessage({report:'bad'},'*')>`;
  const tell = (what: string) => `parent.postMessage({ report: ${what} }, '*')`;
  // The frame has loaded when each of its pictures has failed.
  const handler = `${tell(`['\${amount}']`)}; window.addEventListener('load', () => ${tell("'end'")})`;
  const txt = `<style>p::before { content: "\${amount}" }</style><p title="\${amount}">\${amount}</p><img src="x:" onerror="${handler}">`;
  await draw('Richtext', html(txt), value);
  // The end is reported once the frame has loaded, so a 'bad' from one of the pictures would have
  // arrived by then.
  await expect.poll(() => reports).toContain('end');
  // The handler puts the value into a string of its script and reports it in an array. It has to
  // come back unchanged, and as the only report before the end.
  expect(reports).toEqual([[value], 'end']);
  removeEventListener('message', listen);
});

test.each([
  ['a rule that leads out', '.ant-btn:not(&) { display: none }'],
  ['a rule in a rule', 'p { body & { display: none } }'],
  ['a font of its own', '@font-face { font-family: "Source Sans 3"; src: url(x) }'],
])('%s keeps a text out of the page', async (_, css) => {
  await draw('Richtext', html(`<style>${css}</style><p>A</p>`));
  // The text moves to a frame that may run scripts but has no allow-same-origin. No style element
  // may remain in the page itself.
  expect([element.querySelector('iframe')?.sandbox.value, element.querySelector('style')]).toEqual([
    'allow-scripts',
    null,
  ]);
});

test.each([
  [
    'a script',
    '<p>A</p> function(){ parent.postMessage({ report: attempt(), text: document.body.textContent }, "*"); };',
  ],
  [
    'a handler',
    '<img src="none" onerror="window.wasHere = true; parent.postMessage({ report: attempt(), text: document.body.textContent }, \'*\')">A',
  ],
])('%s of an author runs in a frame, from which it reaches nothing', async (_, txt) => {
  const reports: string[] = [];
  const listen = ({ data }: MessageEvent) => data?.report && reports.push(data.report, data.text.trim());
  addEventListener('message', listen);
  // In a frame without an origin of its own, even typeof on localStorage throws, because reading
  // the property does. The name of that error is what gets reported.
  const attempt = `(() => { try { return typeof localStorage } catch (error) { return error.name } })()`;
  await draw('Richtext', html(txt.replace('attempt()', attempt)));
  await expect.poll(() => reports.slice(0, 2)).toEqual(['SecurityError', 'A']);
  // The handler sets this on the window of its frame, so it must not turn up on the window of the
  // page.
  expect(window).not.toHaveProperty('wasHere');
  removeEventListener('message', listen);
});

test.each([
  [' https://a.example/x ', 'https://a.example/x', true],
  ['/x', new URL('/x', location.href).href, false],
  ['javascript:alert(1)', undefined],
  ['data:text/html,x', undefined],
  ['file:///etc/passwd', undefined],
])('the web page %j is shown as %j, with its own storage: %s', async (url, src, hasOrigin?) => {
  // Web addresses are trimmed and keep their own storage. An address on the page's own origin is
  // shown without it, because a frame with scripts and that origin could reach into the page.
  await draw('WebPage', { chartConfig: { web: { url, sandboxMode: 'open' } } });
  const frame = element.querySelector('iframe');
  expect(frame?.getAttribute('src') ?? undefined).toBe(src);
  // For the last three addresses undefined is expected, and that only comes out when there is no
  // frame at all.
  expect(frame?.sandbox.contains('allow-same-origin')).toBe(hasOrigin);
});

/**
 * East has two times on one day, so the tree map keeps them as two areas while the calendar adds
 * them up.
 */
const areas = [
  ['East', '2026-03-01 08:00:00', 5],
  ['East', '2026-03-01 17:30:00', 3],
  ['West', '2026-03-02 09:00:00', 4],
];

test("the author's tooltip also tells the value of an area that holds others", async () => {
  const formatterContent = `自定义**/*<b>\${n}</b>`;
  const measures = [{ ...field('n', { format: { suffix: ' t' } }), aggregate: 'sum' }];
  await draw('RectTree', { dimensions: ['a', 'b'], measures, chartConfig: { tooltip: { formatterContent } } });
  await widget.update(null, { columns: ['a', 'b', 'n'], data: areas });
  const { tooltip, series } = widget.chartOptions as { tooltip: ChartOption; series: [SeriesOption] };
  const describe = tooltip.formatter as (point: object) => string;
  const [east] = series[0].data as [{ name: string; children: object[] }];
  // East holds 5 and 3, so its own value is 8, under its name alone. The area inside it is
  // introduced by its dimension b and that value.
  expect([
    describe({ name: 'East', value: 8, data: east }),
    describe({ name: 'x', value: 5, data: east.children[0] }),
  ]).toEqual(['<p>East</p><b>8 t</b>', '<p>b:2026-03-01 08:00:00</p><b>5 t</b>']);
});

test.each([
  ['mean', 6],
  ['dcount', 3],
  ['max', 10],
  ['sum', undefined],
])('an area that holds others tells the %s of all its rows', async (aggregate, joined) => {
  await draw('RectTree', { dimensions: ['a', 'b'], measures: [{ ...field('n'), aggregate }] });
  // East has 5, 3 and 10. Their mean is 18 / 3 = 6, whereas the mean of the inner areas x (4) and
  // y (10) would be 7, so the result has to come from the rows.
  const rows = [
    ['East', 'x', 5],
    ['East', 'x', 3],
    ['East', 'y', 10],
    ['West', 'x', 5],
  ];
  await widget.update(null, { columns: ['a', 'b', 'n'], data: rows });
  const { tooltip, series } = widget.chartOptions as { tooltip: ChartOption; series: [SeriesOption] };
  // The point carries the sum of 18, as the drawing library would pass it. For a sum that value is
  // simply shown, for the other aggregates it has to be replaced.
  const point = { name: 'East', value: 18, data: (series[0].data as object[])[0] };
  const describe = tooltip.formatter as (point: object) => string;
  const label = series[0].label!.formatter as (point: object) => string;
  expect([describe(point), label(point)]).toEqual([
    expect.stringContaining(`East: ${joined ?? 18}<`),
    `East\n${joined ?? 18}`,
  ]);
});

test('a calendar has one value for all that happened on a day', async () => {
  const day = { name: 'b', type: 1 };
  await draw('CalendarHeatmap', { dimensions: [day], measures: [{ ...field('n'), aggregate: 'sum' }] });
  await widget.update(null, { columns: ['a', 'b', 'n'], data: areas });
  const [{ data }] = widget.chartOptions.series as [SeriesOption];
  // The times are cut to days, so 5 and 3 fall together as 8.
  expect(data).toMatchObject([{ value: ['2026-03-01', 8] }, { value: ['2026-03-02', 4] }]);
  // What is saved is what the author chose.
  expect(widget.getOption().dimensions[0]).not.toHaveProperty('format.date');
});

/**
 * A and B lead to each other, A also leads to itself, one name is empty and one value is null.
 */
const rings = [
  ['A', 'B', 'A', 4],
  ['B', 'A', 'B', 3],
  ['A', 'C', '', 2],
  ['A', 'A', 'C', null],
];

// The number says how many of the three name columns are bound as dimensions. The rows keep all
// four columns in any case.
test.each([
  ['Sankey', 2],
  ['Relation', 3],
  ['RectTree', 3],
  ['Flora', 3],
  ['Tree', 3],
  ['Radar', 1],
  ['HorizontalEvent', 1],
  ['Wordcloud', 1],
])('%s draws rings, repeated names, missing values, and no rows at all', async (type, count) => {
  // The spy lets errors through to the console and counts them. Drawing errors that are logged
  // instead of thrown would otherwise go unnoticed.
  const log = vi.spyOn(console, 'error');
  const names = ['a', 'b', 'c', 'n'];
  const dimensions = names.slice(0, count);
  await draw(type, { dimensions, measures: [field('n')] });
  for (const data of [rings, []]) {
    await widget.update(null, { columns: names, data });
    // Words are drawn in a task of their own, and all else with the next picture.
    await new Promise(requestAnimationFrame);
    await inNextTask(() => {}).done;
    expect(log.mock.calls).toEqual([]);
  }
  log.mockRestore();
});

test('a linked choice highlights a line over several axes, which goes on drawing', async () => {
  await draw('Parallel', { dimensions: ['a'], measures: [field('n'), field('m')] });
  const data = { columns: ['a', 'n', 'm'], data: [['A', 1, 2]] };
  await widget.update(null, data);
  chartAction({ indexs: [{ name: 'a', value: 'A' }] }, widget);
  // The row A that was highlighted is gone now. The drawing itself is asked for its series, so an
  // update that got stuck after the highlight would show the old row.
  await widget.update(null, { ...data, data: [['B', 3, 4]] });
  const { drawing } = widget as unknown as { drawing: Drawing };
  expect((drawing.getOption() as ChartOption).series).toMatchObject([{ data: [{ value: ['B', 3, 4] }] }]);
});

test('a timeline gives no room to the name of an axis that another type had', async () => {
  const lastPlace = async (name: string) => {
    await draw('HorizontalEvent', { dimensions: ['a'], measures: [field('n')], chartConfig: { xAxis: { name } } });
    await widget.update(null, { columns: ['a', 'n'], data: ['A', 'B', 'C', 'D', 'E'].map((a) => [a, 123_456_789]) });
    const { drawing } = widget as unknown as { drawing: Drawing };
    // Index 4 is the last of the five events. If the name of the axis took any room, its place
    // would differ between the two calls.
    return drawing.convertToPixel({ xAxisIndex: 0 }, 4 as never);
  };
  expect(await lastPlace('A long name of an axis')).toEqual(await lastPlace(''));
});

test('a timeline has all of its texts within the widget', async () => {
  await draw('HorizontalEvent', { dimensions: ['a'], measures: [field('n')] });
  const names = ['Start', 'Review', 'Test', 'Trial', 'Launch'];
  await widget.update(null, { columns: ['a', 'n'], data: names.map((name) => [name, 1_234_567_890_123]) });
  const texts = drawnTexts(widget);
  expect(texts.map(({ text }) => text)).toEqual(expect.arrayContaining([...names, '1234567890123']));
  for (const { box } of texts) {
    expect(box.x).toBeGreaterThanOrEqual(0);
    // 400 is the width that draw() gives the widget. The values have 13 digits, so the texts at
    // both ends need more room than their points.
    expect(box.x + box.width).toBeLessThanOrEqual(400);
  }
});

test('a tree on a big screen gets other branches', async () => {
  const fields = { dimensions: ['region', 'city'], measures: [field('n')] };
  const record = { reportType: 10, ...fields, chartConfig: { animation: false } };
  const rows = [
    ['N', 'Aa', 1],
    ['N', 'Bb', 2],
    ['S', 'Cc', 3],
  ];
  await draw('Tree', record);
  // Each name and value gets a 0 appended, so no branch of the first tree exists in the second
  // one.
  const others = rows.map((row) => row.map((value) => `${value}0`));
  for (const data of [rows, others]) {
    await widget.update(null, { columns: ['region', 'city', 'n'], data });
    // Errors while drawing would show in this container, so it has to stay hidden after both
    // updates.
    expect(widget.errorContainer.el.style.display).toBe('none');
  }
});

test('a tree keeps its size while its page is hidden', async () => {
  await draw('Tree', {});
  const { drawing } = widget as unknown as { drawing: { getWidth(): number } };
  const width = drawing.getWidth();
  // A hidden element measures zero, and a resize that took this over would leave the drawing
  // without a width.
  element.style.display = 'none';
  widget.resize();
  expect([width > 0, drawing.getWidth()]).toEqual([true, width]);
});

// A light ground gets dark text and a dark one white text. A transparent ground tells nothing
// about what lies behind it, so no color is set.
test.each([
  ['#eeeeee', '#1F2430'],
  ['#102040', '#FFFFFF'],
  ['transparent', undefined],
])('headings of areas on %s are written in %s', async (background, color) => {
  const chartConfig = { parentConfig: { upperLabel: { show: true, background } } };
  await draw('RectTree', { dimensions: ['a', 'b'], measures: [field('n')], chartConfig });
  await widget.update(null, { columns: ['a', 'b', 'n'], data: [['A', 'B', 1]] });
  const [{ levels }] = widget.chartOptions.series as [{ levels: { upperLabel: object }[] }];
  expect(levels[1]!.upperLabel).toHaveProperty('backgroundColor', background);
  expect((levels[1]!.upperLabel as { color?: string }).color).toBe(color);
});
