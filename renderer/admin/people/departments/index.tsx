/*
 * Sets the department tree beside the members of the selected node, and lets the user add, rename,
 * delete and move departments. useDepartments holds the records, the selection and the open nodes;
 * this component decides by rights what a node offers, sends the changes except for moves, and
 * reloads after them. The selected key is also the group of MemberList, which reads its people
 * through readMembers. The root stands for the organisation and is no department, so its key is
 * handled apart wherever a department's id would be sent.
 */
import { ApartmentOutlined, BankOutlined, EllipsisOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Empty } from 'antd';
import { memo, useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { normalizeListResponse } from '../../../kernel/records';
import {
  createDepartment,
  deleteDepartment,
  readDepartmentUsers,
  renameDepartment,
} from '../../../services/organisation';
import type { User } from '../../../shell/core/auth';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useUserAdminStatus } from '../../../shell/ui/hooks/useUserAdminStatus';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import type { NodeAction, NodeActionItem, ResourceNode } from '../../../shell/ui/resource/resourceNode';
import type { TreeDrag } from '../../../shell/ui/resource/useRowDrag';
import { useTreeSearch } from '../../../shell/ui/resource/useTreeSearch';
import { MemberList } from '../MemberList';
import { useNameDialog } from '../NameDialog';
import { readUsers } from '../readUsers';
import { renameIn, useRenaming } from '../useRenaming';
import { ROOT_KEY, readDepartments, useDepartments } from './useDepartments';

const { f_dept_add, f_dept_edit, f_dept_del, f_dept_sort } = PERMISSIONS.m_dept;

/** The organisation's departments in their order, and who belongs to them. */
function DeptManagement() {
  const { t } = useTranslation(['pages/deptManagement', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const { isAdmin } = useUserAdminStatus();
  const departments = useDepartments();
  const { treeData, current, expand, reload, showName } = departments;
  const found = useTreeSearch(treeData, current?.key);
  // Only the root is barred from being dragged. As holds is true for every node, it is left to
  // departments.drop to ignore a drop that gives no move.
  const drag: TreeDrag = {
    mayDrag: ({ key }) => key !== ROOT_KEY,
    holds: () => true,
    onDrop: departments.drop,
  };
  const { ask, dialog } = useNameDialog();
  // The tree shows the new name at once. The reload has to wait for the server's answer, or it
  // could bring the old name back.
  const { renamingKey, startRenaming, endRenaming } = useRenaming(async (renaming) => {
    showName(renaming.node.key, renaming.value);
    await renameIn(renaming, readDepartments, renameDepartment);
    await reload();
  });

  /** Whoever manages some departments adds others below them. */
  const mayAddBelow = ({ key }: ResourceNode) => hasFeature(f_dept_add) && (isAdmin || key !== ROOT_KEY);
  // The node's own key becomes the parent of the new department, so the same function serves the
  // menu of a row and the button above the tree.
  const add = ({ key, title }: ResourceNode) =>
    ask({
      title: key === ROOT_KEY ? t('add') : t('addBelow', { name: title }),
      async save(name) {
        // ROOT_KEY exists only in the tree; a department at the top is sent with the parent null.
        const created = await createDepartment({ name, parent: key === ROOT_KEY ? null : key });
        // Opens the parent, since the new row would otherwise be hidden inside a closed one.
        expand(key);
        await reload();
        // Selecting comes after the reload because the key is looked up in the tree: before that
        // it would not be found, and the organisation would be shown instead.
        departments.select(String(created.id));
        message.success(t('common:chuangjianchenggong'));
      },
    });
  const remove = ({ key, title }: ResourceNode) =>
    showDeleteConfirm({
      itemName: title,
      // Success is told before the reload, as it rests on the deletion alone. If the deleted
      // department was selected, the selection falls back to the organisation.
      async onOk() {
        await deleteDepartment(key);
        message.success(t('common:shanchuchenggong'));
        await reload();
      },
    });

  function actionsOf(node: ResourceNode): NodeAction[] {
    const isRoot = node.key === ROOT_KEY;
    // A missing right leaves false in the list, which is filtered out below. The root can be
    // neither renamed nor deleted.
    const items: (NodeActionItem | false)[] = [
      mayAddBelow(node) && { key: 'add', label: t('addSub'), onClick: add },
      !isRoot &&
        hasFeature(f_dept_edit) && { key: 'rename', label: t('rename'), shortcut: 'F2', onClick: startRenaming },
      !isRoot &&
        hasFeature(f_dept_del) && {
          ...{ key: 'delete', label: t('common:shanchu'), danger: true, shortcut: 'Delete', onClick: remove },
        },
    ];
    const offered = items.filter((item) => item !== false);
    // Without this, a node with nothing to offer would get a button with an empty menu, as the
    // root would for a user who is no administrator.
    if (!offered.length) return [];
    return [{ type: 'dropdown', icon: <EllipsisOutlined />, label: t('common:gengduo'), items: offered }];
  }

  // The departments at the top, undefined until the tree is loaded.
  const roots = treeData[0]?.children;
  // The callback stays the same until the top departments or the administrator status change, so
  // the memoised MemberList is not redrawn on its account.
  const readMembers = useCallback(
    async (key: string): Promise<readonly User[]> => {
      // Administrators also find those who are in no department yet.
      if (key === ROOT_KEY && isAdmin) return readUsers();
      // Asks for the departments below as well, so for the whole organisation it is enough to ask
      // the top ones.
      const read = (id: string) => readDepartmentUsers(id, { recursive: true });
      // The requests run side by side, and one failure fails the whole reading, so no partial list
      // passes for a complete one.
      const answers = await Promise.all(key === ROOT_KEY ? (roots ?? []).map((node) => read(node.key)) : [read(key)]);
      const people = answers.flatMap((answer) => normalizeListResponse<User>(answer));
      // The map keeps the place of the first record and the content of the last: ids 1, 2, 1 give
      // two people, 1 before 2, with 1 as the last answer described it.
      return [...new Map(people.map((user) => [user.id, user])).values()]; // some belong to several departments
    },
    [roots, isAdmin],
  );

  // While a search supplies its own open keys, they replace the user's, which remain stored for
  // afterwards. Dragging is withheld during a search. A user without departments who is no
  // administrator gets a notice in place of the member list.
  return (
    <ResourceLayout
      leftHeader={<SearchFilter placeholder={t('search')} onSearch={found.setSearch} />}
      leftActions={
        current &&
        mayAddBelow(current) && (
          <Button color="primary" variant="filled" icon={<PlusOutlined />} onClick={() => add(current)}>
            {t('add')}
          </Button>
        )
      }
      onRetry={departments.onRetry}
      tree={
        <CommonTree
          treeData={found.nodes}
          selectedKeys={current && [current.key]}
          onSelect={({ key }) => departments.select(key)}
          expandedKeys={found.openKeys ?? departments.expanded}
          onExpand={departments.setExpanded}
          iconOf={({ key }) => (key === ROOT_KEY ? <BankOutlined /> : <ApartmentOutlined />)}
          renamingKey={renamingKey}
          onRename={endRenaming}
          actionsOf={actionsOf}
          drag={hasFeature(f_dept_sort) && !found.isSearching ? drag : undefined}
        />
      }
      header={{
        icon: current?.key === ROOT_KEY ? <BankOutlined /> : <ApartmentOutlined />,
        title: current?.title,
        meta: current?.key === ROOT_KEY ? t('count', { total: departments.count }) : undefined,
      }}
    >
      {current && !departments.count && !isAdmin ? (
        <Empty description={t('noneManaged')} />
      ) : (
        <MemberList group={current?.key} read={readMembers} storageKey="settings-departments-visible-columns-v1" />
      )}
      {dialog}
    </ResourceLayout>
  );
}
export default memo(DeptManagement);
