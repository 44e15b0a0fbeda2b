import { APPEARANCE_VERSION_THEME, type DashboardConfig } from '../../../contracts/dashboard';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { readSetting } from '../../records/read';
import { normalizeStoredChartTitle } from '../type-change/titles';

/** A ready-made dashboard in the catalogue. Its files lie in a folder of its own. */
export interface Template {
  text: string;
  folder: string;
  /** What it is about, and its style: by these authors look for it. */
  scenario?: string;
  theme?: string;
  /** The type of the reports that it serves. */
  type: number;
}

const PC = 1;
/** Reports that show on computers, among others. */
const ALSO_PC = [3, 10];

/** Whether a template serves reports of that type. */
export const isForType = (template: Template, type: number): boolean =>
  Number(template.type) === type || (Number(template.type) === PC && ALSO_PC.includes(type));

export interface TemplateFilter {
  scenario: string;
  theme: string;
  text: string;
}

/** An empty choice stands for all. */
export const isWanted = (template: Template, { scenario, theme, text }: TemplateFilter): boolean =>
  (!scenario || template.scenario === scenario) && (!theme || template.theme === theme) && template.text.includes(text);

const isNewForm = (record: PlainRecord): boolean => 'canvas' in record || 'charts' in record;

const versionOf = (record: unknown): number => {
  const isThemed = recordOf(record).appearanceVersion === APPEARANCE_VERSION_THEME;
  return isThemed ? APPEARANCE_VERSION_THEME : 1;
};

/** Whether a template has the kind of look that the dashboard has: themes and looks of old don't mix. */
export function decideTemplateAppearance(current: unknown, payload: unknown) {
  const template = recordOf(payload);
  const templateConfig = isNewForm(template) ? template : recordOf(template.config);
  const [currentVersion, templateVersion] = [versionOf(current), versionOf(templateConfig)];
  return { allowed: currentVersion === templateVersion, currentVersion, templateVersion, templateConfig };
}

/** The template in place of the dashboard. What this has of data stays beside that of the template. */
export function applyTemplate(current: DashboardConfig, payload: unknown): DashboardConfig {
  const template = recordOf(payload);
  const inner = recordOf(template.config);
  const isInner = !isNewForm(template) && isNewForm(inner);
  const config = readSetting(isInner ? { version: 2, ...inner } : template);
  const known = current.data.dataConfig;
  const dataConfig = [...known];
  for (const source of config.data.dataConfig) {
    const isSame = ({ type, id, name }: typeof source) =>
      type === source.type && id === source.id && name === source.name;
    if (!dataConfig.some(isSame)) dataConfig.push(source);
  }
  return {
    ...config,
    charts: config.charts.map(normalizeStoredChartTitle),
    data: { ...config.data, dataConfig: dataConfig.length > known.length ? dataConfig : known },
  };
}

/** Reads the dashboard of a template. What is none fails. */
export async function readTemplate(path: string, { folder }: Template): Promise<PlainRecord> {
  const answer = await fetch(`${path}/customTemplates/${encodeURIComponent(folder)}/index.json`);
  const payload: unknown = answer.ok ? await answer.json() : undefined;
  const { templateConfig } = decideTemplateAppearance({}, payload);
  if (!isRecord(payload) || Object.keys(templateConfig).length === 0) throw new Error(`No template in ${folder}`);
  return payload;
}
