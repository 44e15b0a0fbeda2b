/** What was typed for steps when a login ended, as it waits for the next one in the browser's storage. */
import type { FieldSchema, FlowStep } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { SECRET } from '../../../shell/ui/saving/useLeftForm';
import { propsOf } from '../form/factory';
import type { Draft } from './FlowSession';

const isSecretField = (field: FieldSchema): boolean =>
  field.type === 'password' || Boolean(propsOf(field).password) || Boolean(field.children?.some(isSecretField));

/** Also the rows of a dictionary, such as the headers of a request, have names. */
function holdsSecret(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(holdsSecret);
  if (!isRecord(value)) return false;
  return Object.entries(value).some(
    ([name, one]) => SECRET.test(name) || (name === 'key' && SECRET.test(String(one))) || holdsSecret(one),
  );
}

function storable({ params, known, app, fields = [], withheld = [] }: Draft): Draft {
  const names = new Set(withheld);
  for (const field of fields) if (isSecretField(field)) names.add(field.key);
  for (const [name, value] of [params, known].flatMap((values) => Object.entries(values ?? {}))) {
    if (holdsSecret({ [name]: value })) names.add(name);
  }
  const plain = (values: Json | undefined) =>
    values && Object.fromEntries(Object.entries(values).filter(([name]) => !names.has(name)));
  return { params: plain(params), known: plain(known), app, withheld: [...names] };
}

export const storableDrafts = (drafts: Readonly<Record<string, Draft>>): Record<string, Draft> =>
  Object.fromEntries(Object.entries(drafts).map(([id, draft]) => [id, storable(draft)]));

/** What was withheld is as the server has it. */
export function completeDraft(draft: Draft | undefined, { params }: FlowStep): Draft | undefined {
  if (!draft?.withheld?.length) return draft;
  const stored = Object.fromEntries(Object.entries(params ?? {}).filter(([name]) => draft.withheld?.includes(name)));
  const whole = (values: Json | undefined) => values && { ...stored, ...values };
  return { ...draft, params: whole(draft.params), known: whole(draft.known), withheld: undefined };
}
