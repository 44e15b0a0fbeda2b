/*
 * Puts the shared resource components together into a page over an in-memory store. The store's
 * folders are turned into a tree, useResourceTreeState holds that tree with its selection and
 * search, and useResourceActions sends changes to the store. The selected node decides the right
 * side: an entry shows its own text, anything else a table of contents. The tree and that table
 * take their handlers from the same actions, whose dialogs are drawn once beside the layout.
 */
import { FormOutlined } from '@ant-design/icons';
import { SearchFilter } from '../../../renderer/shell/ui/list/SearchFilter';
import { CommonTree } from '../../../renderer/shell/ui/resource/CommonTree';
import { breadcrumbOf } from '../../../renderer/shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../../renderer/shell/ui/resource/ResourceLayout';
import { isFolder } from '../../../renderer/shell/ui/resource/resourceNode';
import { TableOfContents } from '../../../renderer/shell/ui/resource/TableOfContents';
import { toResourceTree } from '../../../renderer/shell/ui/resource/toResourceTree';
import { useResourceActions } from '../../../renderer/shell/ui/resource/useResourceActions';
import {
  makeStandardNodeIcon,
  ResourceHeaderMeta,
  useResourceLeftActions,
} from '../../../renderer/shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../../renderer/shell/ui/resource/useResourceTreeState';
import type { FormStore, StoredFolder } from './formStore';

const iconOf = makeStandardNodeIcon(() => <FormOutlined />);
/**
 * "forms" is the property of a StoredFolder that holds its entries. fieldsOf carries published
 * over to the node, where whyKept reads it.
 */
const toTree = (root: StoredFolder) =>
  toResourceTree(root, { entities: 'forms', type: 'form', fieldsOf: ({ published }) => ({ published }) });

/** A resource page: folders, what is in them, and an entry. */
export function FormsPage({ store }: { store: FormStore }) {
  // Each load asks the store again and gets a fresh copy, so the page sees a change only after it
  // has loaded the tree anew.
  const resources = useResourceTreeState({ load: async () => toTree(await store.tree()), rootTitle: '全部表单' });
  const actions = useResourceActions({
    resources,
    addFolder: store.addFolder,
    // A node's id is optional but the store wants one, hence the default here and in the two
    // others that take an id.
    rename: ({ id = '' }, name) => store.rename(id, name),
    move: ({ id = '' }, folder) => store.move(id, folder),
    // The source node is not used: a copy is a new, unpublished form with just the given name and
    // folder.
    copy: (_node, { name, folder }) => store.copy(name, folder),
    remove: ({ id = '' }) => store.remove(id),
    // A text is the reason a node has to stay, and undefined lets it go. The store publishes the
    // first form of each folder it starts with, so 申请单 1-1 is kept and 申请单 1-2 can be removed.
    whyKept: ({ published }) => (published ? '已发布的表单不能删除' : undefined),
  });
  const node = resources.selectedNode;
  // With nothing selected this is false, so the page falls back to the table of contents, which
  // then has no children to list.
  const isEntry = node !== undefined && !isFolder(node);
  const buttons = useResourceLeftActions({ canAddFolder: true, isEntityView: isEntry, onAddFolder: actions.addFolder });
  return (
    <div style={{ height: '100%' }}>
      <ResourceLayout
        onRetry={resources.onRetry}
        leftHeader={<SearchFilter placeholder="搜索表单" onSearch={resources.setSearch} />}
        leftActions={buttons}
        tree={<CommonTree {...resources.treeProps} {...actions.treeProps} iconOf={iconOf} emptyText="没有找到" />}
        header={{
          breadcrumb: breadcrumbOf(resources),
          title: node?.title,
          meta: isEntry ? undefined : <ResourceHeaderMeta node={node} />,
        }}
      >
        {isEntry ? (
          <p>{node.title} 的记录</p>
        ) : (
          <TableOfContents
            {...actions.contentsProps}
            nodeType="form"
            iconOf={iconOf}
            onItemClick={({ key }) => resources.setSelectedKeys([key])}
          >
            {node?.children}
          </TableOfContents>
        )}
      </ResourceLayout>
      {actions.dialogs}
    </div>
  );
}
