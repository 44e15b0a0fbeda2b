import type { AdHocPage, ComponentPageConfig, ComponentQuery, PageKind } from '../../../contracts/workspace';
import { deepCopy, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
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
    if (Array.isArray(part)) return Array.isArray(own) ? [] : [[key, part]];
    return (isRecord(part) ? isRecord(own) : typeof own === typeof part) ? [] : [[key, part]];
  });
  return (mended.length === 0 ? record : { ...record, ...Object.fromEntries(mended) }) as Config;
}

/** The same record where reading changes none of its members. */
function mapMembers<Members extends object>(members: Members, read: (value: unknown, key: string) => unknown): Members {
  const next = Object.entries(members).map(([key, value]) => [key, read(value, key)] as const);
  const isSame = next.every(([key, value]) => value === members[key as keyof Members]);
  return isSame ? members : (Object.fromEntries(next.filter(([, value]) => value !== undefined)) as Members);
}

/** The same for a list. */
function mapEntries(list: unknown, read: (entry: unknown) => unknown): unknown[] {
  const given = Array.isArray(list) ? list : [];
  const next = given.map(read).filter((entry) => entry !== undefined);
  return next.length === given.length && next.every((entry, place) => entry === given[place]) ? given : next;
}

const recordAt = (entry: unknown): PlainRecord | undefined => (isRecord(entry) ? entry : undefined);

/** A field of any age: some stand on their shelves by their names alone, and servers write null for what is empty. */
function readField(stored: unknown): PlainRecord | undefined {
  if (typeof stored === 'string' && stored) return { field: stored, name: stored };
  if (!isRecord(stored) || stored.conditions === undefined) return recordAt(stored);
  const conditions = mapEntries(stored.conditions, (group) =>
    isRecord(group)
      ? mapMembers(group, (value, key) => (key === 'params' ? mapEntries(value, recordAt) : value))
      : undefined,
  );
  return conditions === stored.conditions ? stored : { ...stored, conditions };
}

const SHELVES = ['rows', 'columns', 'measures', 'filters'];
const readFields = (stored: unknown) => mapEntries(stored, readField);

function readQuery(query: ComponentQuery): ComponentQuery {
  const channels = (encodings: unknown) =>
    mapMembers(recordOf(encodings), (channel) =>
      isRecord(channel) && Array.isArray(channel.fields)
        ? mapMembers(channel, (value, key) => (key === 'fields' ? readFields(value) : value))
        : channel,
    );
  return mapMembers(query, (value, key) => {
    if (SHELVES.includes(key)) return readFields(value);
    if (key === 'sorts') return mapEntries(value, recordAt);
    if (key === 'drilldown') return mapMembers(value as object, readFields);
    return key === 'encodings' ? channels(value) : value;
  });
}

function readComponentConfig(stored: unknown): ComponentPageConfig {
  const usual = createComponentConfig();
  const config = withParts(stored, usual);
  return mapMembers(config, (value, key) => {
    if (key === 'query') return readQuery(withParts(value, usual.query));
    return key === 'chartProperties' ? mapMembers(value as object, recordAt) : value;
  });
}

export const componentKind = registerPageKind('component', {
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
