import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { fillErrorPanel } from '../../../../charts/core/frame/errorPanel';
import type { LMChart } from '../../../../charts/core/LMChart';
import type { DataBlock } from '../../../../contracts/widget';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import type { StyleRecord } from '../../../../widgets/base/styles';

interface Cell {
  el: ElementWrapper;
  name: ElementWrapper;
  control: ElementWrapper;
  widgets?: LMChart[];
  content?: CellContent;
  /** Whether it is in view, or will be soon. */
  isNear: boolean;
}

/** What a cell stands for. */
export interface CellContent {
  /** The value of its group. */
  name: string;
  /** Its row among those that the grid draws. */
  realIndex: number;
  /** The rows of the dataset behind it. */
  rows(): DataBlock;
}

export interface CellHost {
  /** The grid in which the cells stand. */
  readonly grid: HTMLElement;
  /** Makes the widgets of a cell. */
  create(cell: HTMLElement): LMChart[];
  /** Gives a widget what its cell stands for. */
  fill(widget: LMChart, content: CellContent): void;
  /** Whether cells are headed by the names of their groups. */
  hasNames(): boolean;
  /** Draws in the colours of the grid's theme. */
  themed(draw: () => void): void;
}

/** Of a longer grid only the widgets near the view exist: hundreds of charts would make the page halt. */
const MOST_WIDGETS = 60;
/** How far from the view widgets are made, in pixels. */
const NEAR = 100;

/** The cells of one page. Each keeps its widget when it gets another row, so that pages can turn for weeks. */
export class Cells {
  readonly #cells: Cell[] = [];
  readonly #byElement = new Map<Element, Cell>();
  readonly #view: IntersectionObserver;

  constructor(private readonly host: CellHost) {
    this.#view = new IntersectionObserver((changes) => this.#scrolled(changes), {
      root: host.grid,
      rootMargin: `${NEAR}px 0px`,
    });
  }

  show(contents: readonly CellContent[], style: StyleRecord): void {
    for (const cell of this.#cells.splice(contents.length)) {
      const { el } = cell.el;
      this.#empty(cell);
      this.#view.unobserve(el);
      this.#byElement.delete(el);
      el.remove();
    }
    const hasNames = this.host.hasNames();
    contents.forEach((content, place) => {
      const { name } = content;
      const cell = this.#cells[place] ?? this.#add(place);
      cell.el.css(style);
      cell.name.innerText(name).attr('title', name).is_show(hasNames);
      cell.content = content;
    });
    this.#draw(this.#cells);
  }

  clear(): void {
    this.show([], {});
    this.#view.disconnect();
  }

  #add(place: number): Cell {
    const cell: Cell = {
      el: h('div', 'cell'),
      name: h('div', 'cell_name'),
      control: h('div', `cell_control cell_control${place}`),
      isNear: false,
    };
    h(this.host.grid).child(cell.el.children(cell.name, cell.control));
    this.#cells.push(cell);
    this.#byElement.set(cell.el.el, cell);
    this.#view.observe(cell.el.el);
    return cell;
  }

  #scrolled(changes: readonly IntersectionObserverEntry[]): void {
    const moved = changes.flatMap(({ target, isIntersecting }) => {
      const cell = this.#byElement.get(target);
      if (cell) cell.isNear = isIntersecting;
      return cell ?? [];
    });
    if (this.#cells.length > MOST_WIDGETS) this.#draw(moved);
  }

  #draw(cells: readonly Cell[]): void {
    this.host.themed(() => {
      for (const cell of cells) {
        if (cell.isNear || this.#cells.length <= MOST_WIDGETS) this.#fill(cell, cell.content!);
        else this.#empty(cell);
      }
    });
  }

  #empty(cell: Cell): void {
    for (const widget of cell.widgets ?? []) widget.destroy();
    cell.widgets = undefined;
    cell.control.el.replaceChildren();
  }

  /** What goes wrong in one cell shows there, and leaves the others alone. */
  #fill(cell: Cell, content: CellContent): void {
    try {
      const isNew = cell.widgets === undefined;
      if (isNew) cell.control.el.replaceChildren();
      cell.widgets ??= this.host.create(cell.control.el);
      for (const widget of cell.widgets) {
        this.host.fill(widget, content);
        if (isNew) widget.ensureRuntimeInit();
      }
    } catch (error) {
      console.error('[GridContainer]', error);
      this.#empty(cell);
      const panel = h('div', `${cssPrefix}-chart_error`);
      fillErrorPanel(panel, { description: error instanceof Error ? error.message : String(error) });
      cell.control.el.replaceChildren(panel.el);
    }
  }
}
