/** Texts of a page that their author is still writing. They outlive the panel in which they stand, and the login. */
import { createContext, use, useState } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { Id } from '../../../contracts/widget';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';

interface Draft {
  text: string;
  /** What stood there when it was begun. */
  from: string;
}

/** By component, and the text's name in it: "sales/query". Those of the page itself have no component. */
type Drafts = Readonly<Record<string, Draft>>;

export const DraftsContext = createContext<StoreApi<Drafts>>(createStore<Drafts>(() => ({})));

export const componentOf = (place: string): string => place.slice(0, place.indexOf('/'));

export function useDrafts(report: Id): StoreApi<Drafts> {
  const left: { work: Drafts } | undefined = useLeftDesign<Drafts>(`texts of live page ${report}`, undefined, () => {
    const drafts: Drafts = store.getState();
    return Object.keys(drafts).length > 0 && { work: drafts, from: undefined };
  });
  const [store] = useState((): StoreApi<Drafts> => createStore<Drafts>(() => left?.work ?? {}));
  return store;
}

/** The draft at one place, and the way to write it; without a text it is gone. */
export function useDraft(place: string, value: string) {
  const store = use(DraftsContext);
  const draft = useStore(store, (drafts) => drafts[place]);
  const write = (text: string | undefined) => {
    const { [place]: begun, ...others } = store.getState();
    const isDraft = text !== undefined && text !== value;
    store.setState(isDraft ? { ...others, [place]: { text, from: begun?.from ?? value } } : others, true);
  };
  return { draft, write };
}
