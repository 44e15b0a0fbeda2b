import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { Id, Json } from '../../../contracts/widget';
import { recordOf, recordsIn } from '../../../kernel/records';
import { Kind } from '../engine/sources';

/** A stored report, as its designer reads and writes it. */

export interface ReportSetting {
  config: unknown;
  datasets: ReportDatasetEntry[];
}

/** Older servers send the setting as text. */
export function readSetting(setting: unknown): ReportSetting {
  const record: Json = recordOf(typeof setting === 'string' && setting.trim() ? JSON.parse(setting) : setting);
  return { config: record.config, datasets: recordsIn(recordOf(record.data).dataConfig) as never };
}

/** The template has the access to web services itself. */
export const settingOf = (config: ReportV2Config, datasets: readonly ReportDatasetEntry[]) => ({
  config,
  data: { apiConfig: {}, dataConfig: datasets },
});

const TARGET_ON_PLATFORM = 1;
const TASK_BUTTON = { type: 8, eventType: 4 };

/** What the server keeps beside the report: where it leads, what it reads, and what it starts. */
export function extractRelatedData(config: ReportV2Config, datasets: readonly ReportDatasetEntry[]) {
  const links = config.sheets.flatMap(({ rows = [] }) =>
    rows.flatMap(({ cells }) => cells.flatMap((cell) => (cell.links ?? []) as { linkType?: number; reportId?: Id }[])),
  );
  const leading = links.flatMap(({ linkType, reportId }) =>
    Number(linkType) === TARGET_ON_PLATFORM && reportId ? [reportId] : [],
  );
  const sheets = datasets.flatMap(({ type, id }) => (Number(type) === Kind.Sheet && id ? [id] : []));
  const starting = (config.toolbarButtonList ?? []).filter(
    ({ type, eventType, task }) => type === TASK_BUTTON.type && eventType === TASK_BUTTON.eventType && task,
  );
  return {
    link_reports: [...new Set(leading)],
    link_sheets: [...new Set(sheets)],
    tasks: (starting.at(-1)?.task ?? []) as Id[],
  };
}
