import { isRecord } from './records';

export type ReportKind = 'dashboard' | 'adHoc' | 'spreadsheet' | 'html';

const SPREADSHEETS = [20, 21, 22];
const HTML = 30;
const AD_HOC = 'ad_hoc';

/** The kind of a report. Some lists leave `analysis_mode` out: then only its setting tells an ad-hoc analysis. */
export function reportKind(report: { type: number; analysis_mode?: string; setting?: unknown }): ReportKind {
  const { analysis_mode, setting } = report;
  const type = Number(report.type); // some servers write it as text
  if (SPREADSHEETS.includes(type)) return 'spreadsheet';
  if (type === HTML) return 'html';
  return (analysis_mode || modeOf(setting)) === AD_HOC ? 'adHoc' : 'dashboard';
}

/** Whether a setting is a record, perhaps as text. A report that nobody has designed so far has none. */
export function isReadableSetting(setting: unknown): boolean {
  if (typeof setting !== 'string') return setting === undefined || setting === null || isRecord(setting);
  if (setting.trim() === '') return true;
  try {
    const parsed: unknown = JSON.parse(setting);
    return parsed === null || isRecord(parsed);
  } catch {
    return false;
  }
}

function modeOf(setting: unknown): unknown {
  if (isRecord(setting)) return setting.analysis_mode;
  if (typeof setting !== 'string' || !setting.includes(AD_HOC)) return undefined;
  try {
    return modeOf(JSON.parse(setting));
  } catch {
    return undefined;
  }
}
