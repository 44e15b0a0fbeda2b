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
}

/** The cells of one page. Each keeps its widget when it gets another row, so that pages can turn for weeks. */
export class Cells {
  readonly #cells: Cell[] = [];

  constructor(private readonly host: CellHost) {}

  show(contents: readonly CellContent[], style: StyleRecord): void {
    for (const { el, widget } of this.#cells.splice(contents.length)) {
      widget?.destroy();
      el.el.remove();
    }
    contents.forEach((content, place) => {
      const cell = this.#cells[place] ?? this.#add(place);
      cell.el.css(style);
      cell.name.innerText(content.name).attr('title', content.name).is_show(this.host.hasNames());
      this.#fill(cell, content.data);
    });
  }

  clear(): void {
    this.show([], {});
  }

  #add(place: number): Cell {
    const cell = {
      el: h('div', 'cell'),
      name: h('div', 'cell_name'),
      control: h('div', `cell_control cell_control${place}`),
    };
    h(this.host.grid).child(cell.el.children(cell.name, cell.control));
    this.#cells.push(cell);
    return cell;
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
