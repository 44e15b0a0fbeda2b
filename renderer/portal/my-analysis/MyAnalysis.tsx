/*
 * Shows the report tree of one module beside the selected node: a report in its viewer, a folder
 * as a table of contents. The tree state is the centre: search and filter narrow it, while
 * actions, drops and new reports change the server and the tree is then read again. Rights are
 * asked through `may` where a report's kind counts and through `mayDo` elsewhere, and they decide
 * what is offered. Designers are opened through `design`, after which each focus of the window
 * renews both tree and viewer.
 */
import { Button, type TreeProps } from 'antd';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { openAddress } from '../../platform/openAddress';
import type { ReportRecord } from '../../services/bi';
import { type ModuleType, reportTreeCalls } from '../../services/reportTree';
import { SvgAssReport, SvgSheetReport } from '../../shell/ui/icons';
import { CommonTree } from '../../shell/ui/resource/CommonTree';
import { breadcrumbOf } from '../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../shell/ui/resource/ResourceLayout';
import { findResource, isFolder, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';
import { TableOfContents } from '../../shell/ui/resource/TableOfContents';
import { TreeSearch } from '../../shell/ui/resource/TreeSearch';
import { entityKey, toResourceTree } from '../../shell/ui/resource/toResourceTree';
import { useResourceActions } from '../../shell/ui/resource/useResourceActions';
import {
  makeStandardNodeIcon,
  ResourceHeaderMeta,
  useResourceLeftActions,
} from '../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../shell/ui/resource/useResourceTreeState';
import type { TreeDrag, TreeDrop } from '../../shell/ui/resource/useRowDrag';
import { type ViewerHandle, viewedKind } from '../../shell/ui/viewers';
import { useNewAnalysis } from '../new-analysis/useNewAnalysis';
import { useReportRights } from '../reportRights';
import { ReportView } from '../viewers/ReportView';
import { useReadyDashboards } from '../viewers/useReadyDashboards';
import { designerOf } from './designers';
import { ReportButtons } from './ReportButtons';
import {
  filterGroups,
  folderAfterDrop,
  hidesItsKind,
  idOf,
  isWantedNode,
  kindOf,
  mayEmpty,
  NO_FILTER,
  REPORT_NODE,
  TREE,
  withSeen,
} from './tree';

const HTML = 30;

const iconOf = makeStandardNodeIcon((node) =>
  kindOf(node) === 'spreadsheet' ? (
    <SvgSheetReport width={16} height={16} />
  ) : (
    <SvgAssReport color={node.reportType === HTML ? '#1890ff' : undefined} />
  ),
);

/** Whether a designer was opened from here. It may still be open when the user comes back from another page. */
let hasDesigned = false;

/** The reports that the user works with, in their folders. */
export function MyAnalysis({ moduleType }: { moduleType: ModuleType }) {
  const { t } = useTranslation(['pages/analysis', 'common']);
  // The calls are bound to the module type here, so reads and changes of the tree below stay
  // within the same module.
  const calls = useMemo(() => reportTreeCalls(moduleType), [moduleType]);
  const { mayDo } = useReportRights();
  /** Of a report that hides its kind nobody knows which rights count: what may be allowed is offered, and the server decides. */
  const may = (action: Parameters<typeof mayDo>[0], one: ResourceNode) =>
    hidesItsKind(one) ? mayDo(action, 'dashboard') || mayDo(action, 'adHoc') : mayDo(action, kindOf(one));
  const [filter, setFilter] = useState(NO_FILTER);
  const viewer = useRef<ViewerHandle>(null);
  useReadyDashboards();
  const resources = useResourceTreeState({
    load: async () => withSeen(toResourceTree(await calls.getTree(), TREE), (one) => may('see', one)),
    rootTitle: t('quanbufenxi'),
    isWanted: useCallback((node: ResourceNode, search: string) => isWantedNode(node, search, filter), [filter]),
  });
  const { tree, selectedNode: node, patchNode, refreshAll, setSelectedKeys } = resources;
  // False also while nothing is selected; the page then shows an empty table of contents instead
  // of a viewer.
  const isReport = node !== undefined && !isFolder(node);

  // What a designer has saved shows whenever the user comes back from it; it may stay open beside this window.
  const [revision, setRevision] = useState(0);
  // The listener holds `refreshAll` from its render, so it is replaced whenever that function
  // changes.
  useEffect(() => {
    const look = () => {
      // Until a designer has been opened, coming back to the window causes no request.
      if (!hasDesigned) return;
      // The tree and the open report are renewed separately: the higher revision goes to
      // ReportView, while `refreshAll` reads the tree.
      setRevision((last) => last + 1);
      void refreshAll();
    };
    window.addEventListener('focus', look);
    return () => window.removeEventListener('focus', look);
  }, [refreshAll]);
  // Addresses of designers have to go through here. Opened by `openAddress` alone, a designer
  // could leave the flag false, and what it saved would not show when the user comes back.
  function design(address: string): void {
    hasDesigned = true;
    openAddress(address);
  }

  // Folders and reports have calls of their own, and the target is `parent` in the one and
  // `folder` in the other. Only a drop passes `subs_sort`, the order within the target; a move
  // from the actions leaves it undefined.
  const moveTo = (moved: ResourceNode, folder: string | number, subs_sort?: (string | number)[]) =>
    isFolder(moved)
      ? calls.moveNode({ id: idOf(moved), params: { parent: folder, subs_sort } })
      : calls.moveReport({ id: idOf(moved), params: { folder, subs_sort } });

  // A folder has no kind to ask for, so the general right to edit or to add is enough; for a
  // report the right to edit its own kind counts.
  const mayEdit = (one: ResourceNode) => (isFolder(one) ? mayDo('edit') || mayDo('add') : may('edit', one));
  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => calls.createNode({ name, parent }),
    rename: (one, name) => (isFolder(one) ? calls.updateNode : calls.updateReport)({ id: idOf(one), params: { name } }),
    move: (one, folder) => moveTo(one, folder),
    copy: (one, as) => calls.copyReport({ id: idOf(one), params: as }),
    hasRecycleBin: true,
    remove: (one) => (isFolder(one) ? calls.deleteNode : calls.deleteReport)({ id: idOf(one) }),
    // A node with a publish status gets a reason why it is kept; for the others this is undefined.
    whyKept: ({ publish_status }) => (publish_status ? t('yishenqingfabubukeshanchu') : undefined),
    allows(action, one) {
      // A copy is a new report, so it takes the right to add, not the right to edit.
      if (action === 'copy') return may('add', one);
      // A report needs only this test. A folder needs the general right to delete as well, and the
      // test is handed to `mayEmpty` to judge its contents.
      const mayDelete = (report: ResourceNode) => may('del', report);
      // A folder takes along what is in it, also what its reader doesn't see.
      if (action === 'remove') return isFolder(one) ? mayDo('del') && mayEmpty(one, mayDelete) : mayDelete(one);
      return mayEdit(one);
    },
  });

  /** In its designer; who may not design it, or can't here, gets it in a window of its own. */
  async function openReport(one: ResourceNode): Promise<void> {
    const id = idOf(one);
    // A report that hides its kind is read first, so that the fitting designer can be chosen. If
    // that read fails, the kind known from the tree is used and the report still opens.
    const kind = hidesItsKind(one) ? await calls.getReport(id).then(viewedKind, () => kindOf(one)) : kindOf(one);
    // The kind is settled by now, so `mayDo` is asked for exactly this one; `may` would accept the
    // right to either kind for a report that hides its own. Without the right, or without a
    // designer's address, the preview opens.
    const designer = mayDo('edit', kind) ? designerOf(kind, id) : undefined;
    if (designer) design(designer);
    else openAddress(`/report-preview?id=${encodeURIComponent(id)}`);
  }

  async function drop(made: TreeDrop) {
    const moved = findResource(tree, made.dragged);
    const after = folderAfterDrop(tree, made);
    // A drop that names no known node or leads to no folder changes nothing, and no request is
    // sent.
    if (!moved || !after) return;
    await moveTo(moved, idOf(after.folder), after.subs_sort).catch(() => {}); // the user has been told
    // The tree is read after a failed move too, so that it shows where the server has the node.
    await refreshAll();
  }
  // NO_FILTER is compared by identity: a filter with the same content in another object would
  // count as set and turn dragging off.
  const isWhole = !resources.search && filter === NO_FILTER;
  const treeProps: Partial<TreeProps<ResourceNode>> = {
    onDoubleClick(_event, { key }) {
      const one = findResource(tree, key as string);
      // A double click on a folder opens nothing here; only a report goes on to its designer or
      // preview.
      if (one && !isFolder(one)) void openReport(one);
    },
  };
  const drag: TreeDrag = {
    // The root stays where it is. Any other node needs the same right as for the remaining actions
    // on it, such as a move.
    mayDrag: (one) => one.key !== ROOT_KEY && mayEdit(one),
    holds: isFolder,
    onDrop: (made) => void drop(made),
  };

  const learnKind = (report: ReportRecord) => {
    // The record that was read can tell another kind than the tree does. The node is patched only
    // if the two differ, so reading a report whose kind is already right changes nothing in the
    // tree.
    if (node && viewedKind(report) !== kindOf(node)) patchNode(node.key, { analysis_mode: 'ad_hoc' });
  };
  const create = useNewAnalysis({
    tree,
    folder: node ? idOf(node) : ROOT_KEY,
    onCreated({ id }, designer) {
      // Without an id there is nothing to design or to select, but the tree is read again all the
      // same.
      if (id !== undefined) {
        design(designer);
        // The key is built from the id alone, so the new report can be selected before the tree
        // that contains it has arrived.
        setSelectedKeys([entityKey(id)]);
      }
      // The promise is returned, so the caller can wait until the tree has been read.
      return refreshAll();
    },
  });
  // Adding a folder takes the same general rights as editing one, while adding a report depends on
  // whether `create` has any items to offer.
  const buttons = useResourceLeftActions({
    canAddFolder: mayDo('add') || mayDo('edit'),
    canAddEntity: create.items.length > 0,
    dropdownEntityItems: create.items,
    isEntityView: isReport,
    onAddFolder: actions.addFolder,
  });

  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
        showsReport={isReport}
        leftHeader={
          <TreeSearch
            placeholder={t('sousuo')}
            onSearch={resources.setSearch}
            filter={{
              label: t('filter.title'),
              groups: filterGroups(t),
              value: filter,
              usual: NO_FILTER,
              onChange: setFilter,
            }}
          />
        }
        leftActions={buttons.length > 0 && buttons}
        tree={
          <CommonTree
            {...resources.treeProps}
            {...actions.treeProps}
            treeProps={treeProps}
            drag={isWhole ? drag : undefined} // in a part of the tree nobody sees where something would go
            iconOf={iconOf}
            emptyText={t('meiyouzhaodao')}
          />
        }
        header={{
          breadcrumb: breadcrumbOf(resources),
          icon: isReport ? iconOf(node) : undefined,
          title: node?.title,
          meta: isReport ? undefined : <ResourceHeaderMeta node={node} />,
          actions: isReport && (
            <ReportButtons
              report={node}
              viewer={viewer}
              onDesign={design}
              onPublishStatus={(publish_status) => patchNode(node.key, { publish_status })}
            />
          ),
        }}
      >
        {isReport ? (
          <ReportView
            ref={viewer}
            id={idOf(node)}
            revision={revision}
            onRead={learnKind}
            wayOut={<Button onClick={() => void refreshAll({ clearSelection: true })}>{t('quanbufenxi')}</Button>}
          />
        ) : (
          <TableOfContents
            {...actions.contentsProps}
            nodeType={REPORT_NODE}
            iconOf={iconOf}
            emptyText={node?.hidesReports ? t('wuquankanbaobiao') : undefined}
            onItemClick={({ key }) => setSelectedKeys([key])}
          >
            {node?.children}
          </TableOfContents>
        )}
      </ResourceLayout>
      {actions.dialogs}
      {create.dialog}
    </>
  );
}

/**
 * Fixes the module to "bi"; a page for another module type can use MyAnalysis with its own value.
 */
export default function MyBIAnalysis() {
  return <MyAnalysis moduleType="bi" />;
}
