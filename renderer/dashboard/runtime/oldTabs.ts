/*
 * Builds the child widgets that an older tabs widget holds in its own config and fills them from
 * the dashboard's widgets. Each child record is merged with its layout, turned into a chart on a
 * fresh element, and given the data of the widget it repeats. The finished map goes to the tabs
 * widget, if that takes one, and back to the caller.
 */
import { chartshow } from '../../charts/core/base/chartshow';
import { cssPrefix } from '../../charts/core/base/cssPrefix';
import type { ChartFactory } from '../../charts/types/ChartFactory';
import type { BoundField, DataBinding, WidgetRecord } from '../../contracts/widget';
import { isRecord, type PlainRecord, recordsIn } from '../../kernel/records';
import { h } from '../../widgets/base/h';
import type { StyleRecord } from '../../widgets/base/styles';
import type { RuntimeWidget, RuntimeWidgets } from './widget';

/** A widget that an older tabs widget keeps in its record. */
interface Child extends WidgetRecord {
  id: string;
  type: string;
  /** The widget of the dashboard that it shows once more. */
  o_id?: string;
}

interface Host {
  readonly charts: RuntimeWidgets;
  readonly chartFactory: ChartFactory;
  readonly common: WidgetRecord;
}

const drawn = (fields: BoundField[] = []): BoundField[] => fields.map((field) => ({ ...field, usage: 'bindAxis' }));

/** Makes the widgets on the pages of an older tabs widget. It gets them by their ids, and places them itself. */
export function createTabsChildren(tabs: RuntimeWidget, { charts, chartFactory, common }: Host): RuntimeWidgets {
  const { config } = tabs.option;
  if (!isRecord(config)) return {};
  const layout = isRecord(config.layout) ? (config.layout as Record<string, StyleRecord>) : {};
  const children: RuntimeWidgets = {};
  for (const child of recordsIn(config.childs) as Child[]) {
    // A child without o_id looks for its data under its own id.
    const { id, type, o_id = id } = child;
    const style = layout[id] ?? {};
    const element = h('div', `cube ${cssPrefix}-cube_defaultStyle`).attr('id', id).css(style);
    // The common settings are spread last, so they win over the child's record.
    const widget = chartFactory.createChart(type, element.el, { ...recordOf(child, style), ...common }, id);
    if (!widget) {
      console.warn(chartshow.t('tubiaoleixingbuzhengquechuangjianshibai'), { id, type });
      continue;
    }
    // Without such a widget the child is still made, but gets no data here. The update is not
    // awaited.
    const source = charts[o_id];
    if (source) void widget.update(null, source.getData());
    children[widget.id] = widget;
  }
  // Called after the loop, so that the tabs get every child that could be made.
  (tabs as { getTabsCharts?(children: RuntimeWidgets): void }).getTabsCharts?.(children);
  return children;
}

function recordOf(child: Child, { width, height }: StyleRecord): WidgetRecord {
  const { data: _data, ...record } = child;
  const binding = (child.option?.dataConfig ?? {}) as DataBinding;
  const saved = child.option as PlainRecord | undefined;
  // The sizes follow the spread: a layout without a width sets it to undefined, even if the record
  // has one.
  return {
    ...record,
    dimensions: child.dimensions ?? drawn(binding.indexs),
    measures: child.measures ?? drawn(binding.columns),
    width: width ? String(width) : undefined,
    height: height ? String(height) : undefined,
    appearance: child.appearance ?? (saved?.appearance as WidgetRecord['appearance']),
    showRealData: false,
  };
}
