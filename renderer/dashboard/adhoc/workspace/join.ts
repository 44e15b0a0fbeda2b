import isEqual from 'lodash/isEqual';
import type { AdHocDataSet, AdHocPage, AdHocSetting } from '../../../contracts/workspace';
import { dataSetsOf } from './dataSets';
import { followPages } from './setting';

/** What a colleague has saved while somebody works on other pages of the same analysis. */
export interface Joined {
  /** Puts it into any state of the author's pages, so that no step back undoes the colleague's work. */
  pages(own: readonly AdHocPage[]): AdHocPage[];
  dataConfig: AdHocDataSet[];
}

interface Versions {
  /** What the author began with, and what he has now. */
  before: AdHocSetting;
  own: AdHocSetting;
  /** What the server had then, and what it has now. */
  known: AdHocSetting;
  latest: AdHocSetting;
}

const byId = (pages: readonly AdHocPage[]) => new Map(pages.map((page) => [page.id, page]));

/**
 * The pages that one side has changed, added or taken out, and whether their order or number is another one. Dashboards
 * that only follow their components have not been changed by anybody.
 */
function changesOf(before: AdHocSetting, after: AdHocSetting): { ids: Set<string>; hasOtherList: boolean } {
  const [old, now] = [byId(before.workspace.pages), byId(after.workspace.pages)];
  const untouched = after.workspace.pages.map((page) =>
    page.pageKind === 'component' ? page : (old.get(page.id) ?? page),
  );
  const followed = byId(followPages(untouched, null));
  const isTouched = (id: string) => {
    const [first, page] = [old.get(id), now.get(id)];
    if (!first || !page) return true;
    return !isEqual(page.pageKind === 'component' ? first : followed.get(id), page);
  };
  const ids = new Set([...old.keys(), ...now.keys()].filter(isTouched));
  return { ids, hasOtherList: !isEqual([...old.keys()], [...now.keys()]) };
}

/** Joins the work of two authors page by page. Nothing where both have changed the same: then one of them has to decide. */
export function joinAnalyses({ before, own, known, latest }: Versions): Joined | undefined {
  const [mine, theirs] = [changesOf(before, own), changesOf(known, latest)];
  if ((mine.hasOtherList && theirs.hasOtherList) || [...mine.ids].some((id) => theirs.ids.has(id))) return undefined;
  const hasOtherData = !isEqual(dataSetsOf(known), dataSetsOf(latest));
  if (hasOtherData && !isEqual(dataSetsOf(before), dataSetsOf(own))) return undefined;
  const stored = byId(latest.workspace.pages);
  return {
    pages(pages) {
      const held = byId(pages);
      const ids = theirs.hasOtherList ? [...stored.keys()] : [...held.keys()];
      return ids.flatMap((id) => (theirs.ids.has(id) ? stored.get(id) : (held.get(id) ?? stored.get(id))) ?? []);
    },
    dataConfig: dataSetsOf(hasOtherData ? latest : own),
  };
}
