/*
 * Puts a tree of organisations on the left and, on the right, either the searchable list of all of
 * them or the panel of the selected one. Two reads run side by side: the full list feeds the tree
 * and the panel, while the table has its own request narrowed by the name typed. The selected key
 * decides which view shows, and both the tree and the links in the list set it. Adding and editing
 * go through the shared dialogs, which call refreshAll after a save so that both reads are
 * renewed.
 */
import { BankOutlined, CloudServerOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { memo, useCallback, useId, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { getServerOrganisations, type ServerOrganisation } from '../../../services/admin_orgList';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { type Query, useTableData } from '../../../shell/ui/list/useTableData';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import type { NodeKey } from '../../../shell/ui/resource/resourceNode';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { inConsole } from '../frame/inConsole';
import { OrganizationDetail } from './OrganizationDetail';
import { adminText, keyOf, ROOT, toTree } from './organisationTree';
import { useOrganisationDialogs } from './useOrganisationDialogs';
import './organisations.css';

/**
 * Defined outside the component, so its identity is constant, and wrapped so that no argument of a
 * caller reaches the request as a filter.
 */
const readAll = () => getServerOrganisations();
const requestList = ({ name }: Query) => getServerOrganisations({ name: String(name || '') });

/** The organisations of the server, their quotas and their people. */
function AdministeredOrganizationManage() {
  const { t } = useTranslation(['pages/administeredManage', 'common']);
  const { value: organisations, hasFailed, reload } = useLoaded('organisations', readAll);
  const [name, setName] = useState('');
  const searchId = useId();
  // The table below is given no pagination, so everything is asked for as a single page. The name
  // is memoised into fixedParams, which thus changes only when the text does.
  const { dataLayer } = useTableData<ServerOrganisation>({
    request: requestList,
    fixedParams: useMemo(() => ({ name }), [name]),
    pageSize: Number.MAX_SAFE_INTEGER,
  });
  const [selected, select] = useState<NodeKey>(ROOT);
  const [userSearch, setUserSearch] = useState('');
  // Counts the clicks in the tree and is the key of the detail panel. A new number remounts the
  // panel, which is needed because its search box takes the text only as a default value: without
  // it, the old text would stay visible after the search was cleared.
  const [choice, setChoice] = useState(0);
  // Undefined at the root, before the list has loaded, and when the selected organisation is no
  // longer in it. In all three cases the overall list is shown and the tree marks the root.
  const shown = organisations?.find((one) => keyOf(one) === selected);
  const { refresh } = dataLayer;
  // Tree and table come from separate requests, so renewing just one would let them show different
  // states.
  const refreshAll = useCallback(async () => {
    await Promise.all([reload(), refresh()]);
  }, [reload, refresh]);
  // The dialogs get the plain read rather than the loaded list, so that they can work on the
  // records of the moment instead of those on screen.
  const { add, edit, dialogs } = useOrganisationDialogs({ readAll, refresh: refreshAll });
  const [isOpening, startAdding] = useSingleRun(() => add().catch(() => {})); // the user has been told

  const title = t('columns.qiyemingcheng');
  const tree = useMemo(() => toTree(organisations ?? [], title), [organisations, title]);
  /** From the list the search for people stays; a click in the tree begins a new one. */
  const columns = useMemo(() => organisationColumns(t, select), [t]);
  const actions = useMemo(() => [{ key: 'edit', label: t('common:bianji'), onClick: edit }], [t, refreshAll]);

  return (
    <ResourceLayout
      leftHeader={t('title')}
      leftActions={
        <Button
          color="primary"
          variant="filled"
          icon={<PlusOutlined />}
          loading={isOpening}
          onClick={() => void startAdding()}
        >
          {t('actions.add')}
        </Button>
      }
      onRetry={hasFailed ? reload : undefined}
      tree={
        <CommonTree
          treeData={tree}
          selectedKeys={[shown ? keyOf(shown) : ROOT]}
          expandedKeys={[ROOT]}
          onExpand={() => {}} // there is but one level
          iconOf={({ key }) => (key === ROOT ? <CloudServerOutlined /> : <BankOutlined />)}
          onSelect={({ key }) => {
            // The three updates belong together: with the key alone, the next organisation would
            // open with the search typed for the previous one.
            select(key);
            setUserSearch('');
            setChoice(choice + 1);
          }}
        />
      }
    >
      {shown ? (
        <OrganizationDetail
          key={choice}
          organisation={shown}
          search={userSearch}
          onSearch={setUserSearch}
          onEdit={() => edit(shown)}
          onChanged={refreshAll}
        />
      ) : (
        <div className="yqt-org-panel">
          <header>
            <h2>{title}</h2>
          </header>
          <div className="yqt-org-search">
            <label htmlFor={searchId}>{t('columns.zuzhimingcheng')}</label>
            <Input
              id={searchId}
              allowClear
              placeholder={t('common:qingshuru')}
              value={name}
              onChange={({ target }) => setName(target.value)}
            />
          </div>
          <DynamicTable<ServerOrganisation>
            columns={columns}
            dataSource={dataLayer.dataSource}
            loading={dataLayer.loading}
            onRetry={dataLayer.hasFailed ? refresh : undefined}
            rowKey={keyOf}
            actions={actions}
            actionColumnWidth={70}
          />
        </div>
      )}
      {dialogs}
    </ResourceLayout>
  );
}

const organisationColumns = (
  t: Say<['pages/administeredManage', 'common']>,
  open: (key: string) => void,
): DynamicColumn<ServerOrganisation>[] => [
  {
    key: 'name',
    title: t('columns.zuzhimingcheng'),
    dataIndex: 'name',
    width: 200,
    // Passes the same key that the tree uses, so opening from the list also marks the node there.
    render: (name, organisation) => (
      <Button type="link" className="yqt-org-link" onClick={() => open(keyOf(organisation))}>
        {name as string}
      </Button>
    ),
  },
  { key: 'code', title: t('columns.zuzhibianma'), dataIndex: 'code', width: 130 },
  { key: 'bi_user_limit', title: t('columns.quanyi'), dataIndex: 'bi_user_limit', width: 130 },
  {
    key: 'admins',
    title: t('columns.zuzhiguanliyuan'),
    width: 240,
    render: (_value, organisation) => adminText(organisation),
  },
];
export default memo(inConsole(AdministeredOrganizationManage));
