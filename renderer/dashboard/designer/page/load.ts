import type { DashboardConfig } from '../../../contracts/dashboard';
import { isRecord, recordOf } from '../../../kernel/records';
import type { ReportRecord } from '../../../services/bi';
import { viewedKind } from '../../../shell/ui/viewers';
import { createEmptyThemeDashboardConfig } from '../../records/newDashboard';
import { readSetting } from '../../records/read';
import { normalizeStoredChartTitle } from '../type-change/titles';

export type ReportType = 1 | 2 | 3;

/** How large the screen of a phone is, in pixels. */
export const PHONE = { width: 430, height: 932 };

export const typeOf = ({ type }: Pick<ReportRecord, 'type'>): ReportType =>
  ([1, 2, 3] as const).find((one) => one === Number(type)) ?? 1;

const isEmpty = (value: unknown) => value === undefined || value === null || Object.keys(recordOf(value)).length === 0;

/** Whether nobody has designed the report so far. */
export function isEmptySetting(setting: unknown): boolean {
  if (!isRecord(setting)) return !setting;
  const { version, canvas, charts, config, data } = setting;
  if (version === 2 || canvas || (Array.isArray(charts) && charts.length > 0)) return false;
  if (!isEmpty(config)) return false;
  if (isAbsentOrNull(data)) return true;
  const { dataConfig, apiConfig, ...others } = recordOf(data);
  const hasNoData = Array.isArray(dataConfig) && dataConfig.length === 0;
  return hasNoData && isRecord(apiConfig) && isEmpty(apiConfig) && isEmpty(others);
}

const isAbsentOrNull = (value: unknown) => value === undefined || value === null;

/** Some servers give the setting as text. */
export const parsed = (setting: unknown): unknown =>
  typeof setting === 'string' && setting.trim() ? JSON.parse(setting) : setting;

/** The dashboard of a report, whatever its age. A setting that is none is refused: the next save would replace it. */
export function openReport(report: ReportRecord): DashboardConfig {
  const setting = parsed(report.setting);
  if (isEmptySetting(setting)) {
    const config = createEmptyThemeDashboardConfig();
    if (typeOf(report) !== 2) return config;
    const { width, height } = PHONE;
    return { ...config, canvas: { ...config.canvas, width, height, singleHeight: height } };
  }
  if (!isRecord(setting) || viewedKind({ ...report, setting }) !== 'dashboard') throw new Error('No dashboard');
  const config = readSetting(setting);
  return { ...config, charts: config.charts.map(normalizeStoredChartTitle) };
}

/** The conversations with the assistant, by their mode. */
export type Conversations = { professional: string } | null;

export function conversationsOf({
  ai_conversation_id: saved,
}: Pick<ReportRecord, 'ai_conversation_id'>): Conversations {
  const id = typeof saved === 'string' ? saved : (saved?.professional ?? saved?.id);
  return id ? { professional: id } : null;
}
