import { listOf } from '../../../kernel/records';
import type { ChartOption, LegendOption, SeriesOption } from '../../../platform/drawing';
import { type NumberSwitch, numSwitch } from '../data/format/numSwitch';

/** What the entries of a legend say besides their names. */
export interface LegendFormat extends NumberSwitch {
  /** 1 the name alone, 2 with its value, 3 with its share, 4 with both. */
  rate?: number | string;
}

interface LegendRequest {
  chartOption: ChartOption;
  format?: LegendFormat | null;
  /** The values in the order of the legend. */
  data: readonly unknown[];
}

export function legendFormat2({ chartOption, format, data }: LegendRequest): void {
  const rate = Number(format?.rate);
  if (!format || ![1, 2, 3, 4].includes(rate)) return;
  const formatter = rate === 1 ? '{name}' : data.length > 0 ? describe(rate, format, data) : undefined;
  if (!formatter) return;
  const legends = listOf<LegendOption>(chartOption.legend).map((legend) => ({ ...legend, formatter }));
  chartOption.legend = legends.length > 1 ? legends : (legends[0] ?? { formatter });
}

function describe(rate: number, format: LegendFormat, data: readonly unknown[]): (name: string) => string {
  const sum = data.reduce<number>((total, value) => total + (Number(value) || 0), 0);
  // The legend asks in its order first; a name keeps its value when others are switched off.
  const places = new Map<string, number>();
  return (name) => {
    if (!places.has(name)) places.set(name, places.size % data.length);
    const value = data[places.get(name)!];
    const percent = sum === 0 ? 0 : (Number(value) / sum) * 100 || 0;
    const share = `${percent.toFixed(Number(format.decimal) || 0)}%`;
    const shown = rate === 3 ? [share] : [numSwitch(value, format), ...(rate === 4 ? [share] : [])];
    return [name, ...shown].join(' ');
  };
}

/** Completes the legend of a chart whose entries are its points, by the format among the legend's settings. */
export function chartLegendFormat(chartOption: ChartOption): void {
  const [legend] = listOf<LegendOption>(chartOption.legend);
  const [series] = listOf<SeriesOption>(chartOption.series);
  const data = (series?.data ?? []).map((point) => (point as { value?: unknown } | null)?.value ?? point);
  legendFormat2({ chartOption, format: legend?.format as LegendFormat | undefined, data });
}
