import type { DataSource, PenetrationConfig, RuntimeOptions } from '../../contracts/dashboard';
import type { QueryPlan } from '../../contracts/query';
import type { Id, Json } from '../../contracts/widget';
import type { LinkSource } from './openByType';
import type { onUpdateData } from './sheetData';

/** A running workbook. */
export interface SheetInstance extends LinkSource {
  on(event: 'penetrate', listener: (content: PenetrationConfig, clicked: Readonly<Json>) => void): void;
  on(
    event: 'query-plan',
    listener: (plan: QueryPlan, action: 'add' | 'edit' | 'delete', done: (id?: Id) => void) => void,
  ): void;
  on(event: 'toolbar_print' | 'toolbar_download', listener: () => void): void;
  refresh(): void;
  destroy(): void;
}

export interface SheetOptions extends Pick<RuntimeOptions, 'permissions' | 'openAddress' | 'downloadFileName'> {
  onUpdateData: typeof onUpdateData;
  /** The reader's saved queries. */
  queryPlans(): Promise<QueryPlan[]>;
}

type CreateSheet = (
  element: HTMLElement,
  options: SheetOptions,
  config: unknown,
  sources: DataSource[],
  /** The parameters of the page's address. */
  defaultParams: Readonly<Record<string, string>>,
) => SheetInstance;

/** The report engine puts its workbook in here; until then, spreadsheet reports have no viewer. */
export const sheetEngine: { load?: () => Promise<CreateSheet> } = {};
