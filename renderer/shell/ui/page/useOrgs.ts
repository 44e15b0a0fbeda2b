/*
 * Offers the organisations from the store as menu items and carries out the switch to one of them.
 * A choice first has to pass the question about unsaved work, then the server's agreement, and
 * only then does the client change over and go to the start page.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { chooseOrgAPI, getOrgsAPI } from '../../../services/account';
import { selectOrgId, selectOrgs, selectUser } from '../../core/auth';
import { failureText } from '../../core/failures';
import { changeOrganisation } from '../../core/organisation';
import { useAppStore } from '../../core/store';
import { useMessage } from '../feedback/ContextHolderProvier';
import { confirmLeaving } from '../hooks/useUnsavedChanges';

/** The user's organisations, and the switch between them. */
export function useOrgs() {
  const list = useAppStore(selectOrgs);
  const current = useAppStore(selectOrgId);
  const user = useAppStore(selectUser);
  const message = useMessage();
  const navigate = useNavigate();
  const items = list.map(({ id, name }) => ({ key: String(id), label: name }));
  const [isEntering, setEntering] = useState(false);
  const organisation = user?.organization as { name?: string } | undefined;

  async function enter(key: string): Promise<void> {
    // The order spares the user a needless question: the present organisation and a choice made
    // during a switch are dropped before unsaved work is asked about.
    if (key === String(current) || isEntering || !(await confirmLeaving())) return;
    setEntering(true);
    try {
      const org = list.find(({ id }) => String(id) === key);
      const entered = await chooseOrgAPI({ id: org?.id ?? key });
      // When the answer has no user, the present one is carried over with the chosen organisation
      // set in it.
      await changeOrganisation({ ...entered, user: entered.user ?? { ...user, org } }, async () => {
        // While no page shows: else the present one would load once more.
        await navigate('/', { replace: true, flushSync: true });
        return getOrgsAPI({ skipErrorMessage: true }); // the switch succeeds without it
      });
    } catch (failure) {
      message.error(await failureText(failure));
    } finally {
      // Also after a failure, so that the menu takes a choice again.
      setEntering(false);
    }
  }

  return {
    list,
    /** The server has not agreed yet; until then another choice is ignored. */
    isEntering,
    selectedLabel:
      items.find(({ key }) => key === String(current))?.label ?? user?.org?.name ?? organisation?.name ?? '',
    menuProps: { items, onClick: ({ key }: { key: string }) => void enter(key) },
  };
}
