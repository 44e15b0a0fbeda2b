/*
 * Turns the open dashboard into what a conversation gets: structured resources for the report and
 * its datasets, and a short text of its widgets. Both go through the same reading of datasets,
 * which accepts several spellings of a member and drops what can't be identified. The list of
 * filter controls is made apart from these, by a walk through the layers.
 */
import type { DashboardConfig } from '../../../contracts/dashboard';
import { isAbsent, isRecord, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import { layersOf } from '../../canvas/edits/layers';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { paletteEntry } from '../../palette';
import { isControlType } from '../../runtime/types';

/** What the assistant is told of the open dashboard, and dialogs of its controls. */

const firstOf = (record: PlainRecord, ...keys: string[]): unknown =>
  keys.map((key) => record[key]).find((value) => !isAbsent(value) && value !== '');

/**
 * The key and the name are always strings. The three kinds of type are handed on as they came, and
 * may be undefined.
 */
interface ResourceField {
  field: string;
  name: string;
  data_type?: unknown;
  type?: unknown;
  axis_type?: unknown;
}

/** A field with its key and its name, whichever of its members have them. Nothing for one that is no longer there. */
export function normalizeResourceField(given: unknown): ResourceField | undefined {
  const field = recordOf(given);
  // The order decides. { o_name: 'c2', title: '金额' } has neither "field" nor "name", so its key is
  // 'c2', while its name is '金额' because "title" comes before "o_name" in the next list.
  const key = firstOf(field, 'field', 'o_name', 'name', 'id');
  const name = firstOf(field, 'name', 'title', 'label', 'o_name', 'id');
  // Only a literal false marks a field as gone; a missing "valid" keeps it.
  if (field.valid === false || (key === undefined && name === undefined)) return undefined;
  const { data_type, type, axis_type } = field;
  // Key and name stand in for each other. At least one exists after the check above, so neither
  // becomes the text "undefined".
  return { field: String(key ?? name), name: String(name ?? key), data_type, type, axis_type };
}

/**
 * The first of these that holds a list wins, even an empty one: later lists aren't looked at then.
 */
const FIELD_LISTS = ['fields', 'columns', 'fieldList', 'columnList', 'selectList'];

/**
 * Gives an empty id rather than nothing when there is none, and leaves it to the caller to drop
 * such a dataset.
 */
export function normalizeDesignerDataset(given: unknown) {
  const dataset = recordOf(given);
  const fields = FIELD_LISTS.map((key) => dataset[key]).find(Array.isArray) ?? [];
  return {
    id: String(dataset.id ?? ''),
    name: String(firstOf(dataset, 'name', 'title', 'label', 'value', 'id') ?? ''),
    type: dataset.type,
    fields: fields.flatMap((field) => normalizeResourceField(field) ?? []),
  };
}

/**
 * A dataset without an id can't be referred to, so it is dropped. The number 0 is kept, as '0'.
 */
const datasetsIn = ({ data }: DashboardConfig) =>
  recordsIn(data?.dataConfig)
    .map(normalizeDesignerDataset)
    .filter(({ id }) => id !== '');

interface OpenReport {
  reportId: string | number;
  reportName: string;
  reportType: number;
  saveData: DashboardConfig;
  aiPreviewHistoryDepth?: number;
}

/** The dashboard and its datasets, as a conversation takes them along. */
export function buildReportResources(report: OpenReport) {
  const { reportId, reportName, reportType: report_type, saveData, aiPreviewHistoryDepth = 0 } = report;
  const source = 'designer_data_panel';
  const datasets = datasetsIn(saveData);
  return [
    {
      type: 'report',
      id: reportId,
      name: reportName || '当前报表',
      meta: {
        report_type,
        linked_datasheets: datasets,
        // Without the keys of web services: this goes to others, too.
        current_setting: { ...saveData, data: { ...saveData.data, apiConfig: {} } },
        ai_preview_history_depth: aiPreviewHistoryDepth,
        source,
      },
    },
    ...datasets.map(({ id, name, type: dataset_type, fields }) => ({
      type: 'datasheet',
      id,
      name,
      meta: {
        source,
        report_id: reportId,
        report_type,
        dataset_type,
        fields,
        columns: fields.map((field) => field.name || field.field),
      },
    })),
  ];
}

/**
 * A record counts as on unless "open" is false, so { interval: 3 } gives "carousel=on,interval=3".
 * An interval of 0 or an empty scroll type is left out.
 */
function carouselOf(carousel: unknown): string {
  if (!isRecord(carousel) || carousel.open === false) return 'carousel=off';
  const { interval, scrollType } = carousel;
  return ['carousel=on', interval && `interval=${interval}`, scrollType && `scrollType=${scrollType}`]
    .filter(Boolean)
    .join(',');
}

/**
 * The interval comes first: { interval: 30, schedule: ['08:00'] } gives "autoRefresh=interval:30s"
 * and doesn't mention the schedule. An interval of 0 falls through to the schedule.
 */
function refreshOf(refresh: unknown): string {
  const { interval, schedule } = recordOf(refresh);
  if (interval) return `autoRefresh=interval:${interval}s`;
  const isPlanned = Array.isArray(schedule) && schedule.length > 0;
  return isPlanned ? `autoRefresh=schedule:${schedule.join(',')}` : 'autoRefresh=off';
}

/** The dashboard in a few lines. The assistant reads Chinese whatever the language of the page. */
export function buildAiContextText(config: DashboardConfig): string {
  const datasets = datasetsIn(config).map(({ id, name, fields }) => {
    // Empty for a dataset without fields, and then the part about fields is missing from its line.
    const names = fields.map((field) => field.name || field.field).join('、');
    return `  - [${id}] ${name || '未命名数据表'}${names && `，字段：${names}`}`;
  });
  const charts = config.charts.map(({ id, type, container, interactions, autoRefresh }, index) => {
    // Numbered from 1, as the line itself is: the second widget without a title is "图表2".
    const title = container?.title?.text || `图表${index + 1}`;
    const states = `${carouselOf(interactions?.tooltipCarousel)} ${refreshOf(autoRefresh)}`;
    return `  ${index + 1}. [${id}] ${type || 'unknown'}「${title}」 ${states}`;
  });
  return [
    `BI 仪表盘，共 ${config.charts.length} 个图表：`,
    ...(datasets.length > 0 ? ['当前数据面板数据表：', ...datasets] : []),
    ...charts,
  ].join('\n');
}

/** The filter controls of a dashboard: a click can hand on what readers have chosen there. */
export const collectFilterChartData = (config: DashboardConfig): { name: string; value: string }[] =>
  Array.from(walkLayers(layersOf(config), MAX_LAYERS)).flatMap(({ node: { id, type = '', name, random = '' } }) =>
    isControlType(type) ? [{ name: `${name || paletteEntry(type)?.text}  ${random}`.trim(), value: id }] : [],
  );
