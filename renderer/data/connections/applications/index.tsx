/*
 * The page of external connections: a table with filters, a details panel beside it, and dialogs
 * for editing, contacts and deletion. `ExternalConnections` picks the scope from permission and
 * address, and `ScopedConnections` holds the list and the dialog state for that scope. Row actions
 * call the service and then reload the list or patch the changed row. A deletion refused because
 * of references passes its record to the references dialog, from where it can be forced.
 */
import { DownOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Spin } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { Id } from '../../../contracts/widget';
import type { TextKey } from '../../../locales/texts';
import {
  type ConnectionReference,
  type ConnectionScope,
  type ConnectionType,
  deleteExternalConnection,
  type ExternalConnection,
  getExternalConnection,
  getExternalConnections,
  getExternalConnectionTypes,
  testExternalConnection,
  updateExternalConnection,
} from '../../../services/externalConnection';
import { failureText } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun, useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { DetailList } from '../../parts/DetailList';
import { ApplicationEditor } from '../editor/ApplicationEditor';
import { AUTH_MODES, type AuthMode } from '../editor/credentials';
import { CREATABLE_TYPE_KEYS } from '../editor/payload';
import { ContactsDialog } from './ContactsDialog';
import { applicationColumns, ConnectionStatus, typeName } from './columns';
import { type DetailField, detailFields, getDetailFieldValue } from './details';
import { type References, ReferencesDialog } from './ReferencesDialog';
import './applications.css';

const MODULE = 'm_external_connection';
const { f_external_connection_add, f_external_connection_edit, f_external_connection_del, f_external_connection_test } =
  PERMISSIONS[MODULE];

/**
 * Shared empty lists, so that renders before the data arrives pass the same reference and the
 * memos below are not computed again.
 */
const NO_CONNECTIONS: ExternalConnection[] = [];
const NO_TYPES: ConnectionType[] = [];

/** The outside applications that the platform reaches: the organisation's, and the user's own. */
export default function ExternalConnections() {
  const { t } = useTranslation('pages/externalConnections');
  const [query, setQuery] = useSearchParams();
  const { hasModule } = useFeaturePermission();
  const canManage = hasModule(MODULE);
  // Managers see the organisation's connections unless the address says `scope=user`. Without the
  // permission the result is `user`, whatever the address says.
  const scope: ConnectionScope = canManage && query.get('scope') !== 'user' ? 'org' : 'user';
  // The scope as key mounts the page anew on a tab change, so selection, open dialogs and running
  // changes do not carry over. The tab replaces the history entry, so going back leaves the page
  // instead of walking through tabs.
  return (
    <ScopedConnections
      key={scope}
      scope={scope}
      tabs={canManage ? (['org', 'user'] as const).map((key) => ({ key, label: t(`scopes.${key}`) })) : []}
      onTabChange={(key) => setQuery({ scope: key }, { replace: true })}
    />
  );
}

interface ScopedProps {
  scope: ConnectionScope;
  tabs: { key: string; label: string }[];
  onTabChange(key: string): void;
}

function ScopedConnections({ scope, tabs, onTabChange }: ScopedProps) {
  const { t } = useTranslation('pages/externalConnections');
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  // With their own connections users may do as they like.
  const may = (feature: string) => scope === 'user' || hasFeature(feature);
  const canEdit = may(f_external_connection_edit);
  const types = useLoaded('types', getExternalConnectionTypes).value ?? NO_TYPES;
  // Source of the rows. Deletions and tests load it again, while the switch patches it through
  // `update`.
  const list = useLoaded(scope, () => getExternalConnections({ scope }));
  const connections = list.value ?? NO_CONNECTIONS;
  const [selectedId, setSelectedId] = useState<Id>();
  // Looked up in the current list rather than stored, so the panel follows a reload and disappears
  // when its connection is gone.
  const selected = connections.find(({ id }) => id === selectedId);
  // `changing` holds the keys of running changes and `change` starts one under a key, so switches
  // of different rows can be busy independently.
  const [changing, change] = useSingleRuns();
  const [editor, setEditor] = useState<{ type?: ConnectionType; editing?: ExternalConnection }>();
  // Kept apart from `editor`, so closing hides the dialog without emptying its content at the same
  // moment.
  const [isEditorOpen, setEditorOpen] = useState(false);
  const [contactsOf, setContactsOf] = useState<ExternalConnection>();
  const [references, setReferences] = useState<References>();
  // Shows the text of a failure, with a translated fallback for those that carry none.
  const tell = async (failure: unknown, fallback: TextKey<'pages/externalConnections'>) =>
    void message.error(await failureText(failure, t(fallback)));

  // Serves both cases: without `editing` the editor creates a connection of the given type.
  function open(type: ConnectionType | undefined, editing?: ExternalConnection): void {
    setEditor({ type, editing });
    setEditorOpen(true);
  }

  async function openEdit({ id }: ExternalConnection): Promise<void> {
    try {
      // Fetches the connection afresh instead of using the table row, and the editor opens only
      // once it has arrived. If that fails, it stays closed and a message appears.
      const editing = await getExternalConnection(id);
      open(
        types.find(({ key }) => key === editing.connection_type),
        editing,
      );
    } catch (failure) {
      await tell(failure, 'messages.loadFailed');
    }
  }

  async function runTest({ id }: ExternalConnection): Promise<void> {
    try {
      const answer = await testExternalConnection(id);
      // `||` also replaces an empty message with the standard text.
      message.success(answer?.message || t('messages.testPassed'));
    } catch (failure) {
      await tell(failure, 'messages.testFailed');
    }
    // Runs after a failed test as well, because the status column reads `last_test_status` from
    // the list.
    await list.reload();
  }

  // Sends the revision of the row the user saw, so the service can compare it with the stored one.
  async function toggleActive({ id, revision }: ExternalConnection, is_active: boolean): Promise<void> {
    try {
      const changed = await updateExternalConnection(id, { is_active, expected_revision: revision });
      // Ids may be numbers or text, so they are compared as text. An answer is merged over the
      // row, which takes over the fields it brings; without an answer just the flag changes.
      const merge = (shown: ExternalConnection) =>
        String(shown.id) === String(id) ? { ...shown, ...(changed ?? { is_active }) } : shown;
      list.update((shown) => shown.map(merge));
      message.success(t(is_active ? 'messages.enabled' : 'messages.disabled'));
    } catch (failure) {
      await tell(failure, 'messages.saveFailed');
    }
  }

  // Shared by the plain and the forced deletion.
  async function afterDeletion(): Promise<void> {
    message.success(t('messages.deleted'));
    await list.reload();
  }

  // Asks first, then tries a plain deletion. If the failure names references, the references
  // dialog opens instead of an error message.
  function remove(record: ExternalConnection): void {
    showConfirm({
      title: t('delete.title'),
      content: t('delete.content', { name: record.name }),
      okText: t('actions.delete'),
      cancelText: t('actions.cancel'),
      type: 'error',
      async onOk() {
        try {
          await deleteExternalConnection(record.id, record.revision);
          await afterDeletion();
        } catch (failure) {
          const items = referencesIn(failure);
          // The record goes along because the forced deletion takes its id and revision from it.
          if (items) setReferences({ record, items });
          else await tell(failure, 'messages.deleteFailed');
        }
      },
    });
  }

  // The single run supplies `isForcing`, which shows the button of the references dialog as busy.
  const [isForcing, force] = useSingleRun(async () => {
    if (!references) return;
    const { id, revision } = references.record;
    try {
      await deleteExternalConnection(id, revision, { force: true });
      // Reached only after a successful deletion; on failure the dialog stays open and the user
      // can try again or cancel.
      setReferences(undefined);
      await afterDeletion();
    } catch (failure) {
      await tell(failure, 'messages.deleteFailed');
    }
  });
  // Forcing asks a second time, since it deletes despite the references. A click while a deletion
  // is running does nothing.
  function forceRemove(): void {
    if (!references || isForcing) return;
    showConfirm({
      title: t('references.forceDeleteTitle'),
      content: t('references.forceDeleteContent', { name: references.record.name }),
      okText: t('references.forceDelete'),
      cancelText: t('actions.cancel'),
      type: 'error',
      onOk: force,
    });
  }

  // The memoised actions and columns call these through a ref. The functions are new on each
  // render, so naming them as dependencies would rebuild the table's definitions each time.
  const handlers = useRef({ openEdit, runTest, toggleActive, remove, change });
  // Has no dependency list on purpose: it runs after each render, so a click reaches the functions
  // that see the latest state and types.
  useEffect(() => {
    handlers.current = { openEdit, runTest, toggleActive, remove, change };
  });
  const canTest = may(f_external_connection_test);
  const canDelete = may(f_external_connection_del);
  const actions = useMemo<TableAction<ExternalConnection>[]>(
    () => [
      {
        key: 'edit',
        label: t('actions.edit'),
        hidden: () => !canEdit,
        onClick: (record) => handlers.current.openEdit(record),
      },
      {
        key: 'test',
        label: t('actions.test'),
        hidden: () => !canTest,
        onClick: (record) => handlers.current.runTest(record),
      },
      {
        key: 'contacts',
        label: t('details.contactsTitle'),
        // Depends on the type and not on a permission. Until the types have loaded none is found,
        // and the action stays hidden.
        hidden: ({ connection_type }) => !types.find(({ key }) => key === connection_type)?.contacts,
        onClick: setContactsOf,
      },
      {
        key: 'delete',
        label: t('actions.delete'),
        danger: true,
        hidden: () => !canDelete,
        onClick: (record) => handlers.current.remove(record),
      },
    ],
    [t, types, canEdit, canTest, canDelete],
  );

  // The list arrives whole, and the table works on it locally.
  const { dataLayer } = useLocalTableData(connections, { choices: ['connection_type'] });
  // The local data layer does not make the request, so these are merged into it below: the table
  // counts as loading while either of the two is, and its refresh loads the list again.
  const { loading, hasFailed, reload } = list;
  const page = useModernListPage({
    columns: useMemo(
      () =>
        applicationColumns({
          t,
          types,
          changing,
          canEdit,
          // The key must be the id as text, the form in which the `enabled` column looks it up in
          // `changing`.
          onToggle: (record, isActive) =>
            void handlers.current.change(String(record.id), () => handlers.current.toggleActive(record, isActive)),
        }),
      [t, types, changing, canEdit],
    ),
    queryConditions: useMemo(
      () => [
        { key: 'name', label: t('columns.name') },
        {
          key: 'connection_type',
          label: t('columns.type'),
          type: 'select' as const,
          options: types.map(({ key, name }) => ({ value: key, label: name })),
        },
      ],
      [t, types],
    ),
    storageKey: 'settings-external-connections-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 170,
    dataLayer: useMemo(
      () => ({ ...dataLayer, loading: loading || dataLayer.loading, hasFailed, refresh: reload }),
      [dataLayer, loading, hasFailed, reload],
    ),
  });

  // Types that the editor can create. If there are none, as before the types have loaded, the
  // create button is left out.
  const creatable = types.filter(({ key }) => CREATABLE_TYPE_KEYS.includes(key));
  // Clicking the chosen row again closes its details. The revision as key mounts the panel anew
  // when a saved change brings a new one, so the settings are fetched again.
  return (
    <ModernListLayout
      title={t('title')}
      tabs={tabs}
      activeTab={scope}
      onTabChange={onTabChange}
      actions={
        may(f_external_connection_add) &&
        creatable.length > 0 && (
          <ChoiceMenu
            placement="bottomRight"
            menu={{ items: creatable.map((type) => ({ key: type.key, label: type.name, onClick: () => open(type) })) }}
          >
            <Button type="primary" icon={<PlusOutlined />}>
              {t('actions.create')}
              <DownOutlined />
            </Button>
          </ChoiceMenu>
        )
      }
      {...page.layoutProps}
    >
      <div className="yqt-data-beside">
        <DynamicTable
          {...page.tableProps}
          actions={actions}
          onRowClick={({ id }) => setSelectedId((shown) => (shown === id ? undefined : id))}
          tableProps={{ rowClassName: ({ id }) => (id === selectedId ? 'yqt-data-chosen' : '') }}
        />
        {selected && <ApplicationDetail key={selected.revision} record={selected} types={types} />}
      </div>
      <ApplicationEditor
        open={isEditorOpen}
        scope={scope}
        {...editor}
        onSaved={reload}
        onClose={() => setEditorOpen(false)}
      />
      <ContactsDialog connection={contactsOf} onClose={() => setContactsOf(undefined)} />
      <ReferencesDialog
        references={references}
        isDeleting={isForcing}
        onForce={forceRemove}
        onClose={() => setReferences(undefined)}
      />
    </ModernListLayout>
  );
}

/** A refusal may say what still uses the connection, in its body or at its top. */
function referencesIn(failure: unknown): ConnectionReference[] | undefined {
  // The empty object stands in for a thrown null or undefined, which could not be destructured.
  const { references, response } = (failure ?? {}) as {
    references?: unknown;
    response?: { data?: { references?: unknown } };
  };
  const items = references ?? response?.data?.references;
  // An empty list counts as no references, so the caller shows the ordinary error rather than an
  // empty dialog.
  return Array.isArray(items) && items.length ? items : undefined;
}

interface DetailProps {
  record: ExternalConnection;
  types: readonly ConnectionType[];
}

/**
 * Draws the basic rows from the table's record at once and adds the settings when the full
 * connection has been fetched.
 */
function ApplicationDetail({ record, types }: DetailProps) {
  const { t } = useTranslation('pages/externalConnections');
  const { value: detail, loading } = useLoaded(record.id, getExternalConnection);
  const type = types.find(({ key }) => key === record.connection_type);
  const textOf = (field: DetailField) => {
    // Of the values, just a known authentication mode is translated; an absent mode stays `-`,
    // since no text exists for it.
    const value = getDetailFieldValue(detail, 'config', field, t);
    return AUTH_MODES.some((mode) => field.key === 'mode' && mode === value)
      ? t(`httpApi.modes.${value as AuthMode}`)
      : value;
  };
  return (
    <aside>
      <DetailList
        title={t('sections.basic')}
        items={[
          { key: 'name', label: t('fields.name'), value: detail?.name ?? record.name },
          { key: 'type', label: t('columns.type'), value: typeName(types, record.connection_type) },
          { key: 'status', label: t('columns.status'), value: <ConnectionStatus connection={record} t={t} /> },
          { key: 'time', label: t('columns.updatedAt'), value: formatTime(record.updated_at) },
        ]}
      />
      {loading && !detail && <Spin className="yqt-data-spin" />}
      {detail && (
        <DetailList
          title={t('sections.config')}
          items={detailFields(detail, type, t).map((field) => ({
            key: field.key,
            label: field.label,
            value: textOf(field),
          }))}
        />
      )}
    </aside>
  );
}
