import isEqual from 'lodash/isEqual';
import type { AdHocDataSet, AdHocPage, AdHocSetting } from '../../../contracts/workspace';
import { joinLists } from '../../../kernel/join';
import { dataSetsOf } from './dataSets';
import { getComponentPageReferences } from './pages';
import { followPages } from './setting';

/** What a colleague has saved while somebody works on the same analysis. */
export interface Joined {
  /** Puts it into any state of the author's pages, so that no step back undoes the colleague's work. */
  pages(own: readonly AdHocPage[]): AdHocPage[];
  /** The same for the data sets that the author has by then. */
  dataSets(own: AdHocDataSet[]): AdHocDataSet[];
  /** The pages that both have changed: there the author's work counts. "" stands for their order. */
  clashes: string[];
}

interface Versions {
  /** What the author began with, and what he has now. */
  before: AdHocSetting;
  own: AdHocSetting;
  /** What the server had then, and what it has now. */
  known: AdHocSetting;
  latest: AdHocSetting;
}

type Pages = ReadonlyMap<string, AdHocPage>;
const byId = (pages: readonly AdHocPage[]): Pages => new Map(pages.map((page) => [page.id, page]));

/** The pages that one side has changed, added or taken out. Dashboards that only follow their components are as before. */
function changesOf(before: AdHocSetting, after: AdHocSetting): Set<string> {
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
  return new Set([...old.keys(), ...now.keys()].filter(isTouched));
}

const joinOrder = joinLists<string>({ keyOf: (id) => id, isOrdered: true });
const joinDataSets = joinLists<AdHocDataSet>({ keyOf: ({ id }) => id });

/** Joins the work of two authors page by page. */
export function joinAnalyses({ before, own, known, latest }: Versions): Joined {
  const [mine, theirs] = [changesOf(before, own), changesOf(known, latest)];
  const [first, held, stored] = [before, own, latest].map(({ workspace }) => byId(workspace.pages)) as [
    Pages,
    Pages,
    Pages,
  ];
  const both = new Set([...mine].filter((id) => theirs.has(id) && !isEqual(held.get(id), stored.get(id))));
  const orderOf = (pages: Pages) => joinOrder([...first.keys()], [...pages.keys()], [...stored.keys()]);
  const pagesIn = (pages: readonly AdHocPage[]): AdHocPage[] => {
    const now = byId(pages);
    const ids = orderOf(now).value;
    // The colleague has taken out what the author has changed.
    const kept = [...both].filter((id) => now.has(id) && !ids.includes(id));
    const joined = [...ids, ...kept].flatMap(
      (id) => (theirs.has(id) && !both.has(id) ? stored.get(id) : (now.get(id) ?? stored.get(id))) ?? [],
    );
    // As in the designer, a component that a page shows stays: one has taken it out, and the other one uses it.
    const gone = [...new Map([...first, ...stored, ...now]).values()].filter((page) => !joined.includes(page));
    const used = gone.filter(
      ({ id }) => !joined.some((page) => page.id === id) && getComponentPageReferences(joined, id).length > 0,
    );
    return [...joined, ...used];
  };
  const text = JSON.stringify(pagesIn(own.workspace.pages));
  const dataSetsIn = (dataSets: AdHocDataSet[]): AdHocDataSet[] => {
    const others = dataSetsOf(latest);
    const joined = joinDataSets(dataSetsOf(before), dataSets, others).value;
    // One has taken out what a page of the other one asks.
    const lost = [...dataSets, ...others].filter(
      ({ id }, place, all) =>
        text.includes(`"dataSetId":${JSON.stringify(String(id))}`) &&
        !joined.some((one) => String(one.id) === String(id)) &&
        all.findIndex((one) => String(one.id) === String(id)) === place,
    );
    return [...joined, ...lost];
  };
  return {
    pages: pagesIn,
    dataSets: dataSetsIn,
    clashes: [...[...both].map((id) => (held.get(id) ?? stored.get(id))?.name ?? ''), ...orderOf(held).clashes],
  };
}
