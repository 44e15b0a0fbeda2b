/*
 * Shows the organisation's digital employees as a table or as cards and starts what can be done
 * with them. Both views draw on one data layer and one list of actions, so a rule put into an
 * action holds in both. Choosing an action asks for confirmation, opens the editor, or fetches the
 * full record for the integration dialog. Those dialogs are mounted all the time and open by
 * state: one value for the editor, one for the integrated employee. Changes to an employee end in
 * a refresh of the list, and a single busy id marks the record with a call under way.
 */
import { EllipsisOutlined, LoadingOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Pagination } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import type { DigitalEmployee } from '../../services/agent/people';
import { quietAgentApi } from '../../services/agent/quietApi';
import type { Id } from '../../services/agent/request';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { AssetCard } from '../../shell/ui/assets/AssetCard';
import { AssetGrid } from '../../shell/ui/assets/AssetGrid';
import { AssetViewSwitch } from '../../shell/ui/assets/AssetViewSwitch';
import { DigitalEmployeeAvatar, getDigitalEmployeeDisplayName } from '../../shell/ui/DigitalEmployeeAvatar';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import { StatusDot } from '../../shell/ui/list/StatusTag';
import { useLocalTableData } from '../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../shell/ui/list/useModernListPage';
import { usePersistentAssetView } from '../../shell/ui/list/usePersistentAssetView';
import type { Query } from '../../shell/ui/list/useTableData';
import { MoreMenu } from '../../shell/ui/menu/MoreMenu';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { useTold } from '../parts/useTold';
import { employeeColumns } from './columns';
import { EmployeeEditor } from './editor/EmployeeEditor';
import { DigitalEmployeeIntegrationModal } from './integration/DigitalEmployeeIntegrationModal';

const { f_ai_employee_add, f_ai_employee_edit, f_ai_employee_delete, f_ai_employee_embed, f_ai_employee_share } =
  PERMISSIONS.m_ai_employee;
/**
 * With this size, 10 matching employees fit on one page and the cards have no pager below them;
 * the eleventh brings it up.
 */
const PAGE_SIZE = 10;

/**
 * Decides if an employee passes the filters, for the local table data. Both filters must hold, and
 * one that is not set lets everybody through: a missing keyword becomes an empty text, which every
 * text includes, even the empty one put in for a null field. The keyword is trimmed and compared
 * in lower case, so " Ann " finds "Joanna".
 */
function matches(employee: DigitalEmployee, { keyword, status }: Query): boolean {
  const { name, nickname, position, employee_no, display_category, description } = employee;
  const wanted = String(keyword ?? '')
    .trim()
    .toLowerCase();
  const texts = [name, nickname, position, employee_no, display_category, description];
  return (!status || employee.status === status) && texts.some((text) => (text ?? '').toLowerCase().includes(wanted));
}

/** The digital employees of the organisation, and how people reach them. */
export default function DigitalEmployees() {
  const { t } = useTranslation(['pages/digitalEmployees', 'common']);
  const told = useTold();
  const { hasFeature, filterActions } = useFeaturePermission();
  // Without this right the cards do not react to a click, and the columns get no callback for
  // opening the editor.
  const canEdit = hasFeature(f_ai_employee_edit);
  const [view, setView] = usePersistentAssetView('ai-employees-view');
  const { dataLayer } = useLocalTableData<DigitalEmployee>(() => agentApi.getDigitalEmployees(), {
    pageSize: PAGE_SIZE,
    matches,
  });
  const { dataSource, refresh, loading, hasFailed, pagination, handlePageChange } = dataLayer;
  // One id for the whole page. The actions are disabled by it, and the card with this id shows a
  // spinner in place of the dots.
  const [busyId, setBusyId] = useState<Id>();
  // Undefined means closed, an empty object means open for a new employee, and one with an
  // employee means open for that record. When an answer arrives, the empty object accepts an
  // employee with any id, while an editor open for employee 7 ignores an answer about employee 9.
  const [editor, setEditor] = useState<{ employee?: DigitalEmployee }>();
  // Holds a record fetched on its own, not the row of the list, and the dialog is open as long as
  // it is set.
  const [integrated, setIntegrated] = useState<DigitalEmployee>();

  // Shared by the table and the card menus. It is built anew when the busy id changes, because the
  // disabled checks close over that id. The integration entry can name one permission although
  // either of two is enough, so it names the embedding one if the user has it and otherwise the
  // sharing one.
  const actions = useMemo<TableAction<DigitalEmployee>[]>(() => {
    const isBusy = ({ id }: DigitalEmployee) => id === busyId;
    // Any other status, a missing one included, counts as not enabled, so such an employee is
    // offered enabling and deletion.
    const isEnabled = ({ status }: DigitalEmployee) => status === 'enabled';
    // Makes a click handler from an action name and its call. The name also selects the texts:
    // "enable" leads to confirm.enableTitle and messages.enabled. The added "d" works because all
    // three names end in "e"; another name needs matching keys in the translations.
    const ask =
      (action: 'enable' | 'disable' | 'delete', call: (id: Id) => Promise<unknown>) => (one: DigitalEmployee) =>
        showConfirm({
          title: t(`confirm.${action}Title`, { name: getDigitalEmployeeDisplayName(one) }),
          content: t(`confirm.${action}Content`),
          okText: t(`actions.${action}`),
          type: action === 'enable' ? 'warning' : 'error',
          // The outcome of the call is not looked at, so the list is read again after a reported
          // failure too and shows the state the server holds. The busy mark goes before that
          // refresh.
          async onOk() {
            setBusyId(one.id);
            await told(() => call(one.id), { success: t(`messages.${action}d`) });
            setBusyId(undefined);
            await refresh();
          },
        });
    return [
      {
        key: 'edit',
        label: t('actions.editEmployee'),
        permission: f_ai_employee_edit,
        onClick: (employee) => setEditor({ employee }),
      },
      {
        key: 'integration',
        label: t('actions.channelIntegration'),
        permission: hasFeature(f_ai_employee_embed) ? f_ai_employee_embed : f_ai_employee_share,
        disabled: isBusy,
        // The dialog needs the full record with its apps and links, so it is fetched first. If
        // that fails, the state is not set and the dialog stays closed.
        async onClick({ id }) {
          setBusyId(id);
          await told(async () => setIntegrated(await quietAgentApi.getDigitalEmployee(id)));
          setBusyId(undefined);
        },
      },
      {
        key: 'enable',
        label: t('actions.enable'),
        permission: f_ai_employee_edit,
        forceDirect: true,
        hidden: isEnabled,
        disabled: isBusy,
        onClick: ask('enable', quietAgentApi.enableDigitalEmployee),
      },
      {
        key: 'disable',
        label: t('actions.disable'),
        permission: f_ai_employee_edit,
        danger: true,
        forceDirect: true,
        // The opposite of the check on enabling, so each employee has exactly one of the two.
        // Deletion is hidden with enabling, which means an enabled employee has to be disabled
        // before it can be deleted.
        hidden: (employee) => !isEnabled(employee),
        disabled: isBusy,
        onClick: ask('disable', quietAgentApi.disableDigitalEmployee),
      },
      {
        key: 'delete',
        label: t('actions.delete'),
        permission: f_ai_employee_delete,
        danger: true,
        hidden: isEnabled,
        onClick: ask('delete', quietAgentApi.deleteDigitalEmployee),
      },
    ];
  }, [t, told, refresh, busyId]);

  // The memos inside this argument are hooks, so they must run on each render and in the same
  // order. They keep columns and filters the same objects until the language or the edit right
  // changes.
  const list = useModernListPage({
    columns: useMemo(
      () => employeeColumns(t, canEdit ? (employee) => setEditor({ employee }) : undefined),
      [t, canEdit],
    ),
    queryConditions: useMemo(
      () => [
        { key: 'keyword', label: t('filters.keywordLabel'), placeholder: t('filters.keyword') },
        {
          key: 'status',
          label: t('filters.statusLabel'),
          placeholder: t('filters.status'),
          type: 'select' as const,
          options: ['enabled', 'disabled'].map((value) => ({ value, label: t(`status.${value}`) })),
        },
      ],
      [t],
    ),
    storageKey: 'ai-employees-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 320,
    dataLayer,
  });

  // Does for a card what the table does from the actions itself: drops those the user may not use,
  // then those hidden for this employee, and turns the disabled check into a plain boolean. An
  // action without such a check comes out as false. An empty result leaves the card without a
  // menu.
  const menuOf = (employee: DigitalEmployee) =>
    filterActions(actions)
      .filter((action) => !action.hidden?.(employee))
      .map(({ key, label, danger, disabled, onClick }) => ({
        key,
        label,
        danger,
        disabled: typeof disabled === 'function' && disabled(employee),
        onClick: () => void onClick?.(employee),
      }));

  // The grid shows its loading state just while there is nothing to show, so cards stay in place
  // during a refresh.
  return (
    <ModernListLayout
      title={t('title')}
      actions={
        hasFeature(f_ai_employee_add) && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => setEditor({})}>
            {t('actions.create')}
          </Button>
        )
      }
      {...list.layoutProps}
      toolbarExtra={
        <>
          <AssetViewSwitch value={view} onChange={setView} />
          {list.toolbarExtra}
        </>
      }
    >
      {view === 'table' ? (
        <DynamicTable {...list.tableProps} actions={actions} tableProps={{ locale: { emptyText: t('empty.list') } }} />
      ) : (
        <>
          <AssetGrid
            ariaLabel={t('title')}
            loading={loading && !dataSource.length}
            error={hasFailed}
            onRetry={() => void refresh()}
            retryLabel={t('actions.refresh')}
            empty={!dataSource.length}
            emptyDescription={t('empty.list')}
          >
            {dataSource.map((employee) => (
              <AssetCard
                key={employee.id}
                icon={<DigitalEmployeeAvatar employee={employee} />}
                title={getDigitalEmployeeDisplayName(employee)}
                extra={
                  <StatusDot type={employee.status === 'enabled' ? 'success' : 'idle'}>
                    {t(`status.${employee.status ?? 'disabled'}`)}
                  </StatusDot>
                }
                description={employee.description || t('empty.notSet')}
                meta={[employee.position, employee.employee_no].filter(Boolean).join(' · ')}
                onClick={canEdit ? () => setEditor({ employee }) : undefined}
                actions={
                  menuOf(employee).length > 0 && (
                    <MoreMenu
                      label={t('common:gengduo')}
                      icon={employee.id === busyId ? <LoadingOutlined /> : <EllipsisOutlined />}
                      items={() => menuOf(employee)}
                    />
                  )
                }
              />
            ))}
          </AssetGrid>
          {pagination.total > pagination.pageSize && (
            <Pagination
              size="small"
              align="end"
              showSizeChanger
              style={{ marginTop: 16 }}
              {...pagination}
              onChange={handlePageChange}
            />
          )}
        </>
      )}
      <EmployeeEditor
        open={editor !== undefined}
        employee={editor?.employee}
        // An answer that comes after the editor was closed must not open it again.
        onEdited={(employee) =>
          setEditor((shown) => (shown && (shown.employee?.id ?? employee.id) === employee.id ? { employee } : shown))
        }
        onSaved={refresh}
        onClose={() => setEditor(undefined)}
      />
      <DigitalEmployeeIntegrationModal
        employee={integrated}
        onChanged={async () => {
          // Without an open dialog there is no record to bring up to date.
          if (!integrated) return;
          // The answer is taken only if the dialog still shows the same employee; after closing or
          // switching, the state stays as it is.
          const fresh = quietAgentApi.getDigitalEmployee(integrated.id).then(
            (employee) => setIntegrated((shown) => (shown?.id === employee.id ? employee : shown)),
            () => {}, // it shows what it knows
          );
          // The two reads run side by side, and whoever awaits the change goes on when both are
          // done. A failed read of the single record has been swallowed by then and does not
          // reject the pair.
          await Promise.all([fresh, refresh()]);
        }}
        onClose={() => setIntegrated(undefined)}
      />
    </ModernListLayout>
  );
}
