/*
 * Shows the members of one group in an embedded table. The table's queries go to request, which
 * reads the whole group once, keeps the promise in a ref and lets queryOrganizationMembers filter,
 * sort and cut the page out of the result. The ref holds one group at a time, so returning to an
 * earlier group reads it again. A refresh has to empty the ref before it fetches, or the table
 * would be given the kept members once more.
 */
import { memo, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../locales/texts';
import type { User } from '../../shell/core/auth';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import type { QueryCondition } from '../../shell/ui/list/queryCondition';
import { StatusDot } from '../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../shell/ui/list/useModernListPage';
import { type Query, useTableData } from '../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import { normalizeOrganizationMember, type OrganizationMember, queryOrganizationMembers } from './members';

interface MemberListProps {
  /** Names the group whose members are read; nothing is while there is none. */
  group: string | undefined;
  /**
   * Has to answer with the whole group, since totals and pages are computed from what it returns.
   */
  read(group: string): Promise<readonly User[]>;
  storageKey: string;
}

/** The people of a department or a role. They come whole, and are searched, sorted and paged on the page. */
export const MemberList = memo(function MemberList({ group, read, storageKey }: MemberListProps) {
  const { t } = useTranslation('pages/userManagement');
  // The promise is kept, not the list, so queries that come while the reading is still under way
  // share it.
  const known = useRef<{ group: string; members: Promise<OrganizationMember[]> }>(undefined);

  async function request({ p, count, group: asked, ...params }: Query) {
    const wanted = String(asked);
    if (known.current?.group !== wanted) {
      const members = read(wanted).then((users) => users.map(normalizeOrganizationMember));
      known.current = { group: wanted, members };
      members.catch(() => {
        // The comparison guards against a late failure: if group A fails after B has been asked
        // for, B's reading must stay. This handler only clears the ref; the error still reaches
        // the table through the await below.
        if (known.current?.members === members) known.current = undefined; // the next request tries again
      });
    }
    // The ref is read in the same uninterrupted run that filled it, before the await gives way, so
    // this is the wanted group's promise even if another group replaces it meanwhile.
    const { list, total } = queryOrganizationMembers(await known.current.members, { page: p, pageSize: count, params });
    return { results: list, total };
  }
  // Without a group the data is disabled, because request would turn a missing one into the text
  // 'undefined' and read that.
  const { dataLayer } = useTableData<OrganizationMember>({
    request,
    fixedParams: { group },
    enabled: group !== undefined,
  });
  const { fetchData } = dataLayer;
  // Everything of the layer is kept but refresh. The memo keeps the object the same for as long as
  // the layer itself is.
  const freshLayer = useMemo(
    () => ({
      ...dataLayer,
      refresh() {
        known.current = undefined;
        return fetchData();
      },
    }),
    [dataLayer, fetchData],
  );
  const list = useModernListPage({
    columns: useMemo(() => memberColumns(t), [t]),
    queryConditions: useMemo(() => memberFilters(t), [t]),
    rowKey: 'key',
    lockedKeys: ['username'],
    storageKey,
    dataLayer: freshLayer,
  });
  return (
    <ModernListLayout variant="embedded" {...list.layoutProps}>
      <DynamicTable {...list.tableProps} />
    </ModernListLayout>
  );
});

const memberColumns = (t: Say<'pages/userManagement'>): DynamicColumn<OrganizationMember>[] => [
  { key: 'username', title: t('field.username'), dataIndex: 'username', width: 120, sorter: true },
  { key: 'realname', title: t('field.realname'), dataIndex: 'realname', width: 90, sorter: true },
  { key: 'deptStr', title: t('field.departments'), dataIndex: 'deptStr', width: 140, sorter: true },
  { key: 'groupsStr', title: t('field.roles'), dataIndex: 'groupsStr', width: 130, sorter: true },
  { key: 'mobile', title: t('field.mobile'), dataIndex: 'mobile', width: 120 },
  {
    key: 'is_active',
    title: t('field.status'),
    dataIndex: 'is_active',
    width: 80,
    render: (isActive) => (
      <StatusDot type={isActive ? 'success' : undefined}>{t(isActive ? 'state.active' : 'state.inactive')}</StatusDot>
    ),
  },
];

/**
 * The status values are texts, as queryOrganizationMembers takes 'true' as well as the boolean.
 * The keyword is searched in both username and realname.
 */
const memberFilters = (t: Say<'pages/userManagement'>): QueryCondition[] => [
  { key: 'keyword', label: t('filter.member'), placeholder: t('filter.memberHint') },
  {
    key: 'is_active',
    label: t('field.status'),
    type: 'select',
    width: 160,
    options: [
      { value: 'true', label: t('state.active') },
      { value: 'false', label: t('state.inactive') },
    ],
  },
];
