/*
 * Loads the published reports and forms as one list and arranges it for pickers. Each record gets
 * a key that joins its kind and its id, and entry forms hold that key as their chosen value. The
 * list is read once for both kinds, then grouped by publisher, where only the records themselves
 * can be picked.
 */
import groupBy from 'lodash/groupBy';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import type { EntryType } from '../../../services/portal';
import { getFormPubliclist, getReportPubliclist, type PublishedItem } from '../../../services/publishing';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { viewedKind } from '../../../shell/ui/viewers';

/** Something that an entry can show. */
export interface PublishRecord extends PublishedItem {
  /** Reports and forms are numbered apart. */
  key: string;
  entryType: EntryType;
}

const FORM = 3;

/**
 * Types 1 and 2 share the prefix "report", as does a missing type: type 2 with id 5 gives
 * "report:5", type 3 gives "form:5". An id of 0 still gets a key.
 */
export const contentKey = (type: EntryType | undefined, id: Id | null | undefined): string | undefined =>
  id === undefined || id === null || id === '' ? undefined : `${type === FORM ? 'form' : 'report'}:${id}`;

async function readPublished(): Promise<PublishRecord[]> {
  // If either list fails, the whole read fails, so a picker never shows half of the content as if
  // it were all.
  const [reports, forms] = await Promise.all([getReportPubliclist(), getFormPubliclist()]);
  return [
    ...reports.map((item): PublishRecord => {
      const entryType = viewedKind(item) === 'spreadsheet' ? 2 : 1;
      return { ...item, entryType, key: contentKey(entryType, item.id)! };
    }),
    ...forms.map((item): PublishRecord => ({ ...item, entryType: FORM, key: contentKey(FORM, item.id)! })),
  ];
}

/** All that is published, for the pickers. */
export function usePublished() {
  const { value, loading, hasFailed, reload } = useLoaded('all', readPublished);
  // The fallback array is made inside the memo; a new one on each render would make the publisher
  // tree be built again each time.
  return useMemo(() => ({ records: value ?? [], loading, hasFailed, reload }), [value, loading, hasFailed, reload]);
}

export type Published = ReturnType<typeof usePublished>;

interface Choice {
  value: string;
  title: string;
  /** With the publisher. */
  label: string;
  selectable?: boolean;
  children?: Choice[];
}

/** The records under the people who have published them. */
export function usePublisherTree(records: readonly PublishRecord[]): Choice[] {
  const { t } = useTranslation('pages/dataPortalManagement');
  const unknown = t('weizhiyonghu');
  return useMemo(() => {
    // Records without a user share the group of the empty name, which then gets the translated
    // title.
    return Object.entries(groupBy(records, ({ user }) => user ?? '')).map(([user, own]) => {
      const title = user || unknown;
      const children = own.map(({ key, name }) => ({ value: key, title: name, label: `${title} / ${name}` }));
      return { value: `user-${user || 'unknown'}`, title, label: title, selectable: false, children };
    });
  }, [records, unknown]);
}
