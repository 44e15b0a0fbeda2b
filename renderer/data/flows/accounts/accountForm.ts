import type { FieldSchema } from '../../../contracts/flow';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import type { Authorisation } from '../../../services/authorisation';
import { getFormFatory } from '../form/factory';
import { filterEmpty } from '../form/prune';

export interface Account extends Authorisation {
  params?: Json;
  auth_hook_url?: string;
  meta?: Json;
  hook?: AccountHook | null;
  /** False: the application doesn't let it in. */
  valid?: boolean;
}

interface AccountHook {
  uid?: string;
  /** Where the application reports to; known before the account is saved, or only with it. */
  url?: string;
  pre_verify?: boolean;
  extra_setting?: { button_label?: string; fields?: FieldSchema[] };
}

/** What an account is asked for. */
export interface AccountSchema {
  fields?: FieldSchema[];
  hook?: AccountHook | null;
  params?: Json;
  auth_type?: string;
}

/** An application as far as its accounts need it. */
export interface AccountApp {
  /** With its version behind the "@". */
  key: string;
  label: string;
  auth_type?: string;
}

export const NAME = 'mytitle';
export const HOOK = 'auth_hook_url';

/** Nothing in an account refers to a step, and what is secret is masked. */
const plain = (field: FieldSchema): FieldSchema => ({
  ...field,
  widget: { ...field.widget, props: { ...field.widget?.props, allow_reference: false } },
  children: field.children?.map(plain),
});

/** The form of an account: its name first, and the address to which the application reports last. */
export function accountFields(
  fields: readonly FieldSchema[],
  { nameLabel, name, address }: { nameLabel: string; name: string; address?: string },
): FieldSchema[] {
  const own = fields.filter(({ key }) => key !== HOOK).map(plain);
  const title = plain({ key: NAME, label: nameLabel, type: 'str', required: true, default: name });
  const hook: FieldSchema = {
    key: HOOK,
    label: HOOK,
    type: 'str',
    required: true,
    default: address,
    widget: { readonly: true, need_copy: true },
  };
  return [...(own.some(({ key }) => key === NAME) ? [] : [title]), ...own, ...(address ? [hook] : [])];
}

/** "crm@1.0" is the application "crm" in its version "1.0". */
export function splitKey(key: string): { api: string; version?: string } {
  const [api = '', ...rest] = key.split('@');
  return { api, version: rest.join('@') || undefined };
}

export const isSuite = (key: string) => key.includes('WechatSuiteAPI');

export const accountOf = (values: Json): { label: string; params: Json } => {
  const { [NAME]: label, ...params } = values;
  return { label: String(label ?? ''), params };
};

/** What the form of an account starts from. */
export const formOf = ({ label, params }: Pick<Account, 'label' | 'params'>, address?: string): Json => ({
  ...{ ...params, [NAME]: label },
  ...(address && { [HOOK]: address }),
});

/** An account as its form gives it back when nobody has touched it. */
export const untouched = (account: Pick<Account, 'label' | 'params'>, fields: FieldSchema[], address?: string) =>
  accountOf(filterEmpty(getFormFatory({ fields, params: formOf(account, address) }).form, fields));

/** The answer of a test; one that fails says so itself. */
export const isWorking = (answer: unknown) => !(isRecord(answer) && answer.valid === false);

export const sameId = (one: Id | null | undefined, other: Id | null | undefined) => String(one) === String(other);
