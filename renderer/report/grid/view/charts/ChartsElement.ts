import { isEqual } from 'lodash';
import type { ChartOption } from '../../../../contracts/chartOption';
import { createDrawing, type Drawing, drawingsAtRest, sharpenDrawing } from '../../../../platform/drawing';
import { h } from '../../../../widgets/base/h';
import { displayText } from '../../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import { LmSelect } from '../../../../widgets/report/LmSelect';
import { type ChartChoice, chartOption, choicesOf } from './chartOption';
import { type GroupData, nameOfField } from './groupData';

export interface ChartPosition {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A chart as a sheet keeps it. */
export interface SheetChart {
  position: Partial<ChartPosition>;
  chartOption: ChartOption;
  /** The key of the data group that it shows. */
  group: string;
  /** "3-1": a pie; others have bars. */
  type: string;
}

/** A chart as it stands on its sheet, in sheet pixels. */
export interface ChartPicture {
  image: HTMLImageElement;
  x: number;
  y: number;
  width: number;
  height: number;
}

const SHARPNESS = 2;
const PIE = '3-1';
const POSITION: ChartPosition = { x: 20, y: 20, w: 480, h: 300 };
/** Around the drawing, and for the filter controls below it. */
const FRAME = 40;
const FILTER_HEIGHT = 35;
const WIDEST_FILTER = 150;
const NAME = `${REPORT_PREFIX}-chart`;

/** One chart over the cells of a sheet. */
export class ChartsElement {
  readonly el = h('div', `${NAME}s-main`);
  private readonly chartEl = h('div', `${NAME}-drawing`);
  position: ChartPosition;
  private drawing: Drawing | undefined;
  private filters: { destroy(): void }[] = [];
  private taken: Promise<unknown> | undefined;

  /** `data`: what the chart shows; in the designer its stored option is drawn as it is. */
  constructor(
    readonly id: string,
    readonly record: SheetChart,
    isDesign: boolean,
    data: () => GroupData | undefined,
  ) {
    this.position = { ...POSITION, ...record.position };
    this.el.attr({ id, tabindex: 0 }).child(this.chartEl);
    const group = isDesign ? undefined : data();
    this.place(group ? Object.keys(choicesOf(group)).length > 0 : false);
    if (isDesign || group) this.draw(group);
    else this.chartEl.addClass(`${NAME}-missing`).innerText(displayText('分组数据不存在'));
  }

  private draw(group: GroupData | undefined): void {
    const isPie = this.record.type === PIE;
    const optionFor = (choice?: ChartChoice) =>
      group ? chartOption(this.record.chartOption, isPie, group, choice) : this.record.chartOption;
    // The drawing takes its size from the page, where the element isn't yet.
    queueMicrotask(() => {
      if (!this.chartEl.el.isConnected) return;
      this.drawing = createDrawing(this.chartEl.el, {});
      this.drawing.setOption(optionFor());
    });
    if (group) this.addFilters(choicesOf(group), (choice) => this.drawing?.setOption(optionFor(choice), true));
  }

  /** One control for each field. They begin with all values chosen. */
  private addFilters(choices: Record<string, string[]>, changed: (choice: ChartChoice) => void): void {
    const fields = Object.keys(choices);
    if (fields.length === 0) return;
    const bar = h('div', `${NAME}-filters`);
    this.el.child(bar);
    const choice: Record<string, readonly string[]> = { ...choices };
    const width = Math.min(Math.ceil(this.position.w / fields.length), WIDEST_FILTER);
    this.filters = fields.map(
      (field) =>
        new LmSelect<string, 'multiple'>(bar.el, {
          mode: 'multiple',
          placeholder: nameOfField(field),
          label: nameOfField(field),
          options: choices[field]!.map((value) => ({ value, label: value })),
          value: choices[field]!,
          maxTagCount: 'responsive',
          size: 'small',
          style: { width: `${width}px` },
          onChange: (values: string[]) => {
            choice[field] = values;
            changed(choice);
          },
        }),
    );
  }

  private place(hasFilters = this.filters.length > 0): void {
    const { x, y, w, h: height } = this.position;
    this.el.offset({ left: x, top: y, width: w + FRAME, height: height + FRAME });
    this.chartEl.offset({ width: w, height: height - (hasFilters ? FILTER_HEIGHT : 0) });
  }

  moveTo(position: Partial<ChartPosition>): void {
    const next = { ...POSITION, ...position };
    if (isEqual(next, this.position)) return;
    this.position = next;
    this.place();
    this.drawing?.resize();
  }

  /** As finely as the sheet is shown now. */
  sharpen(): void {
    if (this.drawing) sharpenDrawing(this.drawing);
  }

  /** What is drawn now, for paper and files; nothing for a chart that shows no data. */
  picture(): Promise<ChartPicture | undefined> {
    const picture = this.takePicture();
    this.taken = Promise.allSettled([this.taken, picture]);
    return picture;
  }

  private async takePicture(): Promise<ChartPicture | undefined> {
    const { drawing } = this;
    if (!drawing) return undefined;
    await drawingsAtRest([drawing]);
    const [width, height] = [drawing.getWidth(), drawing.getHeight()];
    const image = new Image(width, height);
    image.src = drawing.getDataURL({ type: 'png', pixelRatio: SHARPNESS, backgroundColor: '#ffffff' });
    await image.decode();
    return { image, x: this.position.x + FRAME / 2, y: this.position.y + FRAME / 2, width, height };
  }

  /** A picture that is being taken is still finished. */
  destroy(): void {
    for (const filter of this.filters) filter.destroy();
    this.el.el.remove();
    const dispose = () => this.drawing?.dispose();
    if (this.taken) void this.taken.then(dispose);
    else dispose();
  }
}
