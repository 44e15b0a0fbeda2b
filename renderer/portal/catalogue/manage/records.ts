/** Entries and home pages, as their form holds them. */
import type { EntryType, LinkParameter, PortalEntry } from '../../../services/portal';
import { getAdHocDashboardPageId, normalizeLinkParameters, withoutPage } from '../linkParameters';
import { contentKey, type PublishRecord } from './published';

/** Content of the platform in a folder, an outside address there, or a page with which the portal opens. */
export type EntryKind = 'content' | 'link' | 'homepage';

export interface EntryForm {
  name: string;
  note?: string;
  terminals?: string[];
  /** Of home pages: "link" for an address. */
  source?: 'content' | 'link';
  /** Keys of published records. */
  pcContent?: string;
  mobileContent?: string;
  pcLink?: string;
  mobileLink?: string;
  passes?: boolean;
  parameters?: LinkParameter[];
  /** The content of which the entry shows a single page. */
  pageOf?: string;
  /** As it is stored: what the entry shows may not be published any more. */
  type?: EntryType;
}

export const NEW_ENTRY: EntryForm = {
  ...{ name: '', note: '', terminals: ['pc', 'mobile'], source: 'content', passes: false, parameters: [] },
};

const ADDRESS = 4;

export const kindOfEntry = ({ is_homepage, type }: PortalEntry): EntryKind =>
  is_homepage ? 'homepage' : type === ADDRESS ? 'link' : 'content';

const textOf = (value: unknown) => (value === undefined || value === null ? undefined : String(value));

export function formOfEntry(entry: PortalEntry): EntryForm {
  const { name, note, type, pc_src, mobile_src, pc_show, mobile_show } = entry;
  const isLink = type === ADDRESS;
  const [pc, mobile] = [pc_src, mobile_src].map((source) => (isLink ? textOf(source) : contentKey(type, source)));
  return {
    ...{ name, note: note ?? '', type, source: isLink ? 'link' : 'content' },
    terminals: [...(pc_show ? ['pc'] : []), ...(mobile_show ? ['mobile'] : [])],
    ...{ pcContent: isLink ? undefined : pc, mobileContent: isLink ? undefined : mobile },
    ...{ pcLink: isLink ? pc : undefined, mobileLink: isLink ? mobile : undefined },
    passes: entry.parameter_passing_enabled ?? false,
    parameters: entry.link_parameters ?? [],
    pageOf: getAdHocDashboardPageId(entry.link_parameters) && pc,
  };
}

type EntryFields = Omit<PortalEntry, 'id' | 'create_time' | 'folder'> & { type: EntryType };

/** The record that a form makes. An entry that shows content takes its kind from that. */
export function entryOfForm(form: EntryForm, kind: EntryKind, records: readonly PublishRecord[]): EntryFields {
  const { name, note = '', terminals = [], passes = false, parameters = [] } = form;
  const common = { name: name.trim(), note };
  const isHomepage = kind === 'homepage';
  const isLink = kind === 'link' || (isHomepage && form.source === 'link');
  const shown = { pc_show: terminals.includes('pc'), mobile_show: terminals.includes('mobile') };
  if (isLink) {
    const [pc_src, mobile_src] = [form.pcLink, form.mobileLink].map((address) => address?.trim() || undefined);
    if (isHomepage) {
      const has = { pc_show: pc_src !== undefined, mobile_show: mobile_src !== undefined };
      return { ...common, type: ADDRESS, pc_src, mobile_src, ...has, is_homepage: true };
    }
    const link_parameters = normalizeLinkParameters(parameters, passes);
    return { ...common, type: ADDRESS, pc_src, ...shown, parameter_passing_enabled: passes, link_parameters };
  }
  const [pc, mobile] = [form.pcContent, form.mobileContent];
  // Other content has no such page.
  const page = form.pageOf && { link_parameters: pc === form.pageOf ? parameters : withoutPage(parameters) };
  const recordOf = (key: string | undefined) => records.find((record) => record.key === key);
  const idOf = (key: string | undefined) => recordOf(key)?.id ?? key?.split(':')[1];
  const pcPart = { pc_src: idOf(pc), pc_name: recordOf(pc)?.name, ...page };
  const type = recordOf(pc)?.entryType ?? form.type ?? 1;
  if (!isHomepage) return { ...common, type, ...pcPart, ...shown };
  const mobilePart = { mobile_src: idOf(mobile), mobile_name: recordOf(mobile)?.name };
  const has = { pc_show: pc !== undefined, mobile_show: mobile !== undefined };
  return { ...common, type, ...pcPart, ...mobilePart, ...has, is_homepage: true };
}

type StoredParts = Partial<EntryFields> & { page?: Partial<EntryFields> };

/** What is saved of an entry that is there already. What a home page shows is one choice, made of several members. */
export function storedParts(form: EntryForm, kind: EntryKind, records: readonly PublishRecord[]): StoredParts {
  const { type, is_homepage, ...record } = entryOfForm(form, kind, records);
  if (!is_homepage) return record;
  const { name, note, mobile_src = null, mobile_name = '', ...page } = record;
  return { name, note, page: { type, ...page, mobile_src, mobile_name } };
}
