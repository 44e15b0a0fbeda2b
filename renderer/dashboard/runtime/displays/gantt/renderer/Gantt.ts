/*
 * Draws a plan as SVG bars, arrows and a time header inside a scroller that belongs to the host,
 * and keeps only the part near the view in the DOM. update() prepares the tasks and the time
 * scale, then fit() compares the view with what is drawn and redraws when the view has left it;
 * scrolling calls fit() again. Positions come from the scale, and drags go back through it into
 * dates. The task objects are shared by bars, links and events, so a change to one is seen by all
 * of them. Selection and dragging share a flag that keeps the end of a drag from opening a popup.
 */
import './gantt.css';
import { makeSVG } from '../../../../../platform/output/watermarkTile';
import { listen, type Release } from '../../../../../widgets/base/events';
import { h } from '../../../../../widgets/base/h';
import { clickOutside } from '../../../../../widgets/base/outside';
import { scaleOf } from '../../../../../widgets/base/scale';
import { followDrags } from './drag';
import { TaskBar } from './draw';
import { arrowPath, barOf, HEADER_HEIGHT, ROW_HEIGHT } from './geometry';
import { Popup, type Viewport } from './popup';
import { TimeHeader } from './TimeHeader';
import { TimeScale, type ViewMode } from './TimeScale';
import { prepareTasks, type Task, type TaskRecord } from './tasks';
import { dateOf, startOfDay, wallTimeOf } from './time';

/**
 * The values that go with each event. The end in date_change lies one second before the bar's
 * right edge.
 */
export interface GanttEvents {
  click: [task: Task];
  date_change: [task: Task, start: Date, end: Date];
  progress_change: [task: Task, progress: number];
}

export interface GanttHost {
  /** What scrolls, in both directions. */
  readonly scroller: HTMLElement;
  /** How much of its width something else covers, on the left. */
  covered(): number;
  /** These rows are drawn now. */
  drawn(first: number, end: number): void;
  trigger<Name extends keyof GanttEvents>(name: Name, ...values: GanttEvents[Name]): void;
}

/** The rows and the stretch of time that are drawn. */
interface Drawn {
  /**
   * Rows run from first up to, but without, end; from and to are pixels of the chart's body.
   */
  first: number;
  end: number;
  from: number;
  to: number;
}

/** One task waits for another. */
interface Link {
  from: Task;
  to: Task;
}

const SECOND = 1000;
/** Rows that are drawn above those in view, and as many below them. */
const SPARE_ROWS = 6;

/**
 * An empty stretch, so that the next fit() finds its columns missing and draws anew. It is shared,
 * so #drawn is replaced as a whole and not changed in place.
 */
const NOTHING: Drawn = { first: 0, end: 0, from: 0, to: 0 };

/** Draws tasks as bars on a time line: what is in view, and a little more. */
export class Gantt {
  readonly el = h('div', 'gantt-container').el;
  readonly #header = new TimeHeader();
  readonly #body = makeSVG('svg', { class: 'gantt_body' });
  /**
   * The order matters: the constructor appends the layers as they stand here, and SVG paints later
   * ones over earlier ones, so bars cover arrows, and arrows cover the grid.
   */
  readonly #layers = {
    grid: makeSVG('g', { class: 'grid' }),
    ticks: makeSVG('g', { class: 'ticks' }),
    arrow: makeSVG('g', { class: 'arrow' }),
    bar: makeSVG('g', { class: 'bar' }),
  };
  readonly #popup = new Popup();
  readonly #releases: Release[];
  #tasks: Task[] = [];
  #links: Link[] = [];
  /**
   * Missing until the first update(); fit() does nothing before that. Bars exist only once it is
   * set, which is why the code that handles them may rely on it.
   */
  #scale?: TimeScale;
  #today = 0;
  #width = 0;
  #drawn = NOTHING;
  /** The bar whose popup is open. */
  #selected?: TaskBar;
  /** Those in the drawn rows, by row. */
  readonly #bars = new Map<number, TaskBar>();
  /** Set until the chart has been laid out, and could scroll to the first task. */
  #isNew = true;
  /** A drag ends with a click, which means nothing. */
  #wasDragged = false;

  constructor(private readonly host: GanttHost) {
    this.#body.append(...Object.values(this.#layers));
    const body = h('div', 'body_wrapper').child(this.#body);
    h(this.el).children(h('div', 'header_wrapper header').child(this.#header.el), body, this.#popup.el);
    // The listeners sit on the body and look up the bar from the event's target, because bars come
    // and go while the reader scrolls. destroy() has to release them all, as the scroller isn't
    // the chart's own.
    this.#releases = [
      listen(host.scroller, 'scroll', () => this.fit(), { passive: true }),
      listen(body.el, 'focusin', ({ target }) => this.#select(this.#barAt(target))),
      listen(body.el, 'click', ({ target }) => this.#clicked(this.#barAt(target))),
      listen(body.el, 'focusout', () => this.#unselect()),
      clickOutside(body.el, () => this.#unselect()),
      listen(body.el, 'pointerover', ({ target }) => this.#barAt(target)?.addHandles()),
      followDrags(body.el, {
        barOf: (element) => this.#barAt(element),
        scale: () => scaleOf(this.el),
        snap: (distance) => this.#scale?.snap(distance) ?? 0,
        // A bar can't become narrower than one column, nor start left of the tasks it waits for.
        allows: (bar, { x, width }) => width >= this.#scale!.columnWidth && x >= this.#earliest(bar.task),
        dragging: () => {
          this.#wasDragged = true;
          this.#unselect();
        },
        moved: () => this.#drawArrows(),
        changed: (bar, doneWidth) => this.#changed(bar, doneWidth),
      }),
    ];
  }

  /** Takes new tasks, or another way to look at them. The reader stays at the same time of the plan, as far as it has it. */
  update(records: readonly TaskRecord[], mode: ViewMode): void {
    const { scroller } = this.host;
    const old = this.#scale;
    // The time at the left edge has to be read with the old scale, and the selected id before
    // #clear() drops the selection.
    const shown = old?.timeOf(scroller.scrollLeft);
    const selected = this.#selected?.task.id;
    this.#tasks = prepareTasks(records);
    this.#links = linksOf(this.#tasks);
    this.#today = startOfDay(wallTimeOf(new Date()));
    this.#scale = new TimeScale(mode, this.#tasks, this.#today);
    // Cleared even if the width stays the same: fit() clears only on a new width, and would
    // otherwise keep bars of the old tasks.
    this.#clear();
    this.fit();
    const { width } = this.#scale;
    // The place is kept only within one view mode, and only if that time still lies on the new
    // scale; -1 stands for all other cases and leads to the start of the plan.
    const x = shown === undefined || old?.mode !== mode ? -1 : this.#scale.xOf(shown);
    if (x >= 0 && x <= width && !this.#isNew) scroller.scrollLeft = x;
    else this.#scrollToStart();
    // A timed refresh doesn't take away what somebody is reading.
    this.#select([...this.#bars.values()].find(({ task }) => task.id === selected));
  }

  /** Draws what has come into view. */
  fit(): void {
    const { scroller } = this.host;
    // A hidden scroller has no width. Nothing is drawn then, and #isNew stays set, so the first
    // fit() with a width also scrolls to the start.
    if (!this.#scale || scroller.clientWidth === 0) return;
    // A short plan is stretched to fill the free space. The stripes and rules are as long as this
    // width, so a change of it throws away everything drawn.
    const width = Math.max(this.#scale.width, scroller.clientWidth - this.host.covered());
    if (width !== this.#width) {
      this.#width = width;
      for (const svg of [this.#header.el, this.#body]) svg.setAttribute('width', String(width));
      this.#clear();
    }
    const { left, right, top, bottom } = this.#view;
    this.#header.pin(left, width);
    const count = this.#tasks.length;
    const first = Math.max(0, Math.floor(top / ROW_HEIGHT));
    const end = Math.min(count, Math.ceil(bottom / ROW_HEIGHT));
    const { from, to, ...rows } = this.#drawn;
    // The right side is compared with the chart's width as well, since to is cut off there and
    // could not reach a view that extends beyond it.
    const hasColumns = from <= left && to >= Math.min(right, width);
    if (hasColumns && rows.first <= first && rows.end >= end) return;
    // Half a view is added on each side: a view from 1000 to 2000 draws 500 to 2500. Together with
    // the spare rows this lets most small scrolls end at the return above.
    const more = (right - left) / 2;
    this.#draw({
      // A few at a time, or fast readers would see the plan halt.
      first: Math.max(0, first - SPARE_ROWS),
      end: Math.min(count, end + SPARE_ROWS),
      from: hasColumns ? from : Math.max(0, left - more),
      to: hasColumns ? to : Math.min(width, right + more),
    });
    // Pinned again, because new columns bring new header labels, which stand at their unpinned
    // places.
    this.#header.pin(left, width);
    if (this.#isNew) this.#scrollToStart();
  }

  destroy(): void {
    for (const release of this.#releases) release();
    this.el.remove();
  }

  /** What is in view, in the pixels of the chart's body. */
  get #view(): Viewport {
    const { scrollLeft: left, scrollTop: top, clientWidth, clientHeight } = this.host.scroller;
    // With scrollLeft 500, a client width of 1600 and 300 covered, the view runs from 500 to 1800.
    // The header takes its height from the bottom in the same way.
    return { left, right: left + clientWidth - this.host.covered(), top, bottom: top + clientHeight - HEADER_HEIGHT };
  }

  /** One column before the first task. */
  #scrollToStart(): void {
    const { scroller } = this.host;
    if (scroller.clientWidth === 0 || !this.#scale) return;
    if (this.#isNew) this.#grow();
    // Must be reset before the fit() below, which would otherwise call this method again without
    // end.
    this.#isNew = false;
    const first = this.#tasks.reduce((earliest, { start }) => Math.min(earliest, start), Number.POSITIVE_INFINITY);
    // Without tasks the minimum stays infinite, and today takes its place.
    const x = this.#scale.xOf(Number.isFinite(first) ? first : this.#today) - this.#scale.columnWidth;
    scroller.scrollLeft = Math.max(0, x);
    this.fit();
  }

  /** The bars of a new plan grow to their length; later ones are just there. */
  #grow(): void {
    const { classList } = this.el;
    classList.add('gantt-growing');
    // The event bubbles up from the bars, so the first animation to end takes the class away, and
    // bars drawn later appear at full length.
    this.el.addEventListener('animationend', () => classList.remove('gantt-growing'), { once: true });
  }

  #clear(): void {
    // Comes first, while the selected bar is still known. The height below needs the new tasks, so
    // update() sets them before it clears.
    this.#unselect();
    this.#drawn = NOTHING;
    this.#bars.clear();
    for (const layer of Object.values(this.#layers)) layer.replaceChildren();
    this.#body.setAttribute('height', String(this.#tasks.length * ROW_HEIGHT));
  }

  #draw(next: Drawn): void {
    const last = this.#drawn;
    // Set before the drawing starts, as the methods below read their range from it. Rows come
    // before arrows, which take their ends from the bars that exist.
    this.#drawn = next;
    if (last.from !== next.from || last.to !== next.to) this.#drawColumns();
    this.#drawRows();
    this.#drawArrows();
    this.host.drawn(next.first, next.end);
  }

  #drawColumns(): void {
    const { ticks } = this.#layers;
    const columns = this.#scale!.columnsBetween(this.#drawn.from, this.#drawn.to);
    const height = this.#tasks.length * ROW_HEIGHT;
    // All lines of a kind form one path, which keeps the number of elements small however many
    // columns there are.
    const linesOf = (isThick: boolean) =>
      columns
        .filter((column) => column.isThick === isThick)
        .map(({ x }) => `M${x},0v${height}`)
        .join('');
    ticks.replaceChildren(
      makeSVG('path', { class: 'tick', d: linesOf(false) }),
      makeSVG('path', { class: 'tick thick', d: linesOf(true) }),
    );
    // Columns of the Day mode begin at midnight, as #today does, so equal times find the column.
    // It is prepended to lie beneath the lines.
    const today = this.#scale!.mode === 'Day' ? columns.find(({ time }) => time === this.#today) : undefined;
    if (today) ticks.prepend(makeSVG('rect', { class: 'today-highlight', x: today.x, width: today.width, height }));
    this.#header.show(this.#scale!, columns);
  }

  #drawRows(): void {
    const { grid, bar: layer } = this.#layers;
    const { first, end } = this.#drawn;
    for (const [row, bar] of this.#bars) {
      if (row >= first && row < end) continue;
      bar.el.remove();
      this.#bars.delete(row);
    }
    // Read once for all new bars rather than for each, since computing the style again after every
    // insertion would be slow.
    const font = this.#font;
    for (let row = first; row < end; row++) {
      if (this.#bars.has(row)) continue;
      const bar = new TaskBar(this.#tasks[row]!, font);
      bar.place(this.#spanOf(bar.task));
      this.#bars.set(row, bar);
      // Rows are visited in ascending order and those outside the range are gone, so a row's place
      // among the children is row - first. If rows 14 to 41 are kept and the range now starts at
      // 10, rows 10 to 13 go in at places 0 to 3.
      layer.insertBefore(bar.el, layer.children[row - first] ?? null);
    }
    grid.replaceChildren(...this.#stripes());
  }

  /** The grounds of the drawn rows and the rules between them, all of a kind in one piece. */
  #stripes(): SVGElement[] {
    const { first, end } = this.#drawn;
    // These are row numbers of the whole plan, not of the drawn piece, so a row keeps its stripe
    // while the range moves. Rows 4 to 6 get four rules, at the tops of 4, 5, 6 and 7.
    const rows = Array.from({ length: end - first }, (_, place) => first + place);
    const groundOf = (row: number) => `M0,${row * ROW_HEIGHT}h${this.#width}v${ROW_HEIGHT}h${-this.#width}z`;
    const grounds = (rest: number) =>
      rows
        .filter((row) => row % 2 === rest)
        .map(groundOf)
        .join('');
    const rules = [first, ...rows.map((row) => row + 1)].map((row) => `M0,${row * ROW_HEIGHT}h${this.#width}`);
    return [
      makeSVG('path', { class: 'grid-row', d: grounds(0) }),
      makeSVG('path', { class: 'grid-row even', d: grounds(1) }),
      makeSVG('path', { class: 'row-line', d: rules.join('') }),
    ];
  }

  #spanOf({ start, end }: Pick<Task, 'start' | 'end'>) {
    const x = this.#scale!.xOf(start);
    return { x, width: this.#scale!.xOf(end) - x };
  }

  #drawArrows(): void {
    const { first, end } = this.#drawn;
    // A link counts if the rows it spans touch the drawn ones. With rows 14 to 45 drawn, an arrow
    // from row 2 to row 80 is drawn although neither of its bars exists.
    const inView = this.#links.filter(
      ({ from, to }) => Math.min(from.index, to.index) < end && Math.max(from.index, to.index) >= first,
    );
    // An existing bar tells its own box; for any other the box is worked out from the task's
    // dates.
    const boxOf = (task: Task) => this.#bars.get(task.index)?.box ?? barOf(this.#spanOf(task), task.index);
    this.#layers.arrow.replaceChildren(
      ...inView.map(({ from, to }) =>
        makeSVG('path', { 'data-from': from.id, 'data-to': to.id, d: arrowPath(boxOf(from), boxOf(to)) }),
      ),
    );
  }

  get #font(): string {
    return getComputedStyle(this.#body).font;
  }

  #barAt(element: EventTarget | null): TaskBar | undefined {
    const wrapper = (element as Element | null)?.closest('.bar-wrapper');
    return wrapper ? [...this.#bars.values()].find(({ el }) => el === wrapper) : undefined;
  }

  /** No task begins before those that it waits for. */
  #earliest({ id }: Task): number {
    // Compares with where the others start, not where they end: with two of them starting at 76
    // and 190, the task may begin at 190. A task that waits for none is held only by the chart's
    // left edge.
    const before = this.#links.filter(({ to }) => to.id === id).map(({ from }) => this.#spanOf(from).x);
    return Math.max(0, ...before);
  }

  #clicked(bar: TaskBar | undefined): void {
    if (this.#wasDragged) return;
    this.#select(bar);
    if (bar) this.host.trigger('click', bar.task);
  }

  #select(bar: TaskBar | undefined): void {
    // At most one bar is active. Passing no bar therefore just closes the popup, as a click beside
    // the bars does.
    this.#unselect();
    if (!bar || this.#wasDragged) return;
    this.#selected = bar;
    bar.el.classList.add('active');
    this.#popup.show(bar.task, bar.box, this.#view);
  }

  #unselect(): void {
    this.#selected?.el.classList.remove('active');
    this.#selected = undefined;
    this.#popup.hide();
  }

  #changed(bar: TaskBar, doneWidth?: number): void {
    const { task, span } = bar;
    // The click of this very drag comes first.
    setTimeout(() => {
      this.#wasDragged = false;
    });
    if (doneWidth !== undefined) {
      // A finished part of 57 pixels in a bar of 190 gives 30 percent; a bar without width gives 0
      // instead of a division by zero.
      task.progress = span.width > 0 ? (doneWidth / span.width) * 100 : 0;
      bar.place(span);
      this.host.trigger('progress_change', task, task.progress);
      return;
    }
    const [start, end] = [span.x, span.x + span.width].map((x) => this.#scale!.timeOf(x)) as [number, number];
    // A bar that was put back where it was sends no event.
    if (start === task.start && end === task.end) return;
    // Written into the shared task, so arrows and bars that are drawn again later use the new
    // dates. The range of the scale stays as it is until the next update().
    Object.assign(task, { start, end });
    this.host.trigger('date_change', task, dateOf(start), dateOf(end - SECOND));
  }
}

/** Each task with those that wait for it. */
function linksOf(tasks: readonly Task[]): Link[] {
  // An id that no task has yields no link. If two tasks had the same id, the later one would stand
  // for it.
  const byId = new Map(tasks.map((task) => [task.id, task]));
  return tasks.flatMap((to) =>
    to.dependencies.flatMap((id) => {
      const from = byId.get(id);
      return from ? [{ from, to }] : [];
    }),
  );
}
