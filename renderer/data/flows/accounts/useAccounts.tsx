/*
 * Keeps the accounts of one application together with their dialog, and leads an authorisation
 * from the provider's window back to a checked account. `authorise` opens that window and looks at
 * it by timer; `finish` then asks the server, notes the answer in `refused`, reloads the list and
 * opens the dialog if none is showing. The accounts given out combine the loaded list with these
 * notes.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getOauthUrlIdApi, verif } from '../../../services/authorisation';
import { openOAuth } from '../../../shell/core/windowOps';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { AccountDialog } from './AccountDialog';
import { type Account, type AccountApp, isWorking, sameId } from './accountForm';
import { readAccounts } from './stored';

const LOOK_MS = 1000;

/** The accounts of an application, with the dialog in which they are made and changed: `{accounts.dialog}`. */
export function useAccounts(app: AccountApp) {
  const { t } = useTranslation('pages/flows');
  const message = useMessage();
  const { value, loading, hasFailed, reload } = useLoaded(app.key, readAccounts);
  const [open, setOpen] = useState<{ account?: Account }>();
  // Ids are kept as strings, and each change makes a new set, since the memo below compares by
  // reference.
  const [refused, setRefused] = useState<ReadonlySet<string>>(new Set());
  const windows = useRef(new Set<ReturnType<typeof setInterval>>());
  // Stops the timers on unmounting, so that no closed window is followed up for a component that
  // is gone.
  useEffect(() => () => windows.current.forEach(clearInterval), []);

  // An account without `valid` counts as valid; only an explicit false or a refused check makes it
  // invalid.
  const accounts = useMemo(
    () => value?.map((account) => ({ ...account, valid: account.valid !== false && !refused.has(String(account.id)) })),
    [value, refused],
  );

  /** The provider's page reports nothing: once it has closed, the server knows whether the account works. */
  async function finish(account: Account) {
    // A check that fails, say for lack of a network, counts as an account that doesn't work.
    const works = await verif(account.id).then(isWorking, () => false);
    setRefused((before) => {
      const others = [...before].filter((id) => id !== String(account.id));
      return new Set(works ? others : [...others, String(account.id)]);
    });
    if (works) message.success(t('accounts.authorised'));
    else message.warning(t('accounts.notAuthorised', { name: account.label }));
    await reload();
    setOpen((shown) => shown ?? { account }); // somebody may be typing into another one meanwhile
  }

  /** Opens the provider's page for an account. */
  async function authorise(account: Account): Promise<void> {
    const { url } = await getOauthUrlIdApi({ api: app.key, auth_id: account.id });
    // `canParse` comes first because `new URL` throws on a text such as "/login". Any scheme but
    // http and https ends in the message as well, and no window opens.
    if (!URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol)) {
      return void message.error(t('accounts.wrongAddress'));
    }
    const popup = openOAuth(url);
    // Without a window there is no closing to wait for, so the server is asked at once.
    if (!popup) return finish(account);
    const timer = setInterval(() => {
      if (!popup.closed) return;
      clearInterval(timer);
      windows.current.delete(timer);
      void finish(account);
    }, LOOK_MS);
    windows.current.add(timer);
  }

  // While open, the dialog follows the reloaded list; an account that isn't in it is shown as it
  // was when the dialog opened.
  const dialog = (
    <AccountDialog
      open={Boolean(open)}
      app={app}
      account={open?.account && (accounts?.find(({ id }) => sameId(id, open.account!.id)) ?? open.account)}
      authorise={authorise}
      onSaved={() => void reload()}
      onClose={() => setOpen(undefined)}
    />
  );
  return {
    accounts,
    loading,
    hasFailed,
    reload,
    // An object without an account means a new one, while undefined means that the dialog is
    // closed.
    add: () => setOpen({}),
    edit: (account: Account) => setOpen({ account }),
    authorise,
    dialog,
  };
}
