/*
 * Builds charts for the gallery from one set of sales rows that is made at import. The exported
 * fields and the bound record describe what to draw, and chart turns a type and a record into a
 * function that builds the widget into a holder. Language and mode are shared by all charts, so a
 * section calls followGallery before its charts are built.
 */
import type { WidgetRecord } from '../../renderer/charts/contracts';
import { chartshow } from '../../renderer/charts/core/base/chartshow';
import type { LMChart } from '../../renderer/charts/core/LMChart';
import { themeManager } from '../../renderer/charts/core/theme/ThemeManager';
import { ChartFactory } from '../../renderer/charts/types/ChartFactory';
import { instrumentSales } from '../../sample-server/data/tables/instrumentSales';
import { staticPath } from '../kit/staticFiles';
import type { Say } from './section';

/** Charts over the sample company's sales, in the language and the mode of the gallery. */

const SIZE = { width: '520px', height: '320px' };

/**
 * Columns with a formula are left out of the names. The day is fixed, not today's; months count
 * from 0, so 5 is June.
 */
const sales = {
  columns: instrumentSales.columns.filter(({ formula }) => !formula).map(({ name }) => name),
  data: [...instrumentSales.rows(new Date(2026, 5, 15))],
};

export const inTenThousands = { scale: 'tenThousand', decimal: 1, thousandSeparator: true };
export const region = { name: '大区', type: 3 } as const;
export const revenue = { name: '销售额', type: 2, aggregate: 'sum', format: inTenThousands } as const;
export const cost = { name: '成本', type: 2, aggregate: 'sum', format: inTenThousands } as const;

/** What a saved chart has that shows revenue and cost by region. */
export const bound: WidgetRecord = {
  dimensions: [region],
  measures: [revenue, cost],
  chartConfig: { yAxis: { axisLabel: { show: true, formatter: { Magnification: 2 } } } },
  option: { dataConfig: { data_id: instrumentSales.id, data_name: instrumentSales.name } },
};

interface SampleOptions {
  factory?: ChartFactory;
  reply?: { columns: string[]; data: unknown[][] };
}

export function followGallery(say: Say): void {
  chartshow.setLang(say('zh', 'en'));
  themeManager.setMode(document.documentElement.dataset.theme === 'dark' ? 'dark' : 'light');
}

/**
 * The default factory is made per call of chart, so samples share one only when it is passed in.
 */
export const chart =
  (type: string, record: WidgetRecord, { factory = new ChartFactory(), reply = sales }: SampleOptions = {}) =>
  (holder: HTMLElement): LMChart | { destroy(): void } => {
    const box = document.createElement('div');
    holder.append(box);
    Object.assign(box.style, SIZE);
    // The record is spread last, so its own staticPath would win.
    const widget = factory.createChart(type, box, { staticPath, ...record });
    // For an unknown type the caller still gets something to destroy, which removes the empty box.
    if (!widget) return { destroy: () => box.remove() };
    widget.ensureRuntimeInit();
    // Not awaited, because the widget must be returned at once; the data may be drawn later.
    void widget.update(null, reply);
    return widget;
  };
