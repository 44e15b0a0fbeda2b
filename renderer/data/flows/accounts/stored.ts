import type { Id, Json } from '../../../contracts/widget';
import { type AuthorisationList, getAuthList, getFields, updateAuth } from '../../../services/authorisation';
import { i18n } from '../../../shell/core/translations';
import { getAppKeyObj } from '../../../shell/ui/appKey';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { type Account, type AccountSchema, sameId, splitKey } from './accountForm';

const ALL = 10_000;

export async function readAccounts(key: Id): Promise<Account[]> {
  const { results } = await getAuthList<AuthorisationList>({ ...splitKey(String(key)), count: ALL, ...getAppKeyObj() });
  return results as Account[];
}

/** What a login needs is one decision: of one user's name and another one's password comes nothing. */
export interface AccountParts {
  label: string;
  params: Json;
  /** Settings beside the login. */
  meta: Json;
}

interface AccountChange {
  api: string;
  id: Id;
  known: AccountParts;
  value: AccountParts;
  partsOf(account: Account): AccountParts;
}

/** Saves what is new in an account, which all flows share. Gives nothing when a colleague's work in it shall stay. */
export function changeAccount({ api, id, known, value, partsOf }: AccountChange): Promise<AccountParts | undefined> {
  async function read(): Promise<Account | undefined> {
    const account = (await readAccounts(api)).find((one) => sameId(one.id, id));
    if (!account) return undefined;
    const { params } = await getFields<AccountSchema>({ api, auth_id: id });
    return { ...account, params };
  }
  return saveChanges({
    record: `account of flows ${id}`,
    ...{ known, value, read, partsOf },
    write: (changes) => updateAuth<Account>({ id, data: changes }),
    nameOf: { label: i18n.t('pages/flows:accounts.name'), params: i18n.t('pages/flows:tabs.config') },
  });
}
