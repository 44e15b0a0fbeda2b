/*
 * Keeps the dialogs for creating a group and for managing several conversations in one place, and
 * gives the components beneath it functions to open them through a context. A caller that asks for
 * a group may pass a callback, which gets the group once the server has created it; cancelling
 * drops the callback uncalled.
 */
import { Input } from 'antd';
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConversationGroup } from '../../../services/agent';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { createGroup } from '../state/groups';
import { useAgentPage } from '../state/pageStore';
import { tellFailure } from '../state/tellFailure';
import { BatchDrawer } from './BatchDrawer';

interface PageDialogs {
  /** Asks for the name of a new group. */
  createGroup(onCreated?: (group: ConversationGroup) => void): void;
  /** Opens the list in which several conversations are moved or deleted. */
  manageBatch(): void;
}

/**
 * Without a provider above, both calls do nothing.
 */
const DialogsContext = createContext<PageDialogs>({ createGroup() {}, manageBatch() {} });
export const usePageDialogs = () => useContext(DialogsContext);

/** The dialogs that several places of the page open. */
export function PageDialogsProvider({ children }: { children: ReactNode }) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  // Undefined means closed. The callback is wrapped in an object so that a request without one
  // still opens the dialog.
  const [request, setRequest] = useState<{ onCreated?: (group: ConversationGroup) => void }>();
  const [isManaging, setManaging] = useState(false);
  const [name, setName] = useState('');
  // Created once, so typing a name, which renders this provider, doesn't render all users of the
  // context. The state setters it calls never change.
  const dialogs = useMemo<PageDialogs>(
    () => ({
      createGroup(onCreated) {
        setName('');
        setRequest({ onCreated });
      },
      manageBatch: () => setManaging(true),
    }),
    [],
  );

  async function create() {
    // Enter in the field gets here even while the OK button is disabled.
    if (!name.trim()) return;
    try {
      const group = await createGroup(page, name.trim());
      // Closes the dialog first; the constant request of this render still holds the callback.
      // After a failure this is skipped, and the dialog stays open with the name.
      setRequest(undefined);
      request?.onCreated?.(group);
    } catch (failure) {
      await tellFailure(failure);
    }
  }
  return (
    <DialogsContext value={dialogs}>
      {children}
      <BasicModal
        open={Boolean(request)}
        width={400}
        title={t('aiAgent.createGroup')}
        okButtonProps={{ disabled: !name.trim() }}
        onOk={create}
        onCancel={() => setRequest(undefined)}
      >
        <Input
          autoFocus
          value={name}
          maxLength={50}
          placeholder={t('aiAgent.groupName')}
          onChange={({ target }) => setName(target.value)}
          onPressEnter={() => void create()}
        />
      </BasicModal>
      <BatchDrawer isOpen={isManaging} onClose={() => setManaging(false)} />
    </DialogsContext>
  );
}
