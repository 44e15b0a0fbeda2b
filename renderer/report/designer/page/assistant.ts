import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry, ReportSettings } from '../../../contracts/sheet';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord, recordOf, recordsIn } from '../../../kernel/records';
import { normalizeSource } from '../../../shell/ui/data/picked';
import { fieldsOf } from '../engine/sources';
import { withoutAccess } from '../templates/sources';

/** What the assistant is told of the open report, and how its proposals are read. */

interface DesignerData {
  config: ReportV2Config;
  datasets: readonly ReportDatasetEntry[];
}

function summaryOf(entry: ReportDatasetEntry) {
  const fields = fieldsOf(entry).map(({ name, data_type, axis_type }) => ({ field: name, name, data_type, axis_type }));
  const id = String(entry.id ?? '');
  return { id, name: entry.oname || entry.name, type: entry.type, source: normalizeSource(entry), fields };
}

const SPREADSHEET = 20;

/** The keys and passwords of web services stay here: what the assistant is told goes to others. */
export function buildReportResources(report: { id?: Id; name: string }, { config, datasets }: DesignerData) {
  const linked = datasets.map(summaryOf).filter(({ id }) => id !== '');
  const { apiConfig: _, ...shown } = config;
  const setting = { config: shown, data: { apiConfig: {}, dataConfig: datasets.map(withoutAccess) } };
  const source = 'designer_data_panel';
  return [
    {
      type: 'report',
      id: report.id ?? '',
      name: report.name || '当前报表',
      meta: { report_type: SPREADSHEET, linked_datasheets: linked, current_setting: setting, source },
    },
    ...linked.map(({ id, name, type, source: origin, fields }) => ({
      type: 'datasheet',
      id,
      name,
      meta: {
        ...{ source, report_id: report.id ?? '', report_type: SPREADSHEET, dataset_type: type, dataset_source: origin },
        ...{ fields, columns: fields.map((field) => field.name) },
      },
    })),
  ];
}

/** The open report in words, for the assistant alone. */
export function describeReport({ config, datasets }: DesignerData): string {
  const known = datasets.map(summaryOf).filter(({ id }) => id !== '');
  const listed = known.map(({ id, name, fields }) => {
    const names = fields.map((field) => field.name).join('、');
    return `  - [${id}] ${name || '未命名数据表'}${names && `，字段：${names}`}`;
  });
  const sheets = config.sheets.map(({ name, dataSources = [] }, place) => {
    const sources = dataSources.map((source) => source.name ?? source.id).join(', ');
    return `  ${place + 1}. 「${name || `Sheet${place + 1}`}」 数据源: ${sources || '无'}`;
  });
  const tables = listed.length > 0 ? ['当前数据面板数据表：', ...listed] : [];
  return [`电子表格，共 ${config.sheets.length} 个 sheet：`, ...tables, ...sheets].join('\n');
}

/**
 * A proposal may be a whole setting, or a template alone: then the report keeps its datasets. It reaches them as before.
 * Without sheets it would empty the report: that is no proposal.
 */
export function ensurePreviewDesignerData(
  setting: unknown,
  { datasets, apiConfig }: Pick<ReportSettings, 'datasets' | 'apiConfig'>,
): { config: unknown; datasets: ReportDatasetEntry[] } {
  const given: Json = recordOf(setting);
  const source: Json = recordOf(given.designer_config ?? given.spreadsheet_config ?? given);
  const { config = {}, data } = source.config || Array.isArray(source.data) ? source : { config: source };
  const sheets = Array.isArray(config) ? config : recordOf(config).sheets;
  if (recordsIn(sheets).length === 0) throw new Error('The proposal has no sheets');
  const own = Array.isArray(data) ? data : recordOf(data).dataConfig;
  const known = (proposed: Json) => datasets.find(({ name }) => name === proposed.name);
  return {
    config: isRecord(config) && apiConfig ? { apiConfig, ...config } : config,
    datasets: Array.isArray(own)
      ? (recordsIn(own).map((proposed) => ({ ...known(proposed), ...proposed })) as never)
      : [...datasets],
  };
}

/** A report names its conversation alone, or in a record by the ways in which the assistant works. */
const placeIn = (known: Json) => (known.professional ? 'professional' : 'id');

export const conversationOf = (known: unknown): unknown => (isRecord(known) ? known[placeIn(known)] : known);

export const withConversation = (known: unknown, id: string): unknown =>
  isRecord(known) ? { ...known, [placeIn(known)]: id } : id;
