import type { AdHocPage, ComponentPageConfig, PageKind } from '../../../contracts/workspace';
import { deepCopy, isRecord, recordOf, recordsIn } from '../../../kernel/records';
import { createVisualEncodings } from '../encodings/capabilities';
import { t } from '../texts';
import { pageKindOf, registerPageKind } from './pageKinds';

/*
 * The pages of an analysis. A page of a kind that nobody knows here, made by a newer client, keeps its place in the list, and is
 * neither shown nor changed.
 */

export const createComponentConfig = (): ComponentPageConfig => ({
  chartType: 'Bar',
  chartProperties: {},
  componentStyle: {},
  query: {
    ...{ rows: [], drilldown: {}, columns: [], measures: [], filters: [], sorts: [] },
    encodings: createVisualEncodings(),
  },
  view: { mode: 'pivot_table' },
});

/** What a record lacks of its parts, or has written as something else, is as in a new one. */
function withParts<Config extends object>(stored: unknown, usual: Config): Config {
  const record = recordOf(stored);
  const mended = Object.entries(usual).flatMap(([key, part]): [string, unknown][] => {
    const own = record[key];
    if (Array.isArray(part)) return Array.isArray(own) && own.every(isRecord) ? [] : [[key, recordsIn(own)]];
    return (isRecord(part) ? isRecord(own) : typeof own === typeof part) ? [] : [[key, part]];
  });
  return (mended.length === 0 ? record : { ...record, ...Object.fromEntries(mended) }) as Config;
}

function readComponentConfig(stored: unknown): ComponentPageConfig {
  const usual = createComponentConfig();
  const config = withParts(stored, usual);
  const query = withParts(config.query, usual.query);
  return query === config.query ? config : { ...config, query };
}

registerPageKind('component', {
  get label() {
    return t('component');
  },
  tone: '#4c9e92',
  createConfig: createComponentConfig,
  read: readComponentConfig,
  uses: () => false,
});

export const isKnownPage = ({ id, pageKind }: AdHocPage): boolean =>
  String(id ?? '') !== '' && pageKindOf(pageKind) !== undefined;

/** Those with a tab. */
export const isShownPage = (page: AdHocPage): boolean => isKnownPage(page) && !page.hidden;

/** A page of a kind that nobody knows becomes a component. */
export function createAdHocPage(kind: PageKind, pages: readonly AdHocPage[] = []): AdHocPage {
  const pageKind = pageKindOf(kind) ? kind : 'component';
  const { label, createConfig } = pageKindOf(pageKind)!;
  const number = pages.filter((page) => page.pageKind === pageKind).length + 1;
  const page = { id: crypto.randomUUID(), name: `${label}${number}`, pageKind, hidden: false, config: createConfig() };
  return page as AdHocPage;
}

export function getUniquePageName(preferred: unknown, pages: readonly AdHocPage[] = []): string {
  const base = String(preferred ?? '').trim() || t('unnamedPage');
  const taken = new Set(pages.map(({ name }) => String(name ?? '').trim()));
  let name = base;
  for (let copy = 2; taken.has(name); copy++) name = `${base}${copy}`;
  return name;
}

/** The page to show in place of this one: the next on its right, else on its left. */
export function getNextVisiblePageId(
  pages: readonly AdHocPage[],
  pageId: string,
  excluded: readonly string[] = [],
): string | null {
  const place = pages.findIndex(({ id }) => id === pageId);
  const isWanted = (page: AdHocPage) => isShownPage(page) && !excluded.includes(page.id);
  const found =
    pages.slice(place + 1).find(isWanted) ??
    pages.slice(0, Math.max(0, place)).findLast(isWanted) ??
    pages.find(isWanted);
  return found?.id ?? null;
}

/** The pages that show a component. */
export const getComponentPageReferences = (pages: readonly AdHocPage[], componentPageId: string): AdHocPage[] =>
  pages.filter((page) => pageKindOf(page.pageKind)?.uses(page.config, componentPageId));

/** The copy stands right of its page. */
export function copyAdHocPage(pages: readonly AdHocPage[], pageId: string): { pages: AdHocPage[]; copy?: AdHocPage } {
  const place = pages.findIndex(({ id }) => id === pageId);
  const page = pages[place];
  if (!page) return { pages: [...pages] };
  const copy = { ...deepCopy(page), id: crypto.randomUUID(), name: getUniquePageName(page.name, pages), hidden: false };
  return { pages: pages.toSpliced(place + 1, 0, copy), copy };
}

/** Puts a tab in the place of another one. Pages without a tab stay where they are. */
export function movePage(pages: readonly AdHocPage[], pageId: string, targetId: string): AdHocPage[] {
  const shown = pages.filter(isShownPage);
  const [from, to] = [pageId, targetId].map((wanted) => shown.findIndex(({ id }) => id === wanted));
  if (from === to || from! < 0 || to! < 0) return pages as AdHocPage[];
  const moved = shown.toSpliced(from!, 1).toSpliced(to!, 0, shown[from!]!);
  return pages.map((page) => (isShownPage(page) ? moved.shift()! : page));
}
