import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import { h } from '../../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../../widgets/report/dom';
import type { DataProxy } from '../../model/DataProxy';
import type { Sheet } from '../Sheet';
import { type ChartPicture, ChartsElement, type SheetChart } from './ChartsElement';
import { readGroup } from './groupData';
import { MoveAble } from './MoveAble';

/**
 * The charts over the cells of a workbook, by sheet. They stand in the page while their sheet is shown. Their positions
 * are those of the sheet: only the layer moves when it is scrolled.
 */
export class FloatingCharts {
  // The paper below is white in every theme.
  readonly layer = h('div', `${REPORT_PREFIX}-charts`).attr('data-theme', 'light');
  private readonly content = h('div', `${REPORT_PREFIX}-charts-content`);
  private readonly sheets = new Map<string, Map<string, ChartsElement>>();
  private readonly moveable: MoveAble;
  private selected: ChartsElement | undefined;

  constructor(private readonly sheet: Sheet) {
    this.layer.child(this.content);
    this.moveable = new MoveAble(sheet, () => this.changed());
    this.content.on('mousedown', (event) => {
      if (!this.sheet.isDesign) return;
      const chart = [...this.shown.values()].find(({ el }) => el.contains(event.target as Node));
      this.select(chart?.id);
      this.moveable.startMoving(event);
    });
    this.content.on('keydown', (event) => {
      if (this.selected && event.target === this.selected.el.el && ['Delete', 'Backspace'].includes(event.key)) {
        this.removeSelected();
      }
    });
  }

  private get shown(): ReadonlyMap<string, ChartsElement> {
    return this.sheets.get(this.sheet.data.name) ?? new Map();
  }

  /** Places a chart on a sheet: that in front, unless another is named. */
  place(
    record: SheetChart,
    id: string,
    isDesign = this.sheet.isDesign,
    sheetName = this.sheet.data.name,
  ): ChartsElement {
    const template = (this.sheet.$parent as { _v2Config?: ReportV2Config | null })._v2Config;
    const data = this.dataOf(sheetName);
    // There its group follows rows and columns that come and go.
    data.charts = { ...data.charts, [id]: { ...record } };
    const chart = new ChartsElement(id, record, isDesign, () => readGroup(data, record.group, template));
    const charts = this.sheets.get(sheetName) ?? new Map<string, ChartsElement>();
    charts.get(id)?.destroy();
    this.sheets.set(sheetName, charts.set(id, chart));
    this.content.child(chart.el);
    chart.el.is_show(sheetName === this.sheet.data.name);
    return chart;
  }

  private dataOf(sheetName: string): DataProxy {
    const { $parent, data } = this.sheet;
    return $parent.getSheetByName?.(sheetName) ?? $parent.datas.find(({ name }) => name === sheetName) ?? data;
  }

  /** The charts of a sheet as its template keeps them. */
  getRecords(sheetName: string): Record<string, SheetChart> {
    const charts = this.sheets.get(sheetName) ?? new Map<string, ChartsElement>();
    const known = this.dataOf(sheetName).charts as Record<string, SheetChart> | undefined;
    return Object.fromEntries(
      [...charts].map(([id, chart]) => {
        const record = chart.getRecord();
        return [id, { ...record, group: known?.[id]?.group ?? record.group }];
      }),
    );
  }

  /** The charts of a sheet as they are drawn now. */
  async getPictures(sheetName: string): Promise<ChartPicture[]> {
    const charts = [...(this.sheets.get(sheetName)?.values() ?? [])];
    return (await Promise.all(charts.map((chart) => chart.picture()))).filter((picture) => picture !== undefined);
  }

  showSheet(sheetName: string): void {
    for (const [name, charts] of this.sheets) {
      for (const { el } of charts.values()) el.is_show(name === sheetName);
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

  private removeSelected(): void {
    const { selected } = this;
    if (!selected) return;
    this.select(undefined);
    this.sheets.get(this.sheet.data.name)?.delete(selected.id);
    selected.destroy();
    this.changed();
  }

  private changed(): void {
    const { data } = this.sheet;
    data.change(data.getData());
  }

  renameSheet(before: string, name: string): void {
    const charts = this.sheets.get(before);
    if (!charts) return;
    this.sheets.delete(before);
    this.sheets.set(name, charts);
  }

  dropSheet(name: string): void {
    for (const chart of this.sheets.get(name)?.values() ?? []) chart.destroy();
    this.sheets.delete(name);
  }

  clear(): void {
    this.select(undefined);
    for (const name of [...this.sheets.keys()]) this.dropSheet(name);
  }

  destroy(): void {
    this.clear();
    this.moveable.destroy();
  }
}
