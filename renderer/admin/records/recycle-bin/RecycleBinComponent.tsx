/*
 * Lists deleted resources and lets them be restored, deleted for good or cleared all at once. The
 * same component serves the system bin and the bin of a single user: the calls come in as apis,
 * and isDataApp switches off rights checks and people filters. Restoring and deleting share one
 * flow, built by ask, which confirms, sends the ids, reports success and reloads the list.
 * Clearing has a flow of its own, since it works on the whole bin and not on chosen rows.
 */
import { DeleteOutlined, FileTextOutlined, FolderOutlined, RollbackOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import type { Say, TextIn, TextKey } from '../../../locales/texts';
import { type RecycleBinApis, type RecycleBinEntry, systemRecycleBin } from '../../../services/recycleBin';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import type { QueryCondition } from '../../../shell/ui/list/queryCondition';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { type People, usePeople } from '../../../shell/ui/organisation/people';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';

const { f_recycle_del, f_recycle_restore } = PERMISSIONS.m_recycle;
const FOLDERS = ['report_folder', 'datasheet_folder', 'form_folder'] as const;
/**
 * Typed as a set of unknown so that has accepts the untyped value of an entry.
 */
const FOLDER_RES_TYPES: ReadonlySet<unknown> = new Set(FOLDERS);
/**
 * These types have a translation. The typed list inside makes the compiler reject a name without
 * one, while the outer type still allows lookups with arbitrary values.
 */
const KNOWN_TYPES: ReadonlySet<unknown> = new Set<TextIn<'pages/recycleBin', 'types'>>([
  ...FOLDERS,
  'report',
  'dashboard',
  'adhoc',
  'html_bi',
  'datasheet',
  'form',
]);

type Text = TextKey<'pages/recycleBin'>;

interface RecycleBinProps {
  apis?: RecycleBinApis;
  /** The bin of one user, who alone has deleted what is in it. */
  isDataApp?: boolean;
  /** Without the page's own frame. */
  flat?: boolean;
}

/** Deleted resources, to be restored or deleted for good. */
export function RecycleBinComponent({ apis = systemRecycleBin, isDataApp = false, flat = false }: RecycleBinProps) {
  const { t } = useTranslation(['pages/recycleBin', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  /** What users have deleted themselves is their own affair. */
  const rightTo = (feature: string) => (isDataApp ? undefined : feature);
  // Guards the button that empties the bin. It is a separate check because that button is not an
  // action with a permission of its own, as the batch actions are.
  const canDelete = isDataApp || hasFeature(f_recycle_del);
  const { dataLayer } = useTableData<RecycleBinEntry>({ request: apis.getList });
  // A user's own bin has no filters by person, so it passes false here and does not wait for the
  // people either.
  const { people, hasFailed } = usePeople(!isDataApp);
  // Ends on failure too, or the person filters would show as loading for good.
  const loading = !isDataApp && !people && !hasFailed;

  const { refresh } = dataLayer;
  // Takes the texts and the call, and returns the handler that receives the rows. With no rows it
  // does nothing, so no dialog opens for an empty selection.
  const ask = useCallback(
    (title: Text, content: Text, done: Text, change: (data: { ids: Id[] }) => Promise<unknown>) =>
      (rows: RecycleBinEntry[], clearSelection?: () => void) =>
        rows.length > 0 &&
        showConfirm({
          title: t(title),
          content: t(content),
          async onOk() {
            // Awaited before the rest: if the call fails, no success is reported, the selection
            // stays and the list is not reloaded.
            await change({ ids: rows.map(({ id }) => id) });
            message.info(t(done));
            // The handled rows leave the list, so a selection that still held them would point at
            // entries that are gone.
            clearSelection?.();
            void refresh();
          },
        }),
    [t, message, refresh],
  );
  // Shared by the batch action and the action in each row, which thus ask the same question and
  // make the same call.
  const restore = useMemo(
    () => ask('jiluhuanyuan', 'suoxuanjilujianghuanyuan', 'huanyuanchenggong', apis.restore),
    [ask, apis],
  );
  const batchActions = useMemo<BatchAction<RecycleBinEntry>[]>(() => {
    // Built inside the memo because, unlike restore, only the batch bar uses it.
    const remove = ask('chedishanchu', 'suoxuanjilujiangyongjiushanchu', 'shanchuchenggong', apis.hardDelete);
    return [
      {
        key: 'restore',
        label: t('huanyuan'),
        icon: <RollbackOutlined />,
        permission: rightTo(f_recycle_restore),
        onClick: ({ selectedRows, clearSelection }) => restore(selectedRows, clearSelection),
      },
      {
        key: 'delete',
        label: t('chedishanchu'),
        icon: <DeleteOutlined />,
        danger: true,
        permission: rightTo(f_recycle_del),
        onClick: ({ selectedRows, clearSelection }) => remove(selectedRows, clearSelection),
      },
    ];
  }, [t, ask, restore, apis, isDataApp]);
  /** Whoever misses something finds the way back in its row, and not only what empties the bin. */
  const rowActions = useMemo<TableAction<RecycleBinEntry>[]>(
    () => [
      {
        key: 'restore',
        label: t('huanyuan'),
        icon: <RollbackOutlined />,
        permission: rightTo(f_recycle_restore),
        // One row goes through the same flow as a list of one. No clearSelection is passed, so
        // rows ticked for a batch remain ticked.
        onClick: (row) => restore([row]),
      },
    ],
    [t, restore, isDataApp],
  );

  // The storage key begins with 'dataapp' or 'system', so the visible columns of the two bins are
  // kept apart.
  const list = useModernListPage({
    columns: useMemo(() => binColumns(t, people), [t, people]),
    queryConditions: useMemo(() => {
      const conditions = binFilters(t, people, loading);
      // In a user's own bin the filters for creator and deleter are taken out by key, so these
      // keys must match the ones in binFilters.
      return isDataApp ? conditions.filter(({ key }) => key !== 'user' && key !== 'operator') : conditions;
    }, [t, people, loading, isDataApp]),
    storageKey: `${isDataApp ? 'dataapp' : 'system'}-recycle-bin-visible-columns-v1`,
    lockedKeys: ['res_desc'],
    dataLayer,
    batchActions,
  });

  /** The list may be filtered; what goes is everything. */
  const [isCounting, deleteAllRows] = useSingleRun(async () => {
    // Asks for a single entry because only the total matters. No filters are passed, so the number
    // in the question covers the whole bin and not just what the list shows.
    const { count } = await apis.getList({ p: 1, count: 1 });
    // With nothing to clear, a message replaces the question.
    if (!count) return void message.info(t('empty'));
    showConfirm({
      title: t('qingkonghuishouzhan'),
      content: t('suoxuanyijianqingkong', { count }),
      type: 'error',
      async onOk() {
        // Everything after this waits for the clearing to succeed; a failure leaves selection and
        // list as they were.
        await apis.clear();
        message.info(t('yiqingkonghuishouzhan'));
        list.clearSelection();
        void dataLayer.refresh();
      },
    });
  });
  return (
    <ModernListLayout
      title={t('title')}
      flat={flat}
      actions={
        canDelete && (
          <Button
            danger
            icon={<DeleteOutlined />}
            loading={isCounting}
            onClick={() => void deleteAllRows().catch(() => {})}
          >
            {t('qingkonghuishouzhan')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={rowActions} tableProps={{ locale: { emptyText: t('empty') } }} />
    </ModernListLayout>
  );
}

function binColumns(t: Say<['pages/recycleBin', 'common']>, people: People = []): DynamicColumn<RecycleBinEntry>[] {
  // Keyed by the id as a string, so that numbers and strings meet in the lookup below.
  const names = new Map(people.map(({ id, shownAs }) => [String(id), shownAs]));
  // Builds both person columns, since they differ only in key and title.
  const person = (key: 'user' | 'operator', title: string): DynamicColumn<RecycleBinEntry> => ({
    ...{ key, title, dataIndex: key, width: 130 },
    // Reads the id that belongs to the column: for 'operator' that is operator_id. If it is 7 and
    // person 7 is known, their shownAs appears; otherwise, also before the people are loaded, the
    // name stored in the entry does.
    render: (name, entry) => names.get(String(entry[`${key}_id`])) ?? (name as string),
  });
  return [
    {
      key: 'res_desc',
      title: t('mingcheng'),
      dataIndex: 'res_desc',
      width: 260,
      // Folders get their own icon; other types, known or not, share the file icon.
      render: (name, { res_type }) => (
        <>
          {FOLDER_RES_TYPES.has(res_type) ? <FolderOutlined /> : <FileTextOutlined />} {name as string}
        </>
      ),
    },
    person('user', t('chuangjianyonghu')),
    person('operator', t('shanchuyonghu')),
    {
      key: 'res_type',
      title: t('leixing'),
      dataIndex: 'res_type',
      width: 130,
      // A type outside the known ones is shown raw, because a key built from it would have no
      // translation.
      render: (type) =>
        KNOWN_TYPES.has(type) ? t(`types.${type as TextIn<'pages/recycleBin', 'types'>}`) : (type as string),
    },
    {
      key: 'update_time',
      title: t('shanchushijian'),
      dataIndex: 'update_time',
      width: 150,
      render: (time) => formatTime(time as string),
    },
  ];
}

/**
 * The people may be undefined while loading. The person filters are still there then, with no
 * options and marked as loading.
 */
function binFilters(t: Say<['pages/recycleBin', 'common']>, people: People = [], loading: boolean): QueryCondition[] {
  // The option value is the user's id, whereas the label is what the filter shows.
  const person = (key: string, label: string): QueryCondition => ({
    ...{ key, label, type: 'select', placeholder: t('common:qingxuanze'), width: 200, loading },
    options: people.map((user) => ({ value: user.id, label: user.label })),
  });
  return [
    { key: 'res_desc', label: t('mingcheng'), placeholder: t('common:qingshuru') },
    person('user', t('chuangjianyonghu')),
    person('operator', t('shanchuyonghu')),
    {
      key: 'update_time',
      label: t('shanchushijian'),
      type: 'dateRange',
      placeholder: [t('common:kaishishijian'), t('common:jieshushijian')],
      width: 300,
      dateKey: ['create_time_s', 'create_time_e'],
      dateFormat: 'YYYY-MM-DD',
    },
  ];
}
