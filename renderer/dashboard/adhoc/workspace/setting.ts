import type { AdHocDataSet, AdHocPage, AdHocSetting } from '../../../contracts/workspace';
import { isRecord, recordOf, recordsIn } from '../../../kernel/records';
import { dataSetsOf } from './dataSets';
import { pageKindOf } from './pageKinds';
import { createAdHocPage, isKnownPage, isShownPage } from './pages';

const VERSION = 2;

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Brings pages in line with the components and data sets that they show. The same list when all are. */
export function followPages(pages: readonly AdHocPage[], dataSets: AdHocDataSet[] | null): AdHocPage[] {
  const followed = pages.map((page): AdHocPage => {
    const config = pageKindOf(page.pageKind)?.follow?.(page.config, pages as AdHocPage[], dataSets) ?? page.config;
    return config === page.config ? page : ({ ...page, config } as AdHocPage);
  });
  return followed.some((page, place) => page !== pages[place]) ? followed : (pages as AdHocPage[]);
}

/** The first page of an analysis: what it asked for before it had pages, or an empty component. */
function firstPage({ query, view }: Record<string, unknown>): AdHocPage {
  const page = createAdHocPage('component');
  const config = { ...page.config, ...(isRecord(query) && { query }), ...(isRecord(view) && { view }) };
  return { ...page, config } as AdHocPage;
}

const isHidden = ({ hidden }: Pick<AdHocPage, 'hidden'>) => hidden === true;

function readPage(page: AdHocPage): AdHocPage {
  if (!isKnownPage(page)) return page;
  const hidden = isHidden(page);
  const name = String(page.name ?? '');
  const config = pageKindOf(page.pageKind)?.read?.(page.config) ?? page.config;
  const isSame = page.name === name && page.hidden === hidden && page.config === config;
  return isSame ? page : ({ ...page, name, hidden, config } as AdHocPage);
}

/** Whether anything can be read of what the server has. An empty analysis must not take the place of a damaged one. */
export const isReadable = (saved: unknown): boolean =>
  typeof saved !== 'string' || saved === '' || parse(saved) !== undefined;

/** The setting of an analysis of any age, and perhaps as text, with at least one page to show. What it doesn't know stays. */
export function normalizeAdHocSetting(saved: unknown = {}): AdHocSetting {
  const setting = recordOf(typeof saved === 'string' ? parse(saved) : saved);
  const workspace = recordOf(setting.workspace);
  const stored = recordsIn(workspace.pages) as unknown as AdHocPage[];
  const known = (stored.some(isKnownPage) ? stored : [...stored, firstPage(setting)]).map(readPage);
  const first = known.find(isKnownPage)!;
  const shown = known.some(isShownPage)
    ? known
    : known.map((page) => (page === first ? { ...page, hidden: false } : page));
  const data = recordOf(setting.data);
  const pages = followPages(shown, Array.isArray(data.dataConfig) ? dataSetsOf({ data }) : null);
  const active =
    pages.find((page) => isShownPage(page) && page.id === workspace.activePageId) ?? pages.find(isShownPage);
  return {
    ...setting,
    analysis_mode: 'ad_hoc',
    version: Math.max(VERSION, Number(setting.version) || 0),
    workspace: { ...workspace, activePageId: active!.id, pages },
  } as AdHocSetting;
}
