import type { DataSource } from '../../contracts/dashboard';
import type { Id } from '../../contracts/widget';
import { createEmptyThemeDashboardConfig } from '../../dashboard/records/newDashboard';
import type { ChosenData } from '../../shell/ui/data/picked';
import { toPicked } from '../../shell/ui/data/picked';
import { UniqueCodeGenerator } from '../../shell/ui/UniqueCodeGenerator';
import type { ViewedKind } from '../../shell/ui/viewers';

export type NewKind = Exclude<ViewedKind, 'form' | 'datasheet'>;

/** The kinds behind each entry of the menu: analyses, spreadsheet reports. */
export const KINDS: Record<1 | 2, readonly NewKind[]> = { 1: ['dashboard', 'adHoc', 'html'], 2: ['spreadsheet'] };

const OF_ANALYSIS = 2;
const SHEET = 4;
const FORM = 5;

/** What was chosen, as a new report keeps it. In spreadsheets short names stand for the data, since formulas name them. */
export function buildDataConfig(chosen: readonly ChosenData[], kind: NewKind): DataSource[] {
  const codes = new UniqueCodeGenerator();
  const isSpreadsheet = kind === 'spreadsheet';
  return toPicked(chosen, isSpreadsheet ? () => codes.generate() : undefined).map((entry) => ({
    ...entry,
    type: isSpreadsheet ? (entry.source === 'form' ? FORM : SHEET) : OF_ANALYSIS,
  }));
}

interface Start {
  type: number;
  setting(dataConfig: DataSource[]): object;
}

const STARTS: Record<NewKind, Start> = {
  dashboard: { type: 3, setting: createEmptyThemeDashboardConfig },
  // Its designer makes the first page.
  adHoc: { type: 3, setting: (dataConfig) => ({ analysis_mode: 'ad_hoc', data: { dataConfig } }) },
  html: { type: 30, setting: () => ({ page: { body_html: '' }, components: {}, interactions: {} }) },
  spreadsheet: {
    type: 20,
    setting: (dataConfig) => ({
      config: { version: '2.0', sheets: [{ name: 'Sheet1', rows: [] }] },
      data: { apiConfig: {}, dataConfig },
    }),
  },
};

export interface NewReport {
  name: string;
  folder: Id;
  kind: NewKind;
  data?: readonly ChosenData[];
}

/** The record with which a report begins. */
export function newReport({ name, folder, kind, data = [] }: NewReport) {
  const { type, setting } = STARTS[kind];
  return { name: name.trim(), type, folder, setting: setting(buildDataConfig(data, kind)), version: 2 };
}
