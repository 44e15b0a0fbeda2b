/*
 * Shows the audit log as a filterable table, either as a page or embedded in another view. The
 * address gives the first filter values, and useTableData fetches the entries with them. Columns
 * and filters are built by two plain functions from the translations, the people and the
 * organisations, so entries can show names where they hold only login names and ids.
 * useModernListPage then joins these with the data into the props for layout and table.
 */
import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { AUDIT_ACTION_DEFINITIONS, AUDIT_MODULE_DEFINITIONS, AUDIT_RESULT_DEFINITIONS } from '../../../contracts/audit';
import type { Say } from '../../../locales/texts';
import { type AuditEntry, getAuditLog } from '../../../services/auditLog';
import { selectOrgs } from '../../../shell/core/auth';
import { useAppStore } from '../../../shell/core/store';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import type { QueryCondition } from '../../../shell/ui/list/queryCondition';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { type People, usePeople } from '../../../shell/ui/organisation/people';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { auditText } from './definitions';

/**
 * Only these names are taken from the address; other parameters are ignored. The last two are the
 * ends of the date range, as named in its dateKey.
 */
const FILTERS = ['username', 'module_path', 'action', 'result', 'create_time_s', 'create_time_e'];
/**
 * One shared empty list while the people are missing. A literal [] as the default would be a new
 * value in each render and rebuild the memoised columns and filters.
 */
const NOBODY: People = [];

/** Who did what, where and with what result. Its address can name what to look for, by the names of the filters. */
function AuditLog({ embedded = false }: { embedded?: boolean }) {
  const { t } = useTranslation(['pages/systemLog', 'pages/auditLog']);
  const [address] = useSearchParams();
  // Drops unknown names and empty values: '?action=x&tab=2&result=' gives { action: 'x' }. If a
  // name occurs twice, the last value wins.
  const initialValues = useMemo(
    () => Object.fromEntries([...address].filter(([name, value]) => FILTERS.includes(name) && value)),
    [], // the filter bar goes on from there
  );
  const organisations = useAppStore(selectOrgs);
  const { people = NOBODY } = usePeople();
  const { dataLayer } = useTableData<AuditEntry>({ request: getAuditLog, initialValues });
  const list = useModernListPage({
    columns: useMemo(() => {
      // Entries carry the login name, so people are looked up by username here and not by id.
      const names = new Map(people.map((user) => [user.username, user.label]));
      // The ids become strings on both sides of the lookup, because a Map would treat 3 and '3' as
      // different keys.
      const places = new Map(organisations.map(({ id, name }) => [String(id), name]));
      return auditColumns(t, names, places);
    }, [t, people, organisations]),
    queryConditions: useMemo(() => auditFilters(t, people), [t, people]),
    storageKey: 'system-audit-log-visible-columns-v1',
    dataLayer,
  });
  return (
    <ModernListLayout title={t('shenjirizhi')} variant={embedded ? 'embedded' : 'page'} {...list.layoutProps}>
      <DynamicTable {...list.tableProps} />
    </ModernListLayout>
  );
}
export default memo(AuditLog);

const auditColumns = (
  t: Say<['pages/systemLog', 'pages/auditLog']>,
  names: ReadonlyMap<string | undefined, string | undefined>,
  places: ReadonlyMap<string, string>,
): DynamicColumn<AuditEntry>[] => [
  {
    key: 'username',
    title: t('yonghu'),
    dataIndex: 'username',
    width: 180, // a name with its login name
    // Until the people are loaded, and for someone who is not among them, the login name itself is
    // shown.
    render: (username) => names.get(username as string) ?? (username as string),
  },
  {
    key: 'create_time',
    title: t('shijian'),
    dataIndex: 'create_time',
    width: 140,
    render: (time) => formatTime(time as string),
  },
  {
    key: 'org_id',
    title: t('zuzhi'),
    dataIndex: 'org_id',
    width: 110,
    // An organisation that is not in the store shows its id, and an entry without one shows an
    // empty cell.
    render: (id) => places.get(String(id)) ?? String(id ?? ''),
  },
  {
    key: 'module_path',
    title: t('mokuai'),
    dataIndex: 'module_path',
    width: 110,
    render: (code) => auditText(t, 'modules', code),
  },
  {
    key: 'action',
    title: t('caozuo'),
    dataIndex: 'action',
    width: 100,
    render: (code) => auditText(t, 'actions', code),
  },
  {
    key: 'result',
    title: t('jieguo'),
    dataIndex: 'result',
    width: 110,
    // Results other than success and failed get a tag without a type, with their text or raw code
    // inside.
    render: (code) => (
      <StatusTag type={code === 'success' ? 'success' : code === 'failed' ? 'error' : undefined}>
        {auditText(t, 'results', code)}
      </StatusTag>
    ),
  },
  { key: 'note', title: t('beizhu'), dataIndex: 'note', width: 240 },
];

function auditFilters(t: Say<['pages/systemLog', 'pages/auditLog']>, people: People): QueryCondition[] {
  // The filters send the value, a login name or raw code, while the administrator reads the label.
  const select = (key: string, label: string, options: { value: unknown; label: string }[]) =>
    ({ key, label, type: 'select', width: 190, options }) as QueryCondition;
  // The choices come from the same definitions that auditText checks, so each offered code has a
  // translation key and the raw fallback is not used here.
  return [
    select(
      'username',
      t('yonghu'),
      people.map((user) => ({ value: user.username, label: user.label })),
    ),
    select(
      'module_path',
      t('mokuai'),
      AUDIT_MODULE_DEFINITIONS.map((value) => ({ value, label: auditText(t, 'modules', value) })),
    ),
    select(
      'action',
      t('caozuo'),
      AUDIT_ACTION_DEFINITIONS.map((value) => ({ value, label: auditText(t, 'actions', value) })),
    ),
    select(
      'result',
      t('jieguo'),
      AUDIT_RESULT_DEFINITIONS.map((value) => ({ value, label: auditText(t, 'results', value) })),
    ),
    {
      key: 'create_time',
      label: t('shijian'),
      type: 'dateRange',
      width: 300,
      dateKey: ['create_time_s', 'create_time_e'],
    },
  ];
}
