/*
 * Runs the clocks and the project plan in a real browser, since the checks need true layout,
 * styles and pointer events. Each test puts its widgets into a fresh host element, which is
 * removed afterwards along with any fake timers. The plans come from openPlan, which feeds made-up
 * tasks to a GanttTable; one test drives the Gantt renderer alone. Positions are compared as
 * rectangles on the screen, so they take in scrolling and scaling.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chartshow } from '../../../charts/core/base/chartshow';
import { DashboardThemeRuntime } from '../../../charts/core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../../../charts/core/theme/dashboardPresets';
import type { WidgetRecord } from '../../../contracts/widget';
import { Clock } from './clock/Clock';
import { DataTime } from './clock/DataTime';
import { GanttTable } from './gantt/GanttTable';
import { Gantt } from './gantt/renderer/Gantt';

let host: HTMLElement;
beforeEach(() => {
  // The expected texts below, such as 3月2日, are those of this language.
  chartshow.setLang('zh');
  host = document.createElement('div');
  document.body.append(host);
});
afterEach(() => {
  host.remove();
  // Without this a failed clock test would leave its fake timers to the tests after it.
  vi.useRealTimers();
});

function holder(): HTMLElement {
  const element = document.createElement('div');
  host.append(element);
  return element;
}

test('clocks say each their own, never leave out a second, and stop when they end', () => {
  // Starts between two seconds and shortly before midnight, so that the change of day falls into
  // the test.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 23, 59, 57, 300) });
  const records: WidgetRecord[] = [
    {
      chartConfig: {
        chartBasic: { delay: 1000 },
        date: { showYear: false },
        time: { timePeriods__isShow: false },
      } as never,
    },
    { chartConfig: { chartBasic: { delay: 0 }, time: { timeType: 12, timePeriods__type: 'zh' } } as never },
    { chartConfig: { extensions: { fixedTime: { isFreezetime: true, freezeTime: 'soon' } } } },
  ];
  const clocks = [...records.map((record) => new DataTime(holder(), record)), new Clock(holder())];
  // Parts that are hidden have no width. Leaving them out gives the text as a person sees it.
  const textOf = ({ controlEl }: Clock | DataTime) =>
    [...controlEl.el.querySelectorAll('span')]
      .filter(({ offsetWidth }) => offsetWidth > 0)
      .map(({ textContent }) => textContent)
      .join(' ');
  // The dial is the fourth clock and has no text to compare here. It takes part for the check of
  // the timers at the end.
  const texts = () => clocks.slice(0, 3).map(textOf);
  vi.advanceTimersByTime(1);
  expect(texts()).toEqual(['03-05 23:59:57', '2026-03-05 下午 11:59:57', 'soon']);
  const seen = new Set<string>();
  // 40 steps of 100 ms lead from 57.301 to 01.301 seconds. The set keeps each text once and in
  // order, so a left out second would be missing from the five expected ones, even though this
  // clock's delay is a full second.
  for (let step = 0; step < 40; step++) {
    vi.advanceTimersByTime(100);
    seen.add(texts()[0]!);
  }
  expect([...seen]).toEqual(['03-05 23:59:57', '03-05 23:59:58', '03-05 23:59:59', '03-06 00:00:00', '03-06 00:00:01']);
  expect(texts()[1]).toBe('2026-03-06 上午 12:00:01');
  clocks[0]!.render();
  expect(texts()[0]).toBe('03-06 00:00:01');
  for (const clock of clocks) clock.destroy();
  // The dial counts too: one timer left by any of the four would fail this.
  expect(vi.getTimerCount()).toBe(0);
});

test('a clock tells the whole time in a box of any size', () => {
  const clock = new DataTime(holder(), { chartConfig: { week: { isShowWeek: true } } as never });
  for (const [width, height] of [
    [100, 40],
    [200, 36],
    [90, 200],
  ]) {
    clock.setStyle({ width: `${width}px`, height: `${height}px` });
    clock.render();
    const box = clock.controlEl.el.getBoundingClientRect();
    for (const text of clock.controlEl.el.querySelectorAll('span')) {
      const { left, right, top, bottom } = text.getBoundingClientRect();
      // The farthest reach of a text past one of the four sides in pixels, negative when it lies
      // wholly inside. Up to 1.5 is allowed for rounding.
      const outside = Math.max(box.left - left, right - box.right, box.top - top, bottom - box.bottom);
      expect(outside, `${text.textContent} in ${width} x ${height}`).toBeLessThan(1.5);
    }
  }
  clock.destroy();
});

/**
 * Days run from 01 to 28 and then begin again, so each offset gives a valid date: 27 is 2026-03-28
 * and 28 is 2026-03-01.
 */
const day = (offset: number) => `2026-03-${String(1 + (offset % 28)).padStart(2, '0')}`;
/**
 * Row 1 is Task 1 from 2026-03-02 to 2026-03-03 with a progress of 50. Even rows are complete.
 */
const plan = (count: number) => ({
  columns: ['task', 'start', 'end', 'progress'],
  data: Array.from({ length: count }, (_, row) => [`Task ${row}`, day(row), day(row + 1), row % 2 ? 50 : 100]),
});
const fields: WidgetRecord = {
  dimensions: ['task', 'start', 'end'],
  measures: ['progress'],
  option: { dataConfig: { data_id: 1 } },
};

async function openPlan(count: number, record: WidgetRecord = {}): Promise<GanttTable> {
  const widget = new GanttTable(holder(), {
    ...fields,
    ...record,
    _entry: { type: 'GanttTable', dimensions: [3, -1], measures: [1, -1] },
  });
  // 900 is above the width under which GanttTable drops its date columns, so all four columns are
  // there. The size is set before the first update, because the layout is measured while filling.
  widget.setStyle({ width: '900px', height: '400px' });
  widget.ensureRuntimeInit();
  await widget.update(null, plan(count));
  return widget;
}

const boxes = (selector: string) =>
  [...host.querySelectorAll(selector)].map((element) => element.getBoundingClientRect());

test.each([5, 6, 60])(
  'the rows of %i tasks stand beside their bars, also on a small canvas and while scrolling',
  async (count) => {
    const widget = await openPlan(count);
    // A bar has to lie in the middle of its row: the space above it equals the space below it. As
    // the numbers of rows and bars must match too, a row without a bar also fails.
    const expectRows = () => {
      const rows = boxes('.gantt-table tr');
      const bars = boxes('rect.bar');
      expect(rows.length).toBe(bars.length);
      rows.forEach((row, place) => {
        const bar = bars[place]!;
        expect(bar.top - row.top).toBeCloseTo(row.bottom - bar.bottom, 1);
      });
    };
    expectRows();
    // Halves the rectangles on the screen but not sizes such as offsetHeight, so a mix of the two
    // kinds of measure would show as a shift.
    host.style.cssText = 'transform: scale(0.5); transform-origin: 0 0';
    const scroller = widget.controlEl.el.firstElementChild!;
    // Far more than there is to scroll. The browser stops at the end, which has to bring the last
    // task into view.
    scroller.scrollTop = 1e6;
    // Scroll events come with the next frame, so the rows are compared after it.
    await new Promise(requestAnimationFrame);
    expectRows();
    expect(host.querySelector('tr:last-child')!.textContent).toContain(`Task ${count - 1}`);
    const [body] = boxes('.gantt-table > .body');
    expect(body!.bottom).toBeLessThanOrEqual(scroller.getBoundingClientRect().bottom + 1);
  },
);

test('long names of tasks leave the dates their room', async () => {
  const widget = await openPlan(3);
  const { columns, data } = plan(3);
  await widget.update(null, { columns, data: data.map((row) => row.with(0, '把旧仓库的全部货架搬到新仓库')) });
  const cells = [...host.querySelectorAll<HTMLElement>('tbody > tr:first-child .cell')];
  // The first cell is the task, and it alone is cut off. Both dates and the progress fit.
  expect(cells.map(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)).toEqual([true, false, false, false]);
  widget.destroy();
});

test('a plan that opens in a hidden place has its columns and begins at its first task', async () => {
  // Hidden before the widget opens, so its first fill finds no width to measure. The columns have
  // to be right once the place is shown.
  host.style.display = 'none';
  const widget = await openPlan(30);
  host.style.display = '';
  await vi.waitUntil(() => boxes('rect.bar').length > 0);
  const columns = boxes('.gantt-table .column').map(({ width }) => width);
  expect(Math.min(...columns)).toBeGreaterThan(30);
  expect(boxes('tbody > tr:first-child td').map(({ width }) => Math.round(width))).toEqual(columns.map(Math.round));
  const [table, bar] = [boxes('.gantt-table')[0]!, boxes('rect.bar')[0]!];
  // A day is 38 pixels wide here, so the first bar starts one day to the right of the table and is
  // not covered by it.
  expect(bar.left - table.right).toBeCloseTo(38, 0);
  widget.destroy();
});

test('table and bars follow the theme, and one colour of the author takes the place of the stripes', async () => {
  host.style.pointerEvents = 'none'; // a row has another ground where the tests before have left the pointer
  const _themeRuntime = new DashboardThemeRuntime(createDefaultVisualTheme());
  // The cell colour of the author is the ground of the rows, as the last check shows, and not the
  // colour of their text.
  const widget = await openPlan(4, {
    _themeRuntime,
    chartConfig: { table: { cell: { color: 'rgb(1, 2, 3)' } } } as never,
  });
  const styleOf = (selector: string, property: string) =>
    getComputedStyle(host.querySelector(selector)!).getPropertyValue(property);
  // A function, because the styles have to be read again after the change of theme.
  const looks = () => [
    styleOf('.bar-progress', 'fill'),
    styleOf('.grid-row.even', 'fill'),
    styleOf('.gantt-table .cell', 'color'),
  ];
  const light = looks();
  const overrides = { table: { font: { underline: true } } };
  _themeRuntime.setVisualTheme({ ...createDefaultVisualTheme(), presetId: 'deep-sea', overrides });
  // Polls, as the new colours need not be there at once. All three have to differ from the first
  // theme.
  await expect.poll(() => looks().every((look, place) => look !== light[place])).toBe(true);
  expect(styleOf('.gantt-table .cell', 'text-decoration-line')).toBe('underline');
  await expect
    .poll(() => ['tr', 'tr.even'].map((row) => styleOf(row, 'background-color')))
    .toEqual(['rgb(1, 2, 3)', 'rgb(1, 2, 3)']);
  widget.destroy();
});

/**
 * Plays a drag by hand from the middle of an element. The release and the click carry the starting
 * point again, so the distance is told by the move alone. The click follows because a browser
 * sends one after a release, and the wait at the end lets work that was put off finish.
 */
const drag = async (element: Element, distance: number) => {
  const { left, top, width, height } = element.getBoundingClientRect();
  const at = { clientX: left + width / 2, clientY: top + height / 2, bubbles: true };
  element.dispatchEvent(new PointerEvent('pointerdown', at));
  document.dispatchEvent(new PointerEvent('pointermove', { ...at, clientX: at.clientX + distance }));
  document.dispatchEvent(new PointerEvent('pointerup', at));
  element.dispatchEvent(new MouseEvent('click', at));
  await new Promise((resolve) => setTimeout(resolve));
};

test('a bar tells its days, moves by whole days and takes its progress from a drag', async () => {
  const widget = await openPlan(3);
  const told: unknown[] = [];
  for (const name of ['click', 'date_change', 'progress_change']) {
    widget.on(name, (task: { name: string }, ...values: unknown[]) => told.push([name, task.name, ...values]));
  }
  const bar = page.elementLocator(host.querySelectorAll('.bar-wrapper')[1]!);
  await userEvent.click(bar);
  const popup = host.querySelector<HTMLElement>('.popup-wrapper')!;
  // The name and the dates are separate elements whose texts run together: Task 1 and 3月2日.
  expect([popup.textContent, getComputedStyle(popup).visibility]).toEqual(['Task 13月2日 - 3月3日', 'visible']);

  // 50 pixels are more than one day of 38 and less than two, and the bar settles on one day: 2
  // March becomes 3 March.
  await drag(host.querySelectorAll('rect.bar')[1]!, 50);
  expect(getComputedStyle(popup).visibility).toBe('hidden');
  // Far past the left end of the bar, where the progress has to stop at 0.
  await drag(host.querySelector('.handle.progress')!, -1000);
  await userEvent.click(bar);
  // The clicks that end the two drags are not told, only the real ones. The new end is the last
  // second of its day.
  expect(told).toEqual([
    ['click', 'Task 1'],
    ['date_change', 'Task 1', new Date(2026, 2, 3), new Date(2026, 2, 4, 23, 59, 59)],
    ['progress_change', 'Task 1', 0],
    ['click', 'Task 1'],
  ]);

  // The same data again takes back what was dragged, so the popup has the first dates.
  await widget.update(null, plan(3));
  await userEvent.click(host.querySelectorAll('.bar-wrapper')[1]!);
  expect(popup.textContent).toContain('3月2日 - 3月3日');
});

test('a task can wait for another one, and then never begins before it', async () => {
  host.style.cssText = 'width: 1200px; height: 300px; overflow: auto';
  // Stands without a table: nothing covers the chart, and the drawn rows and events go nowhere.
  const chart = new Gantt({ scroller: host, covered: () => 0, drawn() {}, trigger() {} });
  host.append(chart.el);
  const records = [
    { id: 'a', name: 'a', start: '2026-03-05', end: '2026-03-07' },
    { id: 'b', name: 'b', start: '2026-03-10', end: '2026-03-12', dependencies: 'a, gone' },
  ];
  chart.update(records, 'Day');
  const second = host.querySelectorAll('rect.bar')[1]!;
  const arrow = () => host.querySelector('.arrow > path')!.getAttribute('d');
  const [before, { left }] = [arrow(), second.getBoundingClientRect()];
  // Six days back would be 4 March, a day before the first task begins, so the bar stays where it
  // was.
  await drag(second, -6 * 38);
  expect(second.getBoundingClientRect().left).toBe(left);
  // Five days back is 5 March, the very start of the first task, which is still allowed.
  await drag(second, -5 * 38);
  expect(second.getBoundingClientRect().left).toBe(left - 5 * 38);
  expect(arrow()).not.toBe(before);
  chart.destroy();
});

test('a plan without tasks shows the days around today', async () => {
  await openPlan(0);
  expect(host.querySelector('.lower-text')).not.toBeNull();
  // The usual message for empty data must not appear: GanttTable answers false for lacksRows.
  expect(page.getByText('无数据').query()).toBeNull();
});
