/** The kinds of imports: what they read, and what they are called. */

import { ETL } from '../../../contracts/jobs';
import type { Say, TextIn } from '../../../locales/texts';

type Translate = Say<'pages/dataGovernance'>;

type Name = TextIn<'pages/dataGovernance', 'dataGovernance'>;

type Kind = Exclude<(typeof ETL)[keyof typeof ETL], typeof ETL.application>;
const KINDS: Record<Kind, Name> = {
  [ETL.sql]: 'sqlrenwu',
  [ETL.workbook]: 'excelrenwu',
  [ETL.http]: 'httpjiakourenwu',
  [ETL.code]: 'diyrenwu',
  [ETL.sqlToWorkbook]: 'sqlshengchengexcelrenwu',
};

interface Application {
  name: Name;
  /** What the filter sends for it: one value for kind and application. */
  filter: number;
  /** Its source can be set here. */
  hasPanel?: boolean;
}

export const APPLICATIONS: Record<number, Application> = {
  1: { name: 'qiweiOArenwu', filter: 51, hasPanel: true },
  2: { name: 'dingdingOArenwu', filter: 52, hasPanel: true },
  33: { name: 'feishuOArenwu', filter: 533, hasPanel: true },
  36: { name: 'dingdingyidarenwu', filter: 536, hasPanel: true },
  24: { name: 'yunxingkongrenwu', filter: 524, hasPanel: true },
  223: { name: 'baisonE3Task', filter: 5223, hasPanel: true },
  27: { name: 'yunxingchenrenwu', filter: 527 },
  50: { name: 'mingdaoyunrenwu', filter: 50 },
  217: { name: 'u8cRenwu', filter: 5217 },
  219: { name: 'yonsuiteRenwu', filter: 5219 },
};

/** As the list names an import. */
export function kindText({ type, app_type }: { type: unknown; app_type?: number }, t: Translate): string {
  if (type === ETL.application) {
    return t(`dataGovernance.${APPLICATIONS[app_type ?? 0]?.name ?? 'oaShenpiYingyongrenwu'}`);
  }
  const name = typeof type === 'number' && type in KINDS ? KINDS[type as Kind] : undefined;
  return name ? t(`dataGovernance.${name}`) : t('dataGovernance.weizhileixing', { type });
}

/** The title of the editor. */
export function getTaskTypeName(type: unknown, app_type: unknown, t: Translate): string {
  const kind = Number(type);
  if (kind === ETL.application) {
    return t(`dataGovernance.${APPLICATIONS[Number(app_type)]?.name ?? 'tianjiayingyongrenwu'}`);
  }
  const isNamed = kind === ETL.sql || kind === ETL.workbook || kind === ETL.code;
  return t(`dataGovernance.${isNamed ? KINDS[kind] : 'etlrenwu'}`);
}

/** Whether the source of an import can be set here; that of others stays as it is stored. */
export const canChangeSource = ({ type, app_type }: { type: number; app_type?: number }): boolean =>
  type === ETL.application
    ? Boolean(APPLICATIONS[app_type ?? 0]?.hasPanel)
    : type === ETL.sql || type === ETL.workbook || type === ETL.code;

/** What can be made anew, in the order of the menu. */
export const NEW_KINDS: { type: number; app_type?: number }[] = [
  { type: ETL.sql },
  { type: ETL.workbook },
  { type: ETL.code },
  ...Object.entries(APPLICATIONS)
    .filter(([, { hasPanel }]) => hasPanel)
    .map(([code]) => ({ type: ETL.application, app_type: Number(code) })),
];

/** One choice for each kind and each application. */
export const kindChoices = (t: Translate) => [
  ...Object.entries(KINDS).map(([code, name]) => ({ value: Number(code), label: t(`dataGovernance.${name}`) })),
  ...Object.values(APPLICATIONS).map(({ name, filter }) => ({ value: filter, label: t(`dataGovernance.${name}`) })),
];

/** The chosen kind as the server asks for it. */
export function kindQuery(type: unknown): { type?: unknown; app_type?: number } {
  if (type === undefined || type === null || type === '') return {};
  const found = Object.entries(APPLICATIONS).find(([, { filter }]) => filter === Number(type));
  return found ? { type: ETL.application, app_type: Number(found[0]) } : { type };
}
