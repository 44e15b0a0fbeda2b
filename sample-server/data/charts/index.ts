/*
 * Turns the families of chart samples into ready-made dashboard reports. For each family,
 * dashboardOf places the chart records on a grid, gathers their data sources and links the
 * clickable charts to the others over the same rows. The sample order decides the position on the
 * grid, and the record ids tie charts, layout and relations together, so they have to be unique
 * within a family.
 */
import type { DashboardConfig } from '../../../renderer/contracts/dashboard';
import { emptyDashboard, place, type SampleReport, windowCanvas } from '../reports/records';
import { bars } from './bars';
import { displays } from './displays';
import { lines } from './lines';
import { maps } from './maps';
import { type ChartSample, isTable } from './sample';

const COLUMNS = 3;
const GAP = 20;
const HEIGHT = 320;
/**
 * Gives 400: three charts of 400 and four gaps of 20 fill the width of 1280 exactly.
 */
const WIDTH = (1280 - GAP) / COLUMNS - GAP;

/** A dashboard that shows the samples in rows. */
function dashboardOf(samples: readonly ChartSample[]): DashboardConfig {
  // Small families still get three rows, a height of 1040. The 20 bar samples need seven, which
  // makes 2400.
  const rows = Math.max(3, Math.ceil(samples.length / COLUMNS));
  // One source for each sample, so a table used by several appears repeatedly here; the Map below
  // keeps one for each name. Rows of a block become objects keyed by column name.
  const sources = samples.map(({ title, rows: data }) =>
    isTable(data)
      ? ({ id: data.id, name: data.name, type: 2, source: 'datasheet' } as const)
      : {
          name: title,
          type: 1,
          response_data: data.data.map((row) => Object.fromEntries(row.map((cell, at) => [data.columns[at], cell]))),
        },
  );
  // The fifth sample has index 4, so column 1 and row 1, and lands at x = 440, y = 360.
  return {
    ...emptyDashboard,
    canvas: { ...windowCanvas(1), height: rows * (HEIGHT + GAP) + GAP, scaling: 'keepRatio' },
    charts: samples.map(({ record }) => record),
    layout: {
      mode: 'free',
      items: Object.fromEntries(
        samples.map(({ record }, at) => [
          record.id,
          place(GAP + (at % COLUMNS) * (WIDTH + GAP), GAP + Math.floor(at / COLUMNS) * (HEIGHT + GAP), WIDTH, HEIGHT),
        ]),
      ),
    },
    data: { dataConfig: [...new Map(sources.map((source) => [source.name, source])).values()] },
    // A press on a chart that offers it filters those over the same rows.
    relations: samples
      .filter(({ record }) => record.interactions?.click)
      .map(({ record, rows: own }) => ({
        type: 'crossFilter',
        source: record.id,
        targets: samples
          .filter((other) => other.rows === own && other.record !== record)
          .map((other) => other.record.id),
      })),
  };
}

/** The samples by family, each with the report that shows them. */
export const chartFamilies: readonly { id: number; name: string; samples: readonly ChartSample[] }[] = [
  { id: 9011, name: '图表：柱', samples: bars },
  { id: 9012, name: '图表：线、饼与仪表', samples: lines },
  { id: 9013, name: '图表：地图与统计', samples: maps },
  { id: 9014, name: '图表：展示与关系', samples: displays },
];

/**
 * A family without samples gets no report but stays in chartFamilies.
 */
export const chartReports: readonly SampleReport[] = chartFamilies
  .filter(({ samples }) => samples.length > 0)
  .map(({ id, name, samples }) => ({ id, name, type: 3, folder: '图表示例', setting: dashboardOf(samples) }));
