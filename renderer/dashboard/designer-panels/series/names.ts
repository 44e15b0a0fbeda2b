import { reNameAggColumns } from '../../../charts/core/data/columns';
import type { LMChart } from '../../../charts/core/LMChart';
import { measureOfSeries } from '../../../charts/core/options/series';
import { isMissing, isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import type { PanelContext } from '../contracts';

const seriesOf = ({ chartOptions }: LMChart) => listOf<SeriesOption>(chartOptions.series);

/** The names of the marks within the first series. */
const markNames = (widget: LMChart) =>
  (seriesOf(widget)[0]?.data ?? []).map((mark) => (isRecord(mark) ? mark.name : undefined));

const seriesNames = (widget: LMChart) => seriesOf(widget).map(({ name }) => name);

/** What has a colour of its own in a chart, where that is not each of its series. */
const NAMES: Readonly<Record<string, (widget: LMChart) => unknown[]>> = {
  Pie: markNames,
  RosePie: markNames,
  Funnel: markNames,
  RectTree: markNames,
  Flora: markNames,
  GroupBar: (widget) => [...new Set(seriesNames(widget))],
  PartitionBar: (widget) => [...new Set(seriesNames(widget))],
  GroupStackBar: (widget) => [...new Set(seriesNames(widget))],
  WaterFill: ({ dataConfig }) => (dataConfig.columns ?? []).map(({ name }) => name),
  Pareto: ({ chartOptions }) => [...(listOf<AxisOption>(chartOptions.xAxis)[0]?.data ?? [])],
};

/** The names by which the parts of a chart get their colours. What has no name is left out. */
export function getSeriesList(widget: LMChart | undefined): string[] {
  if (!widget) return [];
  const { type } = widget.definitions;
  const names = Object.hasOwn(NAMES, type) ? NAMES[type]!(widget) : seriesNames(widget);
  return names.filter((name) => !isMissing(name)).map(String);
}

/** A series that settings can name, with the measure that it shows where that is one. */
export interface NamedSeries {
  name: string;
  uuid?: string;
}

/** The same, each once, with the measures whose names they are. */
export function colouredParts(widget: LMChart | undefined): NamedSeries[] {
  const measures = new Map(
    reNameAggColumns(widget?.dataConfig.columns ?? []).map(({ newName, uuid }) => [newName, uuid]),
  );
  return [...new Set(getSeriesList(widget))].map((name) => ({ name, uuid: measures.get(name) }));
}

/** The series that an author sees, each once; of a table, and of a chart without data, the measures. */
export function seriesIn({ preview, fields }: PanelContext): NamedSeries[] {
  const widget = preview();
  const drawn = widget?.hasRuntimeData ? seriesOf(widget) : [];
  const named = new Map<string, NamedSeries>();
  for (const [position, { name }] of drawn.entries()) {
    if (isMissing(name) || named.has(String(name))) continue;
    named.set(String(name), { name: String(name), uuid: measureOfSeries(widget!, position)?.uuid });
  }
  if (named.size > 0) return [...named.values()];
  return reNameAggColumns(fields().columns).map(({ newName: name, uuid }) => ({ name, uuid }));
}
