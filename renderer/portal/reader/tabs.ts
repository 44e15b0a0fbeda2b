/** The open tabs of the portal: pure rules, so that quick clicks never meet half a change. */

export interface HistoryLabel {
  /** The key of the entry in the tree, "messages", or the address that a report has opened. */
  id: string;
  label: string;
  /** 1 to 4 as entries have it, 5 the messages, 6 an address. */
  type: number;
  isHomepage: boolean;
}

export interface PortalTabs {
  /** In the order in which they were added. */
  allHistoryLabels: HistoryLabel[];
  /** Those whose content stays alive, by id. */
  cached: string[];
  /** A number that grows with each visit. */
  visits: Readonly<Record<string, number>>;
}

export const NO_TABS: PortalTabs = { allHistoryLabels: [], cached: [], visits: {} };

export const MAX_CACHED_TABS = 8;

/** Keeps a tab alive. When there are too many, the one that was not visited for longest goes, home pages last of all. */
export function ensureTabCached(tabs: PortalTabs, id: string, keep = id): PortalTabs {
  if (!id) return tabs;
  const visits = { ...tabs.visits, [id]: Math.max(0, ...Object.values(tabs.visits)) + 1 };
  const cached = tabs.cached.includes(id) ? [...tabs.cached] : [...tabs.cached, id];
  const isHomepage = (one: string) => tabs.allHistoryLabels.some((label) => label.id === one && label.isHomepage);
  while (cached.length > MAX_CACHED_TABS) {
    const others = cached.filter((one) => one !== keep);
    const candidates = others.some((one) => !isHomepage(one)) ? others.filter((one) => !isHomepage(one)) : others;
    const [evicted] = candidates.toSorted((one, other) => (visits[one] ?? 0) - (visits[other] ?? 0));
    if (evicted === undefined) break;
    cached.splice(cached.indexOf(evicted), 1);
    delete visits[evicted];
  }
  return { ...tabs, cached, visits };
}

/** A new label comes last, a known one keeps its place. */
export function openTab(tabs: PortalTabs, label: HistoryLabel): PortalTabs {
  const isKnown = tabs.allHistoryLabels.some(({ id }) => id === label.id);
  const allHistoryLabels = isKnown
    ? tabs.allHistoryLabels.map((one) => (one.id === label.id ? label : one))
    : [...tabs.allHistoryLabels, label];
  return ensureTabCached({ ...tabs, allHistoryLabels }, label.id);
}

/** Gives the tabs that are left, and which one shows then: the one that moved into the place, or the last. */
export function closeTab(tabs: PortalTabs, id: string): { tabs: PortalTabs; next?: string } {
  const place = tabs.allHistoryLabels.findIndex((label) => label.id === id);
  const allHistoryLabels = tabs.allHistoryLabels.filter((label) => label.id !== id);
  const next = (allHistoryLabels[place] ?? allHistoryLabels.at(-1))?.id;
  if (next === undefined) return { tabs: NO_TABS };
  const { [id]: _gone, ...visits } = tabs.visits;
  const left = { allHistoryLabels, cached: tabs.cached.filter((one) => one !== id), visits };
  return { tabs: ensureTabCached(left, next), next };
}

const MARGIN = 40;
const LABEL = 144;
const GAP = 10;

/** The newest labels that fit into the strip, and the others for the list behind it. */
export function stripOf(labels: readonly HistoryLabel[], width: number) {
  const room = Math.floor((width - MARGIN + GAP) / (LABEL + GAP));
  const first = Math.max(0, labels.length - Math.max(0, room));
  return { historyLabel: labels.slice(first), historyLabelMore: labels.slice(0, first) };
}
