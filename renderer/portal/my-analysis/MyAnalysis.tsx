import { EditOutlined, ExportOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { openAddress } from '../../platform/openAddress';
import { type ModuleType, reportTreeCalls } from '../../services/reportTree';
import { SvgAssReport, SvgSheetReport } from '../../shell/ui/icons';
import { SearchFilter } from '../../shell/ui/list/SearchFilter';
import { CommonTree } from '../../shell/ui/resource/CommonTree';
import { FilterButton, TreeSearch } from '../../shell/ui/resource/FilterButton';
import { breadcrumbOf } from '../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../shell/ui/resource/ResourceLayout';
import { isFolder, type ResourceNode } from '../../shell/ui/resource/resourceNode';
import { TableOfContents } from '../../shell/ui/resource/TableOfContents';
import { toResourceTree } from '../../shell/ui/resource/toResourceTree';
import { useResourceActions } from '../../shell/ui/resource/useResourceActions';
import {
  makeStandardNodeIcon,
  ResourceHeaderMeta,
  useResourceLeftActions,
} from '../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../shell/ui/resource/useResourceTreeState';
import { viewedKind } from '../../shell/ui/viewers';
import { useReportRights } from '../reportRights';
import { ReportView } from '../viewers/ReportView';
import { designerOf } from './designers';
import { filterGroups, isWantedNode, NO_FILTER, REPORT_NODE, TREE } from './tree';

const HTML = 30;

const iconOf = makeStandardNodeIcon(({ reportType }) => {
  if (viewedKind({ type: Number(reportType) }) === 'spreadsheet') return <SvgSheetReport width={16} height={16} />;
  return <SvgAssReport color={reportType === HTML ? '#1890ff' : undefined} />;
});
const idOf = ({ id, key }: ResourceNode): Id => id ?? key;
const kindOf = ({ reportType, analysis_mode }: ResourceNode) =>
  viewedKind({ type: Number(reportType), analysis_mode: analysis_mode as string | undefined });

/** The reports that the user works with, in their folders. */
export function MyAnalysis({ moduleType }: { moduleType: ModuleType }) {
  const { t } = useTranslation(['pages/analysis', 'common']);
  const calls = useMemo(() => reportTreeCalls(moduleType), [moduleType]);
  const { mayDo, permissionsOf } = useReportRights();
  const [filter, setFilter] = useState(NO_FILTER);
  const resources = useResourceTreeState({
    load: async () => toResourceTree(await calls.getTree(), TREE),
    rootTitle: t('quanbufenxi'),
    isWanted: useCallback((node: ResourceNode, search: string) => isWantedNode(node, search, filter), [filter]),
  });
  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => calls.createNode({ name, parent }),
    rename: (node, name) =>
      (isFolder(node) ? calls.updateNode : calls.updateReport)({ id: idOf(node), params: { name } }),
    move: (node, folder) =>
      isFolder(node)
        ? calls.moveNode({ id: idOf(node), params: { parent: folder } })
        : calls.moveReport({ id: idOf(node), params: { folder } }),
    copy: (node, as) => calls.copyReport({ id: idOf(node), params: as }),
    remove: (node) => (isFolder(node) ? calls.deleteNode : calls.deleteReport)({ id: idOf(node) }),
    whyKept: ({ publish_status }) => (publish_status ? t('yishenqingfabubukeshanchu') : undefined),
    allows(action, node) {
      const kind = isFolder(node) ? undefined : kindOf(node);
      if (action === 'addFolder' || action === 'copy') return mayDo('add', kind);
      if (action === 'remove' && kind) return mayDo('del', kind);
      return mayDo('edit', kind) || (!kind && mayDo('add'));
    },
  });

  const node = resources.selectedNode;
  const isReport = node !== undefined && !isFolder(node);
  const kind = isReport ? kindOf(node) : undefined;
  const designer = isReport && kind && mayDo('edit', kind) ? designerOf(kind, idOf(node)) : undefined;
  const buttons = useResourceLeftActions({
    canAddFolder: mayDo('add') || mayDo('edit'),
    isEntityView: isReport,
    onAddFolder: actions.addFolder,
  });

  return (
    <>
      <ResourceLayout
        leftHeader={
          <TreeSearch>
            <SearchFilter placeholder={t('sousuo')} onSearch={resources.setSearch} />
            <FilterButton
              label={t('filter.title')}
              groups={filterGroups(t)}
              value={filter}
              usual={NO_FILTER}
              onChange={setFilter}
            />
          </TreeSearch>
        }
        leftActions={buttons}
        tree={
          <CommonTree {...resources.treeProps} {...actions.treeProps} iconOf={iconOf} emptyText={t('meiyouzhaodao')} />
        }
        header={{
          breadcrumb: breadcrumbOf(resources),
          icon: isReport ? iconOf(node) : undefined,
          title: node?.title,
          meta: isReport ? undefined : <ResourceHeaderMeta node={node} />,
          actions: isReport && (
            <>
              <Button icon={<ExportOutlined />} onClick={() => openAddress(`/report-preview?id=${idOf(node)}`)}>
                {t('xinchuangkou')}
              </Button>
              {designer && (
                <Button type="primary" icon={<EditOutlined />} onClick={() => openAddress(designer)}>
                  {t('common:bianji')}
                </Button>
              )}
            </>
          ),
        }}
      >
        {isReport ? (
          <ReportView id={idOf(node)} permissionsOf={permissionsOf} />
        ) : (
          <TableOfContents
            {...actions.contentsProps}
            nodeType={REPORT_NODE}
            iconOf={iconOf}
            onItemClick={({ key }) => resources.setSelectedKeys([key])}
          >
            {node?.children}
          </TableOfContents>
        )}
      </ResourceLayout>
      {actions.dialogs}
    </>
  );
}

export default function MyBIAnalysis() {
  return <MyAnalysis moduleType="bi" />;
}
