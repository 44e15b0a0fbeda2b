import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import { h } from '../../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import type { DataProxy } from '../../model/DataProxy';
import type { Sheet } from '../Sheet';
import { type ChartPicture, ChartsElement, type SheetChart } from './ChartsElement';
import { readGroup } from './groupData';
import { MoveAble } from './MoveAble';

type Charts = Record<string, SheetChart>;

const chartsOf = (data: DataProxy) => (data.charts ?? {}) as Charts;

/**
 * The charts over the cells of a workbook. They follow the records of their sheets, and stand in the page while their
 * sheet is shown. Their positions are those of the sheet: only the layer moves when it is scrolled.
 */
export class FloatingCharts {
  // The paper below is white in every theme.
  readonly layer = h('div', `${REPORT_PREFIX}-charts`).attr('data-theme', 'light');
  private readonly content = h('div', `${REPORT_PREFIX}-charts-content`);
  private readonly sheets = new Map<DataProxy, Map<string, ChartsElement>>();
  private readonly moveable: MoveAble;
  private selected: ChartsElement | undefined;

  constructor(private readonly sheet: Sheet) {
    this.layer.child(this.content);
    this.moveable = new MoveAble(sheet, ({ id, position }) =>
      this.write((charts) => ({ ...charts, [id]: { ...charts[id]!, position: { ...position } } })),
    );
    this.content.on('mousedown', (event) => {
      if (!this.sheet.isDesign) return;
      const chart = [...this.shown.values()].find(({ el }) => el.contains(event.target as Node));
      this.select(chart?.id);
      this.moveable.startMoving(event);
    });
    this.content.on('keydown', (event) => {
      const { selected } = this;
      if (selected && event.target === selected.el.el && ['Delete', 'Backspace'].includes(event.key)) {
        this.write(({ [selected.id]: _, ...others }) => others);
      }
    });
  }

  private get shown(): ReadonlyMap<string, ChartsElement> {
    return this.sheets.get(this.sheet.data) ?? new Map();
  }

  /** What the author does with the charts in front is a step of undo like any other. */
  private write(change: (charts: Charts) => Charts): void {
    const { data } = this.sheet;
    data.changeData(() => {
      data.charts = change(chartsOf(data));
    });
    this.follow();
  }

  /** Places a chart on a sheet: that in front, unless another is named. */
  place(record: SheetChart, id: string, isDesign = this.sheet.isDesign, sheetName = this.sheet.data.name): void {
    const data = this.dataOf(sheetName);
    data.charts = { ...data.charts, [id]: { ...record } };
    this.follow(data, isDesign);
  }

  private dataOf(sheetName: string): DataProxy {
    const { $parent, data } = this.sheet;
    return $parent.datas.find(({ name }) => name === sheetName) ?? data;
  }

  /** Brings the charts of a sheet in step with its records. */
  follow(data = this.sheet.data, isDesign = this.sheet.isDesign): void {
    const records = chartsOf(data);
    const charts = this.sheets.get(data) ?? new Map<string, ChartsElement>();
    for (const [id, chart] of charts) {
      const record = records[id];
      if (record?.chartOption === chart.record.chartOption && record.type === chart.record.type) continue;
      if (chart === this.selected) this.select(undefined);
      chart.destroy();
      charts.delete(id);
    }
    for (const [id, record] of Object.entries(records)) {
      const known = charts.get(id);
      if (known) known.moveTo(record.position);
      else charts.set(id, this.create(data, id, record, isDesign));
    }
    if (charts.size > 0) this.sheets.set(data, charts);
    else this.sheets.delete(data);
  }

  private create(data: DataProxy, id: string, record: SheetChart, isDesign: boolean): ChartsElement {
    const { $parent } = this.sheet;
    const template = ($parent as { _v2Config?: ReportV2Config | null })._v2Config;
    // The sheet may show a page of its rows.
    const whole = () => $parent.getSheetByName?.(data.name) ?? data;
    const chart = new ChartsElement(id, record, isDesign, () => readGroup(whole(), record.group, template));
    this.content.child(chart.el);
    chart.el.is_show(data === this.sheet.data);
    return chart;
  }

  /** The charts of a sheet as they are drawn now. */
  async getPictures(sheetName: string): Promise<ChartPicture[]> {
    const charts = [...(this.sheets.get(this.dataOf(sheetName))?.values() ?? [])];
    return (await Promise.all(charts.map((chart) => chart.picture()))).filter((picture) => picture !== undefined);
  }

  /** Another sheet is in front. */
  showSheet(shown: DataProxy): void {
    for (const [data, charts] of this.sheets) {
      for (const { el } of charts.values()) el.is_show(data === shown);
    }
  }

  scrollTo(x: number, y: number): void {
    if (this.sheets.size > 0) this.content.css('transform', `translate(${-x}px, ${-y}px)`);
  }

  /** After the sheet was enlarged. */
  sharpen(): void {
    for (const chart of this.shown.values()) chart.sharpen();
  }

  select(id: string | undefined): void {
    const chart = id === undefined ? undefined : this.shown.get(id);
    if (chart === this.selected) return;
    this.selected = chart;
    this.moveable.setTarget(chart);
    chart?.el.el.focus({ preventScroll: true });
  }

  getSelected(): ChartsElement | null {
    return this.selected ?? null;
  }

  dropSheet(data: DataProxy): void {
    for (const chart of this.sheets.get(data)?.values() ?? []) chart.destroy();
    this.sheets.delete(data);
  }

  clear(): void {
    this.select(undefined);
    for (const data of [...this.sheets.keys()]) this.dropSheet(data);
  }

  destroy(): void {
    this.clear();
    this.moveable.destroy();
  }
}
