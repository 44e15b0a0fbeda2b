import { precision } from '../../../kernel/numbers';
import type { BoundField, DataBlock } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { createFormatter } from '../../core/data/format/format';
import { LibraryChart } from '../../core/LibraryChart';
import { setCustomTooltip } from '../../core/options/tooltip';
import { lettersFor } from './letters';

/** What a small widget gets of the grid that repeats it: the rows of the grid, its own among them, and its measures. */
export interface GridCell {
  childData: { data: DataBlock['data']; columns: readonly BoundField[] };
  realIndex: number;
  colIndexs: readonly number[];
}

/** One value, and all those beside it. */
export interface ShownValue {
  name: string;
  value: unknown;
  /** As its format has it; "-" where there is none. */
  text: string;
  /** Any number in the same format; one on a scale has the unit of the largest there. */
  format(value: number, largest?: number): string;
  values: readonly unknown[];
}

/** The number that reads "100%" in the format of a value, if it is a share. */
export const wholeOf = ({ format }: Pick<ShownValue, 'format'>): number | undefined =>
  [1, 100].find((whole) => /^100(\.0+)?\s*%$/.test(format(whole)));

/** Draws the first value of its measures, or in a grid those of its cell. */
export abstract class ValueChart extends LibraryChart {
  #cell: GridCell | null = null;
  /** The letters of the last option. */
  #letters?: ReturnType<typeof lettersFor>;

  /** A new value moves from the last one. */
  protected override get startsEmpty(): boolean {
    return false;
  }

  _gridContainerRender(cell: GridCell): void {
    this.#cell = cell;
    this.visableErrorTip(false);
    this.redraw();
  }

  /** A cell has its value from the grid, and no fields of its own. */
  override dataConfigErrorRender(): boolean {
    return this.#cell === null && super.dataConfigErrorRender();
  }

  /** The sizes of the letters in the room that the widget has. */
  protected fitLetters(): ReturnType<typeof lettersFor> {
    this.#letters = this.#currentLetters;
    return this.#letters;
  }

  get #currentLetters(): ReturnType<typeof lettersFor> {
    // The drawing knows its size, while a look at the page would make it lay out all that has just changed.
    const { drawing } = this;
    const { width, height } = drawing ? { width: drawing.getWidth(), height: drawing.getHeight() } : this.size;
    return lettersFor(Math.min(width, height));
  }

  override resize(): void {
    super.resize();
    const { value, arcs } = this.#currentLetters;
    const isOutgrown = this.#letters && (this.#letters.value !== value || this.#letters.arcs !== arcs);
    if (this.drawing && isOutgrown) this.redraw();
  }

  /** One for each measure. */
  protected shownValues(): ShownValue[] {
    if (!this.#cell) {
      const measures = this.dataConfig.columns ?? [];
      return measures.map((measure) => this.#describe(measure, this.dataHandler.getDataByColumn(measure.uuid), 0));
    }
    const { childData, realIndex, colIndexs } = this.#cell;
    return colIndexs.flatMap((position) => {
      const measure = childData.columns[position];
      // The value of the group stands before those of the measures.
      const values = childData.data.map((row) => row[position + 1]);
      return measure ? [this.#describe(measure, values, realIndex)] : [];
    });
  }

  /** The author's tooltip, else the name and the value. */
  protected setValueTooltip({ name, text }: ShownValue): void {
    const { chartOptions } = this;
    setCustomTooltip({ that: this });
    const formatter = `${escapeHtml(name)}: ${escapeHtml(text)}`;
    chartOptions.tooltip = { trigger: 'item', formatter: () => formatter, ...chartOptions.tooltip };
  }

  #describe(measure: BoundField, values: readonly unknown[], row: number): ShownValue {
    const value = values[row] ?? null;
    const field = this.dataHandler.shownField(measure);
    const write = (own: unknown, largest?: number) => String(createFormatter(field, largest)?.(own) ?? own);
    const text = value === null || value === '' ? '-' : write(value);
    const format = (own: number, largest?: number) => write(precision(own), largest);
    return { name: getColumnName(measure), value, text, format, values };
  }
}
