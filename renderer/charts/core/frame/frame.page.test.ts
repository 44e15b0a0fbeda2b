/*
 * Runs bar widgets in a real browser and checks what surrounds the drawing: title markup, corners
 * and shadows, theme styles, toolbar menu, selects and remarks. The purely functional parts are
 * called directly, while the others go through `create`, which builds a widget on the shared
 * `reply` and resolves once its first update is done. Such tests then read computed styles,
 * elements or the series of the drawing. Each test gets a fresh host element and destroys the
 * widgets it made, since the hook afterwards just removes the host from the page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import type { WidgetRecord } from '../../contracts';
import { ChartFactory } from '../../types/ChartFactory';
import { chartshow } from '../base/chartshow';
import { chartAction } from '../draw/highlight';
import type { LibraryChart } from '../LibraryChart';
import { getFilterThemeCSSVariables, resolveThemeFilterChartConfig } from './filterStyle';
import { getResolvedAppearanceStyles, getResolvedBackground, getResolvedShadow } from './root';
import { resolveTitleLayout } from './Title';
import { sanitizeTitleRichText, titleRichTextToPlainText } from './titleRichText';

/**
 * The sales are powers of two, so a drawn sum tells exactly which rows went into it: 3 could be
 * the two rows of East and nothing else. Times differ within a day, so that a select of days has
 * something to cut off.
 */
const reply = {
  columns: ['region', 'city', 'day', 'sales'],
  data: [
    ['East', 'Shanghai', '2026-01-01 08:00', 1],
    ['East', 'Hangzhou', '2026-01-01 09:30', 2],
    ['South', 'Shenzhen', '2026-01-02 08:00', 4],
    ['South', 'Guangzhou', '2026-01-03 08:00', 8],
  ],
};
/**
 * Spread into a selector, this puts the entry 全部 among its choices, and the select then starts
 * there and not at its first value.
 */
const all = { format: { selectorFormat: { allShow: 1 } } };
const selector = (name: string, over: object = {}) => ({ name, type: 3 as const, usage: 'filter' as const, ...over });

let element: HTMLElement;
beforeEach(() => {
  // Some tests compare Chinese texts word for word, so the language is set before each widget is
  // made.
  chartshow.setLang('zh');
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => element.remove());

/**
 * Settings in `record` win over the defaults, but its `chartConfig` is merged, so animation stays
 * off unless a test turns it on. The fixed size gives the drawing room, and `update` gets null for
 * the record because only the rows are new.
 */
async function create(record: WidgetRecord): Promise<LibraryChart> {
  const box = document.createElement('div');
  element.append(box);
  const chartConfig = { animation: false, ...record.chartConfig };
  const full = { dimensions: ['city'], measures: [{ name: 'sales', type: 2 }], ...record, chartConfig };
  const widget = new ChartFactory().createChart('Bar', box, full as WidgetRecord) as LibraryChart;
  widget.setStyle({ width: '480px', height: '300px' });
  widget.ensureRuntimeInit();
  await widget.update(null, reply);
  return widget;
}
/**
 * Reads the values back from the drawing's own option, so an assertion covers what was handed to
 * it and not merely what the widget holds.
 */
const drawn = (widget: LibraryChart) => (widget.drawing!.getOption().series as { data: unknown[] }[])[0]!.data;

// Tags that are not allowed lose their markup but keep their text, whereas an svg goes with all it
// holds. Styles are judged one by one: of colour, position and background only the colour stays,
// and a span left without any loses the attribute. A field name is cut at 200 characters.
test.each([
  ['   ', ''],
  ['<section><h1><b onclick="x()">a</b></h1></section>', '<b>a</b>'],
  ['<b><section><i>a</i></section></b>', '<b><i>a</i></b>'],
  ['<span style="color: red; position: fixed; background-color: URL(x)">a</span>', '<span style="color: red">a</span>'],
  ['<span style="font-family: expression(1)" data-x="1">a</span>', '<span>a</span>'],
  ['<svg><style><img src=x onerror=alert(1)></style></svg><i>a</i>', '<i>a</i>'],
  [
    `<span data-component-title-field="${'f'.repeat(250)}">a</span>`,
    `<span data-component-title-field="${'f'.repeat(200)}">a</span>`,
  ],
])('the title %s', (markup, clean) => {
  expect(sanitizeTitleRichText(markup)).toBe(clean);
});

test('a title in plain text', () => {
  expect(titleRichTextToPlainText('<div>a<br>b</div><p>c</p>')).toBe('a\nb\nc\n');
  // The fallback is for a missing title only: markup that is there but has no text stays blank,
  // while null gives 'x'.
  expect(titleRichTextToPlainText('<p></p>', 'x').trim()).toBe('');
  expect(titleRichTextToPlainText(null, 'x')).toBe('x');
  expect(resolveTitleLayout({ titleStyle: { height: '50px' }, title: { titleWidth: 'x' } })).toMatchObject({
    heightCss: '50px',
    width: 120,
  });
});

// Bare numbers become pixels and written units stay: '8 4px' is split at the space into 8 and 4px,
// giving '8px 4px'. Four equal corners read back as one size because the browser shortens the
// computed value.
test.each([
  ['8 4px', '8px 4px'],
  [[6, '2px'], '6px 2px'],
  [{ topLeft: 3, topRight: 3, bottomRight: 3, bottomLeft: 3 }, '3px'],
  [{ useVal: true, enable: 7 }, '7px'],
])('a frame with the corners %j, as its designer wrote it', async (borderRadius, corners) => {
  // The background record is switched off, so the plain `backgroundColor` has to show. Neither
  // blur nor spread of the shadow is given, which makes the 5px and 2px expected below the
  // defaults.
  const style = {
    ...{ backgroundColor: '#112233', background: { show: false, value: '' }, padding: '8px', borderRadius },
    ...{ borderWidth: '2px', borderStyle: 'dashed', borderColor: { mode: 'manual', light: '#ff0000' } },
    ...{ boxShadow: true, boxShadowOffsetX: 1, boxShadowOffsetY: '3px', boxShadowColor: '#000000' },
  };
  const widget = await create({ container: { style } as never });
  // Computed colours come as decimal rgb, so #112233 reads 17, 34, 51, and the browser puts a
  // shadow's colour before its lengths.
  expect(getComputedStyle(widget.rootEl.el)).toMatchObject({
    backgroundColor: 'rgb(17, 34, 51)',
    borderRadius: corners,
    border: '2px dashed rgb(255, 0, 0)',
    boxShadow: 'rgb(0, 0, 0) 1px 3px 5px 2px',
    padding: '8px',
  });
  widget.destroy();
});

// The custom radius wins over the plain 2px, and the two corners that it leaves out become 0.
// Level 1, vertical 3px, blur 4 and length 0 come out as the four lengths of the shadow, in that
// order.
test('the area of older tabs has the corners and the shadow that their editor wrote', async () => {
  const style = {
    ...{ borderRadius: '2px', customRadius: { useVal: true, enable: { topLeft: 8, topRight: 8 } } },
    ...{ boxShadow: true, boxShadowLevel: 1, boxShadowVertical: '3px', boxShadowBlur: 4, boxShadowLength: 0 },
    boxShadowColor: '#000000',
  };
  const widget = await create({ container: { style } as never });
  expect(getComputedStyle(widget.rootEl.el)).toMatchObject({
    borderRadius: '8px 8px 0px 0px',
    boxShadow: 'rgb(0, 0, 0) 1px 3px 4px 0px',
  });
  widget.destroy();
});

test('frames of a theme', () => {
  // A shadow that is switched off beats `hoverShadow`, and without either there is none. Only
  // `hoverShadow` on its own brings the default shadow.
  expect([{ shadow: { enabled: false }, hoverShadow: true }, {}, { hoverShadow: true }].map(getResolvedShadow)).toEqual(
    ['none', 'none', '0px 6px 18px 0px #0000001F'],
  );
  expect(getResolvedShadow({ shadow: { y: 2, blur: 8, color: '#123' } })).toBe('0px 2px 8px 0px #123');
  expect(getResolvedBackground({ type: 'image', uri: '/a.png', fit: 'cover' })).toMatchObject({
    backgroundColor: 'transparent',
    backgroundImage: 'url("/a.png")',
    backgroundSize: '100% 100%',
  });
  const value = 'linear-gradient(90deg, #ff0000, #0000ff)';
  expect(getResolvedBackground({ type: 'gradient', value })).toMatchObject({ backgroundImage: value });
  const padding = { style: { padding: '9px' } };
  // With a content padding in the theme the frame gives up its own 9px, or both would add up.
  // Corners that are all zero need no clipping, unlike the radius of 4 in the next case, which
  // also keeps the 9px as no content padding is set.
  expect(getResolvedAppearanceStyles({ contentPadding: '4px', radius: '0px 0px 0px 0px' }, padding)).toMatchObject({
    padding: '0px',
    overflow: '',
  });
  expect(getResolvedAppearanceStyles({ radius: 4 }, padding)).toMatchObject({ padding: '9px', overflow: 'hidden' });
});

test('a filter control has the look of its theme under its own', () => {
  const theme = { inputBackground: '#fff', selectedTextColor: '#000', titleFont: { color: '#333' }, radius: 4 };
  // The control has only the older `activeColor`, so its #f00 is copied to the active text and
  // hides the theme's #000. The theme names no accent either, which therefore falls back to #f00,
  // and the popup text falls back to the title font's #333.
  const { filterStyle } = resolveThemeFilterChartConfig({ filterStyle: { activeColor: '#f00' } }, theme);
  expect(getFilterThemeCSSVariables(filterStyle as object)).toMatchObject({
    '--lm-filter-control-bg': '#fff',
    '--lm-filter-control-active-text': '#f00',
    '--lm-filter-popup-text': '#333',
    '--lm-filter-popup-radius': '4px',
    '--lm-filter-control-accent': '#f00',
  });
  // As the panel of the frame stores them.
  const corners = { topLeft: 8, topRight: 8, bottomRight: 8, bottomLeft: 8 };
  const radiusOf = (borderRadius: object) => getFilterThemeCSSVariables({ borderRadius })['--lm-filter-control-radius'];
  // Four equal corners shrink to one size, but a single different one keeps the whole list, in the
  // order top left, top right, bottom right, bottom left.
  expect([radiusOf(corners), radiusOf({ ...corners, topLeft: 0 })]).toEqual(['8px', '0px 8px 8px 8px']);
});

test('the toolbar limits the points from a menu that stays in the window', async () => {
  await expectNoLeaks(async () => {
    // At the right edge of the window a menu that simply opened below its button could run out of
    // view; at least 4px must stay free.
    element.style.cssText = 'position: absolute; right: 0';
    const widget = await create({ interactions: { toolbar: [{ type: 4, CTL: { initNum: 2 } }, { type: 9 }] } });
    const [button, ...others] = element.querySelectorAll<HTMLElement>('.lmdashboard-chart_ejectEl_btn');
    expect(others).toHaveLength(0);
    await userEvent.click(button!);
    const menu = document.querySelector<HTMLElement>('.lmdashboard-chart_ejectEl_menu')!;
    expect(menu.getBoundingClientRect().right).toBeLessThanOrEqual(document.documentElement.clientWidth - 4);
    await userEvent.click(menu.querySelector('[data-key="2"]')!);
    // The reply has four cities, so two points mean that the limit holds. The redraw may end after
    // the click does, hence the waiting.
    await vi.waitFor(() => expect(drawn(widget)).toHaveLength(2));
    expect(menu.hidden).toBe(true);
    widget.destroy();
  });
});

test('the point of a linked value is highlighted until another choice, or none', async () => {
  const widget = await create({});
  const dispatch = vi.spyOn(widget.drawing!, 'dispatchAction');
  const link = (value: string) => ({ indexs: [{ name: 'city', value }] });
  chartAction(link('Shenzhen'), widget);
  chartAction(link('nowhere'), widget);
  chartAction(null, widget);
  // Shenzhen is the third row, thus index 2. Three calls give just four actions, all for this
  // point: it is lit once and cleared once, and a further call with nothing lit sends nothing.
  const place = { seriesIndex: 0, dataIndex: 2 };
  expect(dispatch.mock.calls.map(([action]) => action)).toEqual(
    ['highlight', 'showTip', 'downplay', 'hideTip'].map((type) => ({ type, ...place })),
  );
  // With linkage switched off even a value that matches is ignored, so the count stays at four.
  widget.interactions = { responseEvent: { linkage_open: false } };
  chartAction(link('Shenzhen'), widget);
  expect(dispatch).toHaveBeenCalledTimes(4);
  widget.destroy();
});

test('each select offers what the choices before it leave, and a refresh keeps them', async () => {
  const widget = await create({
    dimensions: ['region', selector('region', { uuid: 'r' }), selector('city'), selector('day', { type: 1, ...all })],
  });
  const chosen = vi.fn();
  widget.on('selectData', chosen);
  const { selects } = widget.xSelect;
  const shown = () => widget.xSelect.selects.map((select) => select.inputEl.val());
  expect([shown(), drawn(widget)]).toEqual([['East', 'Shanghai', '全部'], [1]]);
  // The select is looked up again for each choice, and its entries only after the click that opens
  // it, so no stale element is clicked.
  const choose = async (position: number, name: string) => {
    const select = widget.xSelect.selects[position]!;
    await userEvent.click(select.el.el);
    await userEvent.click([...select.ulEl.el.querySelectorAll('li')].find(({ textContent }) => textContent === name)!);
  };
  await choose(0, 'South');
  // Choosing South leaves no Shanghai to keep, so the city moves to the first one still offered,
  // Shenzhen, with sales of 4.
  expect(selects[1]!.data.map(({ name }) => name)).toEqual(['Shenzhen', 'Guangzhou']);
  expect([shown(), drawn(widget)]).toEqual([['South', 'Shenzhen', '全部'], [4]]);
  // The city changed too, but the event names only the field that the reader chose, and comes
  // once.
  expect(chosen).toHaveBeenCalledExactlyOnceWith({
    id: widget.id,
    indexs: [{ name: 'region', value: 'South' }],
    isKept: true,
  });
  await choose(1, 'Guangzhou');
  const [open] = widget.xSelect.selects;
  await userEvent.click(open!.el.el);
  // The new row adds 16 to Guangzhou's 8, which makes 24. The choices and the open list have to
  // survive this update. Choosing the day afterwards leaves only the 16, as 10:00 counts as part
  // of 2026-01-02.
  await widget.update(null, { ...reply, data: [...reply.data, ['South', 'Guangzhou', '2026-01-02 10:00', 16]] });
  expect([shown(), drawn(widget)]).toEqual([['South', 'Guangzhou', '全部'], [24]]);
  expect(open!.ulEl.el.hidden).toBe(false);
  await choose(2, '2026-01-02');
  expect(drawn(widget)).toEqual([16]);
  widget.destroy();
});

// Three selects have two gaps, which they share evenly: 2 × 12px / 3 is the 8px taken from each.
// Proportions count only if there is one for each select, so '1,2' falls back to thirds, while
// '1,2,1' gives 25, 50 and 25 percent. Absolute widths that are missing become 100px.
test.each<[Record<string, unknown>, string[]]>([
  [{ spacing: '12px' }, ['calc(33.33% - 8px)', 'calc(33.33% - 8px)', 'calc(33.33% - 8px)']],
  [
    { method: 2, proportion: '1,2', spacing: '3px' },
    ['calc(33.33% - 2px)', 'calc(33.33% - 2px)', 'calc(33.33% - 2px)'],
  ],
  [{ method: 2, proportion: '1,2,1', spacing: '3px' }, ['calc(25% - 2px)', 'calc(50% - 2px)', 'calc(25% - 2px)']],
  [{ method: 3, absolute: '80' }, ['80px', '100px', '100px']],
  [{ method: 4 }, []],
  [{ show: false }, ['', '', '']],
])('the widths of three selects by %o', async (selectorStyle, widths) => {
  const fields = ['region', 'city', 'day'].map((name) => selector(name, { uuid: `s${name}` }));
  const widget = await create({ dimensions: ['city', ...fields], container: { selectorStyle } });
  const bar = widget.xSelect.el.el;
  const placed = [...bar.children] as HTMLElement[];
  // An empty first width marks the case of a hidden bar. Method 4 expects no children at all, so
  // it takes the other branch with an empty list.
  if (widths[0] === '') expect(bar.style.display).toBe('none');
  else expect(placed.map(({ style }) => style.width)).toEqual(widths);
  // A margin after the last select would add a third gap and break the sums above.
  expect(placed.at(-1)?.style.marginRight ?? '').toBe('');
  widget.destroy();
});

test.each([true, false])(
  'names that several may share and fields that the reader may not see are marked, also without a title: %s',
  async (show) => {
    // City appears only inside a count, so the later step shows that a hidden field is also
    // reported when a measure uses it.
    const measures = [
      { name: 'sales', type: 2 as const },
      { name: 'city', aggregate: 'count' },
    ];
    const widget = await create({ container: { title: { show, text: 'Sales' } }, dimensions: ['region'], measures });
    const mark = () => widget.rootEl.el.querySelector<HTMLElement>('[class$=chart_shared]');
    expect(mark()).toBeNull();
    // New masks show only after the next update, and they replace the earlier ones: the exact text
    // for city below leaves no room for region.
    widget.setMaskedColumns({ region: { mask_type: 'masking_rule' } });
    await widget.update(null, reply);
    // Without a title the mark must move to the frame itself, because inside a hidden title it
    // would exist but not be visible.
    expect([mark()?.checkVisibility(), mark()?.title]).toEqual([true, expect.stringContaining('region')]);
    widget.setMaskedColumns({ city: { mask_type: 'col_permission' } });
    await widget.update(null, reply);
    expect(mark()?.title).toBe('您没有查看“city”的权限');
    widget.setMaskedColumns({});
    await widget.update(null, reply);
    expect(mark()).toBeNull();
    widget.destroy();
  },
);
