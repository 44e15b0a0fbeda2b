/*
 * Lists the user's memories, and lets them be added, edited, deleted, restored, purged or cleared
 * all at once. The table data comes from one local data layer, and its refresh runs after the
 * writes so that the list shows what the server now holds. One dialog serves both adding and
 * editing: the edited memory in state decides its title, its starting values and which call saves
 * it. Deleting happens in two steps, as a deleted memory stays listed and can be restored or
 * purged.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../locales/texts';
import { agentApi } from '../../services/agent';
import type { Memory, MemoryValues } from '../../services/agent/people';
import { quietAgentApi } from '../../services/agent/quietApi';
import type { Id } from '../../services/agent/request';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { showConfirm, showDeleteConfirm } from '../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import { useLocalTableData } from '../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../shell/ui/list/useModernListPage';
import { changeWhole } from '../../shell/ui/saving/changeWhole';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { useTold } from '../parts/useTold';

const CATEGORIES = ['preference', 'fact', 'instruction'];
/**
 * Restoring and purging use the delete permission as well, so these three features cover all the
 * actions on the page.
 */
const { f_ai_memory_add, f_ai_memory_edit, f_ai_memory_delete } = PERMISSIONS.m_ai_memory;
const NEW: MemoryValues = { content: '', category: 'preference' };
/**
 * Cuts a memory down to what the form can change. The dialog and the saving both use it, so they
 * agree on which fields count as edited.
 */
const valuesOf = ({ content, category }: Memory): MemoryValues => ({ content, category });

/** Agents write into memories too, while their user has one open. */
const change = (edited: Memory, values: MemoryValues, t: Say<['pages/memories', 'common']>) =>
  changeWhole({
    record: `memory ${edited.id}`,
    known: edited,
    payload: values,
    payloadOf: valuesOf,
    // Reads the list again and picks the memory by its id, so the result is undefined when it is
    // no longer there.
    read: async () => (await quietAgentApi.getMemories()).find(({ id }) => id === edited.id),
    write: (changed) => quietAgentApi.updateMemory(edited.id, changed),
    nameOf: { content: t('columns.content'), category: t('columns.category') },
  });

/** What the agents remember of the user. */
export default function MemoryManager() {
  const { t } = useTranslation(['pages/memories', 'common']);
  const message = useMessage();
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  const { dataLayer } = useLocalTableData<Memory>(() => agentApi.getMemories());
  const { refresh } = dataLayer;
  // Undefined means that the dialog makes a new memory. Closing the dialog doesn't reset it, so
  // whatever opens the dialog has to set it first.
  const [edited, setEdited] = useState<Memory>();
  const editor = useBasicModal({
    async onOk(values: MemoryValues) {
      // The form's values go to change for an existing memory, which also needs the memory as it
      // was when the dialog opened, and to createMemory for a new one. The texts follow the same
      // choice.
      const isSaved = await told(
        async () => (edited ? change(edited, values, t) : quietAgentApi.createMemory(values)),
        {
          success: t(edited ? 'updated' : 'added'),
          failure: t('saveFailed'),
        },
      );
      // The list is read again only after a successful save. The result goes back to the dialog,
      // which learns from it whether the saving worked.
      if (isSaved) await refresh();
      return isSaved;
    },
  });
  const { show } = editor;

  const clear = () =>
    showConfirm({
      title: t('clear.title'),
      content: t('clear.content'),
      okText: t('clear.ok'),
      cancelText: t('common:quxiao'),
      type: 'error',
      // No success text is passed to told here, because the message needs the number from the
      // answer and is shown within the call itself. If the call fails, that line is never reached.
      async onOk() {
        await told(
          async () => {
            // An answer without a body or without a count leaves the number blank in the message
            // instead of failing after the memories have been cleared.
            const { cleared = '' } = (await quietAgentApi.clearAllMemories()) ?? {};
            message.success(t('clear.done', { cleared }));
          },
          { failure: t('clear.failed') },
        );
        await refresh();
      },
    });

  // The deletion mark splits the actions in two: a memory in use offers edit and delete, a deleted
  // one offers restore and purge. No row shows both pairs.
  const actions = useMemo<TableAction<Memory>[]>(() => {
    const isDeleted = ({ deleted_at }: Memory) => Boolean(deleted_at);
    // Takes an API call and its success text and returns a handler for a memory. Restore uses that
    // handler directly, while delete and purge call it once the user has confirmed. The list is
    // refreshed after told has settled.
    const call = (action: (id: Id) => Promise<unknown>, success: string) => async (memory: Memory) => {
      await told(() => action(memory.id), { success });
      await refresh();
    };
    return [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: f_ai_memory_edit,
        hidden: isDeleted,
        onClick(memory) {
          // Set together with the opening, so the form is filled from this memory.
          setEdited(memory);
          show();
        },
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        permission: f_ai_memory_delete,
        danger: true,
        hidden: isDeleted,
        onClick: (memory) =>
          showDeleteConfirm({
            content: memory.content,
            onOk: () => call(quietAgentApi.deleteMemory, t('common:shanchuchenggong'))(memory),
          }),
      },
      {
        key: 'restore',
        label: t('restore'),
        permission: f_ai_memory_delete,
        hidden: (memory) => !isDeleted(memory),
        onClick: call(quietAgentApi.restoreMemory, t('restored')),
      },
      {
        key: 'purge',
        label: t('purge'),
        permission: f_ai_memory_delete,
        danger: true,
        hidden: (memory) => !isDeleted(memory),
        // Has its own title and button text to set it apart from the ordinary deletion, and shows
        // the memory's content so that the user sees which one goes.
        onClick: (memory) =>
          showConfirm({
            title: t('purgeTitle'),
            content: memory.content,
            okText: t('purge'),
            type: 'error',
            onOk: () => call(quietAgentApi.purgeMemory, t('common:shanchuchenggong'))(memory),
          }),
      },
    ];
  }, [t, told, refresh]);

  const list = useModernListPage({
    columns: useMemo<DynamicColumn<Memory>[]>(
      () => [
        { key: 'content', title: t('columns.content'), dataIndex: 'content', width: 480 },
        {
          key: 'category',
          title: t('columns.category'),
          dataIndex: 'category',
          width: 120,
          sorter: true,
          // A category without a translation is shown by its raw value, so one outside the three
          // offered in the form still reads sensibly.
          render: (category) => t(`categories.${category}`, { defaultValue: String(category ?? '') }),
        },
        {
          key: 'state',
          title: t('columns.state'),
          dataIndex: 'deleted_at',
          width: 100,
          // The column holds the time of deletion, but only whether there is one matters here.
          render: (deleted) => (
            <StatusTag type={deleted ? undefined : 'success'}>{t(deleted ? 'deleted' : 'inUse')}</StatusTag>
          ),
        },
      ],
      [t],
    ),
    queryConditions: useMemo(() => [{ key: 'content', label: t('columns.content') }], [t]),
    storageKey: 'agent-memories-visible-columns-v1',
    lockedKeys: ['content'],
    actionColumnWidth: 150,
    dataLayer,
  });
  // The whitespace rule refuses content made of blanks alone, which a plain required rule would
  // let through.
  const fields = useMemo<SettingsField<MemoryValues>[]>(
    () => [
      {
        name: 'content',
        label: t('columns.content'),
        type: 'textarea',
        rules: [{ required: true, whitespace: true, message: t('contentRequired') }],
        extraProps: { rows: 4, maxLength: 500 },
      },
      {
        name: 'category',
        label: t('columns.category'),
        type: 'select',
        options: CATEGORIES.map((value) => ({ value, label: t(`categories.${value}`) })),
      },
    ],
    [t],
  );

  return (
    <ModernListLayout
      title={t('title')}
      actions={
        <>
          {hasFeature(f_ai_memory_delete) && (
            <Button danger disabled={!dataLayer.pagination.total} onClick={clear}>
              {t('clear.all')}
            </Button>
          )}
          {hasFeature(f_ai_memory_add) && (
            <Button
              type="primary"
              icon={<PlusOutlined />}
              onClick={() => {
                // Without this, the dialog would open with the memory edited last and save over it
                // instead of adding one.
                setEdited(undefined);
                show();
              }}
            >
              {t('newMemory')}
            </Button>
          )}
        </>
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <FormModal<MemoryValues>
        title={t(edited ? 'editMemory' : 'newMemory')}
        fields={fields}
        formData={edited ? valuesOf(edited) : NEW}
        {...editor.modalProps}
      />
    </ModernListLayout>
  );
}
