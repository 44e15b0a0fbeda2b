/*
 * Draws charts in a real page and checks what comes of them: pixels of the canvas, the renderer's
 * display list, the tooltip element, or the option that `safeOption` returns. Each test gets a new
 * element of 300 by 200 pixels, and many of the numbers below follow from that size. `draw` puts a
 * drawing into the shared variable, from which the helpers read and which is disposed of after the
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type AxisOption,
  type ChartOption,
  createDrawing,
  type Drawing,
  loadExtraKinds,
  plotRectOf,
  sharpenDrawing,
} from './drawing';
import { safeOption } from './safeOption';

let element: HTMLElement;
let drawing: Drawing;
beforeEach(() => {
  element = document.createElement('div');
  element.style.cssText = 'width: 300px; height: 200px';
  document.body.append(element);
});
// Some tests have ended their drawing by then or made none, so this may dispose of the same one
// twice.
afterEach(() => {
  drawing.dispose();
  element.remove();
});

/**
 * Animation is off so that marks have their final shape at once; an option with its own
 * `animation` overrides this.
 */
function draw(option: ChartOption): void {
  drawing = createDrawing(element, {});
  drawing.setOption({ animation: false, ...option });
}

/** The colour at a place of the drawing, in its own pixels. */
function colourAt(x: number, y: number): number[] {
  const canvas = element.querySelector('canvas')!;
  // On dense screens the canvas has more pixels than its place on the page: with 600 for 300, x =
  // 150 reads column 300.
  const scale = canvas.width / canvas.clientWidth;
  return [...canvas.getContext('2d')!.getImageData(x * scale, y * scale, 1, 1).data];
}

test('settings of older records in "normal" are drawn', () => {
  // The library says once that the form is old.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const red = { normal: { color: '#ff0000' } };
  draw({
    xAxis: { type: 'category', data: ['a'] },
    yAxis: { max: 10 },
    series: [{ type: 'bar', data: [10], barWidth: '90%', itemStyle: red, label: { normal: { show: false } } }],
  });
  // The bar of 10 reaches the axis maximum and takes nine tenths of the width, so the middle of
  // the plot must be its colour.
  const plot = plotRectOf(drawing)!;
  expect(colourAt(plot.x + plot.width / 2, plot.y + plot.height / 2)).toEqual([255, 0, 0, 255]);
});

test('a drawing that is shown larger is drawn more finely', () => {
  draw({ xAxis: { data: ['a'] }, yAxis: {}, series: [{ type: 'bar', data: [1], itemStyle: { color: '#ff0000' } }] });
  element.style.transform = 'scale(2)';
  sharpenDrawing(drawing);
  const canvas = element.querySelector('canvas')!;
  // clientWidth takes no account of the transform: it stays 300, while the canvas has 600 pixels
  // at a device ratio of 1.
  expect(canvas.width).toBe(canvas.clientWidth * 2 * window.devicePixelRatio);
  const plot = plotRectOf(drawing)!;
  expect(colourAt(plot.x + plot.width / 2, plot.y + plot.height - 5)).toEqual([255, 0, 0, 255]);
});

test('where fingers scroll, a map that can be moved is only enlarged', () => {
  // Only the first media query asked while drawing gets this answer, which stands for a device
  // with touch; later ones get the real one.
  vi.spyOn(window, 'matchMedia').mockReturnValueOnce({ matches: true } as MediaQueryList);
  const node = { type: 'graph', data: [{ name: 'a', x: 0, y: 0 }] };
  draw({ series: [true, false].map((roam) => ({ ...node, roam })) });
  expect([drawing.getOption().series].flat().map((series) => series?.roam)).toEqual(['scale', false]);
});

test('liquid fill and 3D are there once they were loaded', async () => {
  await loadExtraKinds();
  draw({ series: [{ type: 'liquidFill', data: [0.9], radius: '90%', animation: false, waveAnimation: false }] });
  // The circle has its middle at 150, 100 and a radius of about 90, so this place lies well below
  // a level of 0.9 and must be opaque.
  expect(colourAt(150, 150)[3]).toBe(255);
  draw({ grid3D: {}, xAxis3D: {}, yAxis3D: {}, zAxis3D: {}, series: [{ type: 'bar3D', data: [[1, 1, 1]] }] });
  // A canvas that already has a 2D context gives null here, so the flat layers don't count.
  expect([...element.querySelectorAll('canvas')].some((canvas) => canvas.getContext('webgl'))).toBe(true);
});

test('with these kinds loaded, a drawing on a closed tab is no cause for a warning', async () => {
  await loadExtraKinds();
  const warn = vi.spyOn(console, 'warn');
  // An element that isn't displayed measures zero by zero, which is what the library warns of.
  element.style.display = 'none';
  draw({ xAxis: { type: 'category', data: ['a'] }, yAxis: {}, series: [{ type: 'bar', data: [10] }] });
  expect(warn.mock.calls.flat()).not.toContain('Dom has no width or height');
});

// Each row makes the repeated pictures countless in another way. A margin of -50% on both sides
// takes back all 10 pixels of a picture, so the next one would not move on; a value of 1 on an
// axis that ends at 1e-6 makes a bar a million times as long as the plot.
test.each<[string, object, AxisOption?]>([
  ['a number', { symbolRepeat: 3e8 }],
  ['that of a single bar', { symbolRepeat: true, data: [{ value: 1, symbolRepeat: 3e8 }] }],
  ['a size', { symbolRepeat: true, symbolSize: [20, 1e-6] }],
  ['a distance', { symbolRepeat: 'fixed', symbolSize: 10, symbolMargin: '-50%' }],
  ['the end of an axis', { symbolRepeat: true, symbolSize: 10 }, { max: 1e-6 }],
  ['a bound of their own', { symbolRepeat: 'fixed', symbolSize: 10, symbolBoundingData: [0, 1e9] }],
])('%s asks for millions of pictures, and a bar has one', (_, bars, yAxis = {}) => {
  draw({ xAxis: { type: 'category', data: ['a'] }, yAxis, series: [{ type: 'pictorialBar', data: [1], ...bars }] });
  // With true the list is brought up to date before it is returned. The bound leaves room for the
  // lines and texts of the axes.
  expect(drawing.getZr().storage.getDisplayList(true).length).toBeLessThan(50);
});

// The first number is given as a text, so numbers in that form have to be bounded as well.
test.each([
  { type: 'gauge', splitNumber: '3e8', axisTick: { splitNumber: 3e8 }, data: [1] },
  { type: 'effectScatter', rippleEffect: { number: 3e8 }, data: [1] },
  {
    type: 'sankey',
    layoutIterations: 3e8,
    data: [{ name: 'a' }, { name: 'b' }],
    links: [{ source: 'a', target: 'b' }],
  },
  {
    type: 'graph',
    layout: 'circular',
    autoCurveness: 3e8,
    data: [{ name: 'a' }],
    links: [{ source: 'a', target: 'a' }],
  },
])('no single number makes a $type without end', (series) => {
  // Every kind is drawn with this map too, whose pieces are computed even though it isn't shown.
  const visualMap = { type: 'piecewise', show: false, min: 0, max: 1, splitNumber: 3e8 };
  draw({ xAxis: { data: ['a'] }, yAxis: {}, visualMap, series: [series] });
  // That this line is reached at all is the main point; the count only shows that something was
  // still drawn.
  expect(drawing.getZr().storage.getDisplayList(true).length).toBeGreaterThan(0);
});

// From 2026 to the end of 9999 there are about 2.9 million days, and 8e15 milliseconds are more
// than 92 million. One range is given backwards, so its order can't be relied on.
test.each<[string, ChartOption]>([
  ['matrix', { matrix: { x: { length: 3e8 }, y: { length: 1 } } }],
  ['category axis', { xAxis: { type: 'category', max: 3e8, axisLabel: { interval: 0 } }, yAxis: {} }],
  ['calendar', { calendar: { range: ['2026-01-01', '9999-12-31'] } }],
  ['calendar of years', { calendar: [{ range: ['9999', '2026'] }] }],
  ['calendar of moments', { calendar: { range: [0, 8e15] } }],
])('a %s ends where nobody looks any more', (_, option) => {
  draw(option);
  expect(drawing.getZr().storage.getDisplayList(true).length).toBeLessThan(50_000);
});

test('neither a pattern nor a line of the finest dashes holds the page up', () => {
  const filter = (reg: string) => ({ transform: { type: 'filter', config: { dimension: 'a', reg } } });
  const plain = ['^华东|^"', '^(华东|华北)$', 'C\\+\\+'].map(filter);
  // `(a+)+` can divide a row of letters in a number of ways that doubles with each letter. Both of
  // these lose their whole transform, which leaves the empty datasets expected below.
  const slow = ['"^(a+)+$', '(a|a)(a|a)b'].map(filter);
  expect(safeOption({ dataset: [...plain, ...slow] } as ChartOption)).toEqual({ dataset: [...plain, {}, {}] });
  const line = (type: unknown) => ({ series: [{ lineStyle: { type } }] }) as ChartOption;
  // Dashes of a pixel's fraction become a solid line. [0, 4] stays, as it still moves on by 4
  // pixels each time.
  expect([[0.01, 0.01], 0.5, [0, 4], 'dashed'].map((type) => safeOption(line(type)))).toEqual(
    ['solid', 'solid', [0, 4], 'dashed'].map(line),
  );
});

const DAY = 24 * 3600 * 1000;
// A mark a day for 300 years would be about 109,500, far over the limit of 1000, so the steps are
// chosen anew. For values up to 6000, a fifth is 1200, rounded to 1000, which gives the seven
// marks from 0 to 6000.
test.each([
  ['time', { maxInterval: DAY }, 20 * DAY, 21],
  ['time', { maxInterval: DAY }, 300 * 365 * DAY, 5],
  ['time', { maxInterval: 1 }, DAY, 7],
  ['value', { interval: 1 }, 20, 21],
  ['value', { interval: 1 }, 6000, 7],
  ['value', { maxInterval: 1e-6 }, 6000, 7],
])('a %s axis with %j up to %d has %d marks', (type, steps, last, marks) => {
  // Midnight in local time, as the time axis counts its days; so 20 days have 21 marks, with one
  // at each end.
  const first = new Date(1700, 0, 1).getTime();
  const start = type === 'time' ? first : 0;
  const data = [start, start + last].map((x) => [x, 1]);
  // The tiny font lets 21 labels stand side by side without one being hidden, and the other axis
  // adds no texts to the count.
  draw({
    xAxis: { type, ...steps, axisLabel: { fontSize: 5 } },
    yAxis: { show: false },
    series: [{ type: 'line', data }],
  });
  const drawn = drawing.getZr().storage.getDisplayList(true) as { style: { text?: string } }[];
  expect(drawn.filter(({ style }) => style.text)).toHaveLength(marks);
});

test('a word cloud has no side on which its words would be looked for without end', () => {
  const sized = (width: unknown, height: unknown) =>
    safeOption({ series: [{ type: 'wordCloud', width, height }] } as ChartOption);
  // Each side is bounded in its own unit, pixels at 4000 and shares at 100%.
  expect(sized(1e5, '900%')).toMatchObject({ series: [{ width: 4000, height: '100%' }] });
  expect(sized('80%', 300)).toMatchObject({ series: [{ width: '80%', height: 300 }] });
});

test('a text named like a part of every object leaves the page whole', () => {
  const data = ['__proto__', 'constructor', 'a', '__proto__', 'constructor'];
  draw({ xAxis: { type: 'category', data }, yAxis: {}, series: [{ type: 'line', data: [1, 2, 3, 4, 5] }] });
  const inherited: string[] = [];
  // for...in also visits inherited keys, so anything written to Object.prototype by way of
  // "__proto__" would turn up here.
  for (const key in {}) inherited.push(key);
  expect(inherited).toEqual([]);
});

test.each(['pie', 'funnel'])('a %s has marks of any name, which its legend switches', (type) => {
  // Names such as "toString" are found on every plain object, so a lookup that doesn't ask for own
  // keys would take them for known already.
  const names = Object.getOwnPropertyNames(Object.prototype).filter((name) => name !== '__proto__');
  const data = names.map((name) => ({ name, value: 1 }));
  draw({ legend: {}, series: [{ type, data }] });
  drawing.dispatchAction({ type: 'legendAllSelect' });
  const { selected } = (drawing.getOption().legend as { selected: object }[])[0]!;
  // Object.values passes over what is inherited, so each name needs an entry of its own to be
  // counted.
  expect(Object.values(selected)).toEqual(data.map(() => true));
});

test('a drawing that ends while it is being painted fails nowhere', async () => {
  const failed: unknown[] = [];
  // Errors thrown in frame callbacks reach no caller; the window's error event is where they show.
  const note = ({ message }: ErrorEvent) => failed.push(message);
  addEventListener('error', note);
  let now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => (now += 20)); // each step takes long
  const data = Array.from({ length: 50_000 }, (_, place) => [place, place % 97]);
  // The 50,000 points are painted in portions of 100, which makes 500 of them.
  const steps = { progressive: 100, progressiveThreshold: 100 };
  draw({ xAxis: {}, yAxis: {}, series: [{ type: 'scatter', ...steps, data }] });
  // Three frames are too few for all portions, so the drawing ends amid its work. The three after
  // it give whatever is still scheduled the time to fail.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  drawing.dispose();
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  clock.mockRestore();
  removeEventListener('error', note);
  expect(failed).toEqual([]);
});

/**
 * Read as HTML, this would leave two traces: an img element and, once its source fails to load,
 * the global `wasHere`.
 */
const MARK = '<img src="none" onerror="window.wasHere = true">';
const pie = (more: object) => ({ series: [{ type: 'pie', data: [{ name: '甲', value: 1, ...more }] }] });
// The markup stands in formatters, but also in a colour and a width, which the library writes into
// the tooltip's own markup or style. The first row also shows that plain tags such as <b> are
// kept.
test.each([
  ['the text of a tooltip', { tooltip: { formatter: `<b>{b}</b>${MARK}` }, ...pie({}) }, '<b>甲</b>'],
  ['that of a single point', { tooltip: {}, ...pie({ tooltip: { formatter: MARK } }) }, ''],
  ['a text instead of a tooltip', { tooltip: {}, ...pie({ tooltip: MARK }) }, ''],
  [
    'a colour',
    { tooltip: { position: 'top', confine: false }, ...pie({ itemStyle: { color: `"></div>${MARK}` } }) },
    '甲',
  ],
  ['a style', { tooltip: { position: 'top', borderWidth: `1"></div>${MARK}` }, ...pie({}) }, '甲'],
  [
    'a style that covers the page',
    { tooltip: { borderColor: 'red;position:fixed', extraCssText: 'inset:0' }, ...pie({}) },
    '甲',
  ],
])('%s runs nothing of its author’s', async (_, option, shown) => {
  draw(option);
  drawing.dispatchAction({ type: 'showTip', seriesIndex: 0, dataIndex: 0 });
  // The library appends its tooltip to the element after the canvas, hence the last div.
  const tooltip = element.querySelector<HTMLElement>(':scope > div:last-child')!;
  await expect.poll(() => tooltip.innerHTML).toContain(shown);
  expect(tooltip.querySelector('img')).toBeNull();
  expect(tooltip.style.position).not.toBe('fixed');
  expect(window).not.toHaveProperty('wasHere');
});

test('a theme keeps the styles of its tooltips, and its author adds none', async () => {
  // The opacity has to arrive, while the part of the font name after the semicolon must not become
  // a declaration of its own.
  const tooltip = { extraCssText: 'opacity: 0.5', textStyle: { fontFamily: 'serif;position:fixed', color: 'red' } };
  drawing = createDrawing(element, { tooltip });
  drawing.setOption({ animation: false, tooltip: {}, ...pie({}) });
  drawing.dispatchAction({ type: 'showTip', seriesIndex: 0, dataIndex: 0 });
  const { style } = element.querySelector<HTMLElement>(':scope > div:last-child')!;
  await expect.poll(() => style.opacity).toBe('0.5');
  expect([style.position, style.color]).toEqual(['absolute', 'red']);
});

test('a drawing offers no tools and links of its author’s, and keeps the rest as it is', () => {
  // Points come as objects, lists and plain numbers; the object alone has a link to lose, and the
  // other two must pass unchanged.
  const points = [{ name: 'a', value: 1, link: 'javascript:alert(1)' }, [1, 2], 3];
  const rich = { fontFamily: '"Source Sans 3", serif', formatter: '{a|<b>;}' };
  // `link` is an address in a title, but under axisPointer it is a list that joins axes, so the
  // name alone doesn't decide what is removed.
  const option = {
    title: { text: '<T>;', link: 'javascript:alert(1)', sublink: '/' },
    toolbox: { feature: { dataView: { lang: [MARK] } } },
    axisPointer: { link: [{ xAxisIndex: 'all' }] },
    series: [{ type: 'treemap', data: points, label: rich }],
  };
  // A copy from before the call, to show that safeOption leaves the caller's object as it was.
  const before = structuredClone(option);
  expect(safeOption(option)).toEqual({
    title: { text: '<T>;' },
    axisPointer: { link: [{ xAxisIndex: 'all' }] },
    series: [{ type: 'treemap', data: [{ name: 'a', value: 1 }, [1, 2], 3], label: rich }],
  });
  expect(option).toEqual(before);
});

/** The texts of the drawing, on its axes and at its marks. */
const textsShown = () => {
  const parts = drawing.getZr().storage.getDisplayList(true) as { style: { text?: string }; ignore?: boolean }[];
  return parts.filter(({ style, ignore }) => style.text && !ignore).map(({ style }) => style.text);
};

test('of many thousand bars only a chosen one has a label, until a zoom or a size shows few of them', () => {
  const data = Array.from({ length: 20_000 }, (_, place) => `N${place}`);
  // The bar at place 7 has label settings of its own, whereas the others take theirs from the
  // series.
  const points = data.map((_, place) => (place === 7 ? { value: 7, label: { show: true, formatter: 'low' } } : place));
  draw({
    xAxis: { type: 'category', data, axisLabel: { interval: 0 } },
    yAxis: { show: false },
    dataZoom: { type: 'inside' },
    series: [{ type: 'bar', data: points, label: { show: true, formatter: 'B' } }],
  });
  expect(textsShown()).toContain('low');
  expect(textsShown()).not.toContain('B');
  // With an interval of 0 the axis asks for all 20,000 names, so these have to be thinned out too.
  expect(textsShown().length).toBeLessThan(1000);
  // Both ends are included, which leaves five bars with room for their names and labels.
  drawing.dispatchAction({ type: 'dataZoom', startValue: 10, endValue: 14 });
  expect(textsShown()).toEqual(expect.arrayContaining(['N10', 'N11', 'N12', 'N13', 'N14', 'B']));
  // A width of nothing between two real ones must not leave the labels off.
  drawing.resize({ width: 0 });
  drawing.resize({ width: 300 });
  expect(textsShown()).toContain('B');
  drawing.dispatchAction({ type: 'dataZoom', start: 0, end: 100 });
  expect(textsShown()).not.toContain('B');
});

test('a small drawing of some bars keeps its labels', () => {
  element.style.width = '60px';
  // More than three bars share a pixel here and still keep their labels, so crowding alone must
  // not remove them.
  const bars = { type: 'bar', data: Array(200).fill(1), label: { show: true, formatter: 'B' } };
  draw({ xAxis: { type: 'category', show: false }, yAxis: { show: false }, series: [bars] });
  expect(textsShown()).toContain('B');
});

test.each(['pie', 'funnel'])('a %s of many thousand parts names none of them', (type) => {
  const partsOf = (count: number) => Array.from({ length: count }, (_, place) => ({ name: `N${place}`, value: 1 }));
  // The legend would write the same names, so the empty list speaks for it as well as for the
  // labels.
  draw({ legend: {}, series: [{ type, data: partsOf(20_000) }] });
  expect(textsShown()).toEqual([]);
  drawing.dispose();
  draw({ legend: {}, series: [{ type, data: partsOf(3) }] });
  expect(textsShown()).toEqual(expect.arrayContaining(['N0', 'N1', 'N2']));
});

test('of many thousand slices the large ones keep their labels', () => {
  // The large slice has 9000 of 29,000, about 112 degrees, and each small one little more than a
  // hundredth of a degree.
  const small = Array.from({ length: 20_000 }, (_, place) => ({ name: `N${place}`, value: 1 }));
  draw({ series: [{ type: 'pie', data: [{ name: 'large', value: 9000 }, ...small] }] });
  expect(textsShown()).toEqual(['large']);
});

test('of very many points in one pixel those that can be seen are painted', () => {
  // All values stay below 1 except a peak of 10 near the middle. A hundred points share each
  // pixel, so thinning them carelessly could lose it.
  const data = Array.from({ length: 30_000 }, (_, place) => (place === 15_007 ? 10 : (place % 7) / 7));
  const grid = { left: 0, right: 0, top: 0, bottom: 0 };
  const series = { type: 'line', data, showSymbol: false, lineStyle: { color: '#ff0000' }, areaStyle: {} };
  draw({ grid, xAxis: { type: 'category', show: false }, yAxis: { show: false, max: 10 }, series: [series] });
  const parts = drawing.getZr().storage.getDisplayList(true) as unknown as { type: string; path?: { len(): number } }[];
  const lengths = parts.filter(({ type }) => /^ec-poly/.test(type)).map(({ path }) => path!.len());
  // One path is the line and one its area. All 30,000 points would need at least 60,000 numbers
  // for their coordinates, so both must have been thinned.
  expect(lengths.map((length) => length > 0 && length < 10_000)).toEqual([true, true]);
  // This height stands for 7.5, which the peak alone reaches. The line is thin and may be blended
  // with what lies behind it, so full red isn't asked for.
  expect(colourAt(150, 50)[0]).toBeGreaterThan(100);
});
