/** Texts of a page that their author is still writing. They outlive the panel in which they stand, and the login. */
import type { TFunction } from 'i18next';
import { createContext, use, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { Id } from '../../../contracts/widget';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { nameOf, type Place, type TextName, textAt, withText } from './texts';
import type { EditedPage } from './useEditedPage';

interface Draft {
  text: string;
  /** What stood there when it was begun. */
  from: string;
  /** Why it could not be taken over. */
  mistake?: string;
}

type Drafts = Readonly<Partial<Record<Place, Draft>>>;
type DraftStore = StoreApi<Drafts>;
type Page = Pick<EditedPage, 'document' | 'edit'>;

export const DraftsContext = createContext<DraftStore>(createStore<Drafts>(() => ({})));

export const placesOf = (drafts: Drafts): Place[] => Object.keys(drafts) as Place[];

export function useDrafts(report: Id): DraftStore {
  const left: { work: Drafts } | undefined = useLeftDesign<Drafts>(`texts of live page ${report}`, undefined, () => {
    const drafts: Drafts = store.getState();
    return placesOf(drafts).length > 0 && { work: drafts, from: undefined };
  });
  const [store] = useState((): DraftStore => createStore<Drafts>(() => left?.work ?? {}));
  return store;
}

type Label = TFunction<'pages/htmlBi'>;

export const labelOf = (name: TextName, t: Label): string =>
  name === 'prefix' ? t('prefix') : name === 'body_html' || name === 'css' ? t(`texts.${name}`) : t(`json.${name}`);

/** Takes texts over into the page, in one step. One that is no good stays a draft; gives the name of the first of these. */
export function takeDrafts(store: DraftStore, page: Page, t: Label, places = placesOf(store.getState())): string {
  const drafts = { ...store.getState() };
  let { document } = page;
  let refused = '';
  for (const place of places) {
    const draft = drafts[place];
    if (!draft || textAt(document, place) === undefined) continue;
    try {
      document = withText(document, place, draft.text, () => labelOf(nameOf(place), t));
      delete drafts[place];
    } catch (error) {
      drafts[place] = { ...draft, mistake: error instanceof Error ? error.message : String(error) };
      refused ||= labelOf(nameOf(place), t);
    }
  }
  if (document !== page.document) void page.edit(document);
  store.setState(drafts, true);
  return refused;
}

/** The text at one place, as its author is writing it. */
export function useText(place: Place, page: Page) {
  const { t } = useTranslation('pages/htmlBi');
  const store = use(DraftsContext);
  const draft = useStore(store, (drafts) => drafts[place]);
  const value = textAt(page.document, place) ?? '';
  const write = (text: string) => {
    const { [place]: begun, ...others } = store.getState();
    const from = begun?.from ?? value;
    store.setState(text === value ? others : { ...others, [place]: { text, from } }, true);
  };
  return {
    label: labelOf(nameOf(place), t),
    text: draft?.text ?? value,
    write,
    isDraft: draft !== undefined,
    hasChangedSince: draft !== undefined && draft.from !== value,
    mistake: draft?.mistake,
    discard: () => write(value),
    take: () => void takeDrafts(store, page, t, [place]),
  };
}
