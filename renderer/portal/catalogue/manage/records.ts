/** Entries and home pages, as their form holds them. */
import type { EntryType, LinkParameter, PortalEntry } from '../../../services/portal';
import { normalizeLinkParameters } from '../linkParameters';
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
  return {
    ...{ name, note: note ?? '', source: isLink ? 'link' : 'content' },
    terminals: [...(pc_show ? ['pc'] : []), ...(mobile_show ? ['mobile'] : [])],
    ...(isLink
      ? { pcLink: textOf(pc_src), mobileLink: textOf(mobile_src) }
      : { pcContent: contentKey(type, pc_src), mobileContent: contentKey(type, mobile_src) }),
    passes: entry.parameter_passing_enabled ?? false,
    parameters: entry.link_parameters ?? [],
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
  const recordOf = (key: string | undefined) => records.find((record) => record.key === key);
  const idOf = (key: string | undefined) => recordOf(key)?.id ?? key?.split(':')[1];
  const [pc, mobile] = [form.pcContent, form.mobileContent];
  const pcPart = { pc_src: idOf(pc), pc_name: recordOf(pc)?.name };
  const type = recordOf(pc)?.entryType ?? recordOf(mobile)?.entryType ?? 1;
  if (!isHomepage) return { ...common, type, ...pcPart, ...shown };
  const mobilePart = { mobile_src: idOf(mobile), mobile_name: recordOf(mobile)?.name };
  const has = { pc_show: pc !== undefined, mobile_show: mobile !== undefined };
  return { ...common, type, ...pcPart, ...mobilePart, ...has, is_homepage: true };
}
