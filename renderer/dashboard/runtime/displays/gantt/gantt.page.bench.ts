/*
 * Measures the Gantt widget with 1000 tasks in a live page: first the time from its data to a
 * laid-out picture, then the frame times while it scrolls. Both go through open(), which leaves a
 * new widget in the shared host, so whoever calls it has to destroy it.
 */
import { bench, figure } from '../../../../../e2e/kit/bench';
import { GanttTable } from './GanttTable';

const DAYS = 365;
const dayOf = (offset: number) => new Date(Date.UTC(2026, 0, 1 + offset)).toISOString().slice(0, 10);

const plan = {
  columns: ['project', 'task', 'start', 'end', 'progress'],
  data: Array.from({ length: 1000 }, (_, row) => {
    // Starts stay below offset 345 and a task ends at most 19 days later, so none leaves the year:
    // row 10 starts at 370 % 345 = 25 and ends at 25 + 3 + 10 = 38.
    const start = (row * 37) % (DAYS - 20);
    return [`Project ${row % 20}`, `Task ${row}`, dayOf(start), dayOf(start + 3 + (row % 17)), row % 101];
  }),
};

const host = document.createElement('div');
document.body.append(host);

async function open(): Promise<GanttTable> {
  const element = document.createElement('div');
  host.append(element);
  const widget = new GanttTable(element, {
    dimensions: ['project', 'task', 'start', 'end'],
    measures: ['progress'],
    option: { dataConfig: { data_id: 1 } },
    _entry: { type: 'GanttTable', dimensions: [3, -1], measures: [1, -1] },
  });
  widget.setStyle({ width: '1600px', height: '800px' });
  widget.ensureRuntimeInit();
  await widget.update(null, plan);
  // Reading the box forces the layout now, so that its cost falls into the measured run.
  element.getBoundingClientRect();
  return widget;
}

bench('1000 tasks on one year, from their rows to the first picture', {
  run: open,
  after: (widget) => widget.destroy(),
  goal: 'at most 50 ms',
});

const frame = () => new Promise<number>(requestAnimationFrame);

figure('the longest frame while 1000 tasks scroll by', {
  async measure() {
    const widget = await open();
    const scroller = widget.controlEl.el.firstElementChild!;
    await new Promise((resolve) => setTimeout(resolve, 1000));
    let last = await frame();
    const frames: number[] = [];
    for (let step = 0; step < 200; step++) {
      scroller.scrollBy(step % 2 ? 120 : 0, 150);
      const now = await frame();
      frames.push(now - last);
      last = now;
    }
    widget.destroy();
    // Place 100 of 200 sorted times is the upper median, which a few long frames hardly move.
    const usual = frames.toSorted((a, b) => a - b)[100]!;
    return `${Math.max(...frames).toFixed(0)} ms, the usual one ${usual.toFixed(0)} ms`;
  },
  goal: 'none is dropped',
});
