/** What an author can choose for a link: where it leads, and what that takes. */
import type { PenetrationConfig } from '../../contracts/dashboard';
import type { FormField } from '../../contracts/form';
import type { Id } from '../../contracts/widget';
import { relativeDate } from '../../dashboard/records/penetration';
import { isRecord, recordOf } from '../../kernel/records';
import { getReport } from '../../services/bi';
import { type FormSummary, getForm, getFormMyListAPI } from '../../services/form';
import { getReportList, type ReportSummary } from '../../services/queryPlans';
import { getReportParamsList } from '../../services/sheet';

export interface LinkTargetChoice {
  /** A report's id, or "form:" and the id of a form. */
  value: string;
  label: string;
  reportId: Id;
  version: number;
  type: number | 'form';
  name: string;
}

/** Lists come bare or wrapped. */
const listOf = <Entry>(answer: unknown): Entry[] => {
  if (Array.isArray(answer)) return answer;
  return isRecord(answer) && Array.isArray(answer.results) ? (answer.results as Entry[]) : [];
};

export const formValue = (id: Id) => `form:${id}`;

export async function loadLinkTargets(): Promise<LinkTargetChoice[]> {
  const [reports, forms] = await Promise.all([
    getReportList().then(listOf<ReportSummary>),
    getFormMyListAPI({ published: true }).then(listOf<FormSummary>, () => []),
  ]);
  return [
    ...reports.map(({ id, name, version, type }) => ({
      value: String(id),
      label: name,
      reportId: id,
      version,
      type,
      name,
    })),
    ...forms.map(({ id, name }) => ({
      value: formValue(id),
      label: name,
      reportId: id,
      version: 1,
      type: 'form' as const,
      name,
    })),
  ];
}

/** Finds targets by name and id. */
export function filterOption(input: string, { name, reportId }: Pick<LinkTargetChoice, 'name' | 'reportId'>): boolean {
  const text = input.trim().toLowerCase();
  return name.toLowerCase().includes(text) || String(reportId).toLowerCase().includes(text);
}

/** The parameters that a target takes, each once. */
export async function loadParameterNames({ reportId, type }: LinkTargetChoice): Promise<string[]> {
  if (type === 'form') {
    const { config } = await getForm(reportId, { skipErrorMessage: true });
    return [...new Set(titlesOf(typeof config === 'string' ? JSON.parse(config) : config))];
  }
  const [listed, record] = await Promise.all([
    getReportParamsList(reportId, { skipErrorMessage: true }).catch(() => []),
    getReport(reportId, undefined, { skipErrorMessage: true }).catch(() => undefined),
  ]);
  const items = [...itemsIn(listed), ...collectReportParamItems(record)];
  return [...new Set(items.map(nameOf).filter(Boolean))];
}

/** The fields of a form, also those in groups; a list of rows has no single value. */
function titlesOf(field: FormField | undefined): string[] {
  return Object.entries(field?.properties ?? {}).flatMap(([key, child]) => {
    if (child.properties) return titlesOf(child);
    return child.type === 'void' || child.items?.properties ? [] : [child.title || key];
  });
}

const nameOf = (item: unknown): string => {
  if (typeof item === 'string') return item;
  return isRecord(item) ? String(item.name ?? item.linkColumn ?? item.label ?? '') : '';
};

/** A list, or a record with the list somewhere in it. */
function itemsIn(holder: unknown): unknown[] {
  if (Array.isArray(holder)) return holder;
  if (!isRecord(holder)) return [];
  const { data, results, paramsConfig, paramsManagement } = holder;
  const inner = isRecord(paramsManagement) ? paramsManagement.paramsConfig : undefined;
  return [data, results, paramsConfig, inner].find(Array.isArray) ?? [];
}

/** The query parameters that a saved report defines, wherever its designer has put them. */
export function collectReportParamItems(record: unknown): unknown[] {
  if (!isRecord(record)) return [];
  const setting = typeof record.setting === 'string' ? parse(record.setting) : (record.setting ?? record);
  if (!isRecord(setting)) return [];
  const config = recordOf(setting.config);
  const places = [
    setting,
    config,
    setting.designer_config,
    setting.dashboard_config,
    config.designer_config,
    config.dashboard_config,
  ];
  return places.flatMap((place) =>
    isRecord(place) ? [place.paramsConfig, place.parameters, place.paramsManagement].flatMap(itemsIn) : [],
  );
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

const RELATIVE_DATE = 4;

/** The link as it is stored. Who only reads the record finds the date of today in it; every click computes it anew. */
export function confirmedLink(link: PenetrationConfig, now = new Date()): PenetrationConfig {
  const params = link.params?.map((row) =>
    Number(row.type) === RELATIVE_DATE ? { ...row, value: relativeDate(row, now) } : row,
  );
  return { ...link, params };
}
