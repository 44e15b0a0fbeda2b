import { type Drawing, marksOfDrawing, type PointEvent, type SeriesMarks } from '../../../platform/drawing';
import { listen } from '../../../widgets/base/events';
import { chartshow } from '../base/chartshow';
import { getColumnName } from '../base/texts';
import { heardOnly } from '../frame/figures';
import { nameWithoutRow } from '../options/encodings/points';
import { pointTo } from './highlight';
import type { ClickHost } from './host';

/** By how many marks, and by how many series, a key moves the choice. */
const MOVES: Record<string, [marks: number, series: number] | undefined> = {
  ArrowRight: [1, 0],
  ArrowLeft: [-1, 0],
  ArrowDown: [0, 1],
  ArrowUp: [0, -1],
  Home: [Number.NEGATIVE_INFINITY, 0],
  End: [Number.POSITIVE_INFINITY, 0],
};

const within = (place: number, count: number) => Math.max(0, Math.min(place, count - 1));

/** Lets the keyboard choose a mark of a drawing and press it. Who hears the page is told which one is chosen. */
export class MarkKeys {
  readonly #voice = heardOnly().attr('aria-live', 'assertive').el;
  #series = 0;
  /** -1 before the first choice. */
  #mark = -1;
  #shown: PointEvent | null = null;

  constructor(private readonly host: ClickHost) {
    const box = host.controlEl.el;
    listen(box, 'keydown', (event) => this.#press(event));
    listen(box, 'blur', () => this.#hide());
  }

  /** Whether the drawing takes the focus; asked anew with every picture. */
  update(isOn: boolean): void {
    const box = this.host.controlEl.el;
    this.#shown = null;
    if (isOn) {
      box.role = 'application'; // readers of the page leave the keys to it
      box.tabIndex = 0;
      box.ariaDescription = chartshow.t('fangxiangjianxuanze');
      if (!this.#voice.isConnected) box.parentElement!.append(this.#voice);
    } else if (box.tabIndex === 0) {
      box.removeAttribute('tabindex');
      box.ariaDescription = null;
      this.#voice.remove();
    }
  }

  get #drawing(): Drawing | null {
    const { chart } = this.host;
    return chart && 'dispatchAction' in chart ? chart : null;
  }

  #press(event: KeyboardEvent): void {
    const box = this.host.controlEl.el;
    if (event.target !== box || box.tabIndex !== 0 || !this.#drawing) return;
    const move = MOVES[event.key];
    const isPress = event.key === 'Enter' || event.key === ' ';
    if (!move && !isPress) return;
    event.preventDefault();
    event.stopPropagation();
    const all = marksOfDrawing(this.#drawing);
    if (move) this.#move(all, move);
    const point = all[this.#series]?.pointAt(this.#mark);
    if (isPress && this.#mark >= 0 && point) this.host.onPointClick(this.#asPressed(point));
  }

  /** Where only the labels of an axis answer, the mark stands for its label. */
  #asPressed(point: PointEvent): PointEvent {
    const isLabel = !this.host._clickEvents.some(({ position }) => Number(position) !== 2);
    return isLabel && this.host._clickEvents.length > 0
      ? { ...point, componentType: 'xAxis', value: point.name }
      : point;
  }

  #move(all: readonly SeriesMarks[], [marks, series]: [number, number]): void {
    if (all.length === 0) return;
    const isFirst = this.#mark < 0;
    // Of a single series, all four keys lead through its marks.
    const step = all.length === 1 ? marks || series : marks;
    this.#series = within(this.#series + (isFirst || all.length === 1 ? 0 : series), all.length);
    const { count, pointAt } = all[this.#series]!;
    this.#mark = within(isFirst && Math.abs(step) <= 1 ? 0 : this.#mark + step, count);
    this.#show(pointAt(this.#mark));
  }

  #show(point: PointEvent): void {
    this.#hide();
    this.#shown = point;
    pointTo(this.#drawing!, this.host.chartOptions, point);
    this.#voice.textContent = this.#textOf(point);
  }

  #hide(): void {
    const { seriesIndex, dataIndex } = this.#shown ?? {};
    if (this.#shown && !this.#drawing?.isDisposed()) {
      for (const type of ['downplay', 'hideTip']) this.#drawing?.dispatchAction({ type, seriesIndex, dataIndex });
    }
    this.#shown = null;
  }

  /** The names and values of the row behind a mark, as they are written on the page. */
  #textOf(point: PointEvent): string {
    const { dataHandler } = this.host;
    const row = this.host.rowOf(point);
    if (row === undefined) return nameWithoutRow(point) ?? point.name;
    const textOf = (uuid: string) => dataHandler.getFormatDataByColumn(uuid)[row] ?? '';
    const measures = dataHandler.bindMeasures.map((measure) => ({ name: getColumnName(measure), uuid: measure.uuid }));
    const own = measures.filter(({ name }) => name === point.seriesName);
    return [
      ...dataHandler.renderIndexs.map(({ uuid }) => textOf(uuid)),
      ...(own.length > 0 ? own : measures).map(({ name, uuid }) => `${name} ${textOf(uuid)}`),
    ].join(', ');
  }
}
