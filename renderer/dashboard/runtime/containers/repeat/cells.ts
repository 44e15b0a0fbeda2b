import { chartshow } from '../../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { fillErrorPanel } from '../../../../charts/core/frame/errorPanel';
import type { LMChart } from '../../../../charts/core/LMChart';
import type { GridCell } from '../../../../charts/types/shared/ValueChart';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import type { StyleRecord } from '../../../../widgets/base/styles';

/** A widget that can stand for one row of the grid. */
type CellWidget = LMChart & { _gridContainerRender?(cell: GridCell): void };

interface Cell {
  el: ElementWrapper;
  name: ElementWrapper;
  control: ElementWrapper;
  widget?: CellWidget | null;
  data?: GridCell;
  /** Whether it is in view, or will be soon. */
  isNear: boolean;
}

/** What a cell stands for. */
export interface CellContent {
  /** The value of its group. */
  name: string;
  data: GridCell;
}

export interface CellHost {
  /** The grid in which the cells stand. */
  readonly grid: HTMLElement;
  /** Makes the widget of a cell; nothing where no widget is to be repeated, null where there is no such type. */
  create(element: HTMLElement): LMChart | null | undefined;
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
    for (const { el, widget } of this.#cells.splice(contents.length)) {
      widget?.destroy();
      this.#view.unobserve(el.el);
      this.#byElement.delete(el.el);
      el.el.remove();
    }
    const hasNames = this.host.hasNames();
    contents.forEach(({ name, data }, place) => {
      const cell = this.#cells[place] ?? this.#add(place);
      cell.el.css(style);
      cell.name.innerText(name).attr('title', name).is_show(hasNames);
      cell.data = data;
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
        if (cell.isNear || this.#cells.length <= MOST_WIDGETS) this.#fill(cell, cell.data!);
        else this.#empty(cell);
      }
    });
  }

  #empty(cell: Cell): void {
    cell.widget?.destroy();
    cell.widget = undefined;
    cell.control.el.replaceChildren();
  }

  /** What goes wrong in one cell shows there, and leaves the others alone. */
  #fill(cell: Cell, data: GridCell): void {
    try {
      const isNew = cell.widget === undefined;
      if (isNew) {
        const place = h('div', 'cell_widget').el;
        cell.control.el.replaceChildren(place);
        cell.widget = this.host.create(place);
      }
      const { widget } = cell;
      if (!widget) return;
      if (!widget._gridContainerRender) throw new Error(chartshow.t('kongjianbunengfangruwangge'));
      widget._gridContainerRender(data);
      if (isNew) widget.ensureRuntimeInit();
    } catch (error) {
      console.error('[GridContainer]', error);
      cell.widget?.destroy();
      cell.widget = undefined;
      const panel = h('div', `${cssPrefix}-chart_error`);
      fillErrorPanel(panel, { description: error instanceof Error ? error.message : String(error) });
      cell.control.el.replaceChildren(panel.el);
    }
  }
}
