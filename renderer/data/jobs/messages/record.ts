/** A message as its editor holds it, and what it lacks before it can be sent. */

import type { PushTaskRecord, Receiver } from '../../../contracts/jobs';
import type { Id } from '../../../contracts/widget';
import { type Join, joinLists, joinRecords, joinValues, joinWhole } from '../../../kernel/join';
import { readSchedule, type ScheduleDraft, writeSchedule } from '../../../kernel/schedule';
import type { TextIn } from '../../../locales/texts';
import { scheduleMistake } from '../../../shell/ui/schedule/ScheduleFields';
import type { Missing } from '../parts/JobEditor';
import type { Translate } from '../parts/jobColumns';
import { MAIL } from './channels';

/** Title and text in the form that the server reads. */
export type MessageContent = Pick<PushTaskRecord, 'title' | 'content' | 'data_sheet' | 'params'>;

/**
 * Fields of all channels side by side; which of them count is decided by the type that is handed
 * over separately.
 */
type Addressees = Pick<PushTaskRecord, 'email_from' | 'email_to' | 'email_cc' | 'email_bcc' | 'app' | 'receivers'>;

export interface MessageForm extends Addressees {
  name: string;
  schedule: ScheduleDraft;
  message: MessageContent;
}

/**
 * A function and not a constant, so that each new message gets arrays of its own.
 */
export const newMessage = (): MessageForm => ({
  name: '',
  schedule: { ...readSchedule({}), times: ['08:00'] },
  message: { title: '', content: '', data_sheet: '', params: [] },
});

/**
 * Fills in what the editor's text fields need, but leaves absent addressees undefined; the
 * functions below cope with that.
 */
export function messageForm(record: PushTaskRecord): MessageForm {
  const { name, title = '', content = '', data_sheet = '', params = [] } = record;
  const { email_from, email_to, email_cc, email_bcc, app, receivers } = record;
  return {
    name,
    schedule: readSchedule(record),
    message: { title, content, data_sheet, params },
    ...{ email_from, email_to, email_cc, email_bcc, app, receivers },
  };
}

/** What a new message is stored as: what belongs to other channels stays out. */
export function transformPushTaskFormToApi(form: MessageForm, type: number): Partial<PushTaskRecord> {
  // For mail the app and receivers are dropped, and for other channels the four mail fields, even
  // if the form still holds them.
  const { app, receivers, email_from, email_to, email_cc, email_bcc } = form;
  return {
    type,
    ...messageChanges({ name: form.name, schedule: form.schedule, message: form.message }),
    ...(type === MAIL
      ? {
          email_from,
          email_to: addressesIn(email_to),
          email_cc: addressesIn(email_cc),
          email_bcc: addressesIn(email_bcc),
        }
      : { app, receivers: receivers ?? { users: [], departments: [] } }),
  };
}

/** What was changed in the form, as the server keeps it. */
export function messageChanges({ name, schedule, message, ...changes }: Partial<MessageForm>): Partial<PushTaskRecord> {
  // Only lists that are among the changes are normalised. Without this test, a change of the name
  // alone would also send three empty lists and wipe the stored addresses.
  const lists = (['email_to', 'email_cc', 'email_bcc'] as const).filter((list) => list in changes);
  // The order matters: the normalised lists come after the raw changes and replace them. Schedule
  // and message are spread flat, since the record has no such members.
  return {
    ...changes,
    ...Object.fromEntries(lists.map((list) => [list, addressesIn(changes[list])])),
    ...(name !== undefined && { name: name.trim() }),
    ...(schedule && writeSchedule(schedule)),
    ...message,
  };
}

/** Nobody changes a receiver, but names may have been read anew. */
const joinReceivers: Join<Receiver[]> = (...lists) => {
  // Joined by id, so that a person whose name alone differs does not count as a change.
  const [before, own, theirs] = lists.map((list = []) => list.map(({ id }) => id)) as [Id[], Id[], Id[]];
  // The lists come as before, own and theirs, and a later entry replaces an earlier one: of two
  // names for one id, theirs is kept.
  const known = new Map(lists.flatMap((list = []) => list.map((one) => [one.id, one])));
  const { value, clashes } = joinValues(before, own, theirs);
  // Turns the joined ids back into receivers.
  return { value: value.flatMap((id) => known.get(id) ?? []), clashes };
};
const joinAddresses: Join<string[] | undefined> = (...lists) => {
  const [before, own, theirs] = lists.map(addressesIn) as [string[], string[], string[]];
  return joinValues(before, own, theirs);
};
/**
 * Parameters are matched by name, so changes to two different ones can be joined.
 */
const joinTexts = joinRecords<MessageContent>({ members: { params: joinLists({ keyOf: ({ name }) => name }) } });

/** What two people may do to one message at the same time. */
export const messageJoins: { [Name in keyof MessageForm]?: Join<MessageForm[Name]> } = {
  ...{ email_to: joinAddresses, email_cc: joinAddresses, email_bcc: joinAddresses },
  receivers: joinRecords<MessageForm['receivers']>({
    members: { users: joinReceivers, departments: joinReceivers },
  }),
  // Title and text hold values of the same sheet: of another one they would have none.
  message: (before, own, theirs) =>
    before.data_sheet === own.data_sheet && before.data_sheet === theirs.data_sheet
      ? joinTexts(before, own, theirs)
      : joinWhole(before, own, theirs),
};

/** Older records hold one text with commas. */
export function addressesIn(value: unknown): string[] {
  // An array is handed back as it is, not copied, so callers must not change the result.
  if (Array.isArray(value)) return value;
  return typeof value === 'string' ? value.split(',').filter((address) => address.trim()) : [];
}

export const isAddress = (text: string): boolean => /^[^\s@,;]+@[^\s@,;]+\.[^\s@,;.]+$/.test(text.trim());

/**
 * Gathers everything that is lacking in the order of the steps, each with the step in which it can
 * be mended; an empty list means that the message is complete.
 */
export function missingIn(form: MessageForm, type: number, t: Translate): Missing[] {
  const missing: Missing[] = [];
  // Takes anything falsy as lacking, which is why callers may pass a trimmed text or a length.
  const need = (step: string, isThere: unknown, key: TextIn<'pages/datapush', 'missing'>) => {
    if (!isThere) missing.push({ step, text: t(`pages/datapush:missing.${key}`) });
  };
  need('basic', form.name?.trim(), 'name');
  const wrongTimes = scheduleMistake(form.schedule, t);
  if (wrongTimes) missing.push({ step: 'basic', text: wrongTimes });
  if (type === MAIL) {
    // Copies are checked for their form as well, though only the main list has to hold somebody.
    const addresses = [form.email_to, form.email_cc, form.email_bcc].flatMap(addressesIn);
    need('strategy', form.email_from, 'sender');
    need('strategy', addressesIn(form.email_to).length, 'recipient');
    // Names the first wrong address only; the next one shows up once this is corrected.
    const wrong = addresses.find((address) => !isAddress(address));
    if (wrong) missing.push({ step: 'strategy', text: t('pages/datapush:missing.address', { address: wrong }) });
  } else {
    const { users = [], departments = [] } = form.receivers ?? {};
    need('strategy', form.app, 'application');
    // Either kind is enough: a message to one department needs no single users.
    need('strategy', users.length || departments.length, 'receiver');
  }
  need('content', form.message?.content?.trim(), 'text');
  return missing;
}
