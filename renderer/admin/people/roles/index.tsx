/*
 * Shows the roles as a flat tree and, beside it, the members of the current one. The tree nodes
 * are derived from the loaded roles, so renaming and moving change that list first, then call the
 * server and read the list again. Creating and deleting wait for the server before the list
 * changes. Permissions decide which of these actions are offered.
 */
import { EllipsisOutlined, PlusOutlined, TeamOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createRole, deleteRole, moveRole, renameRole } from '../../../services/organisation';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import type { NodeAction, NodeActionItem, ResourceNode } from '../../../shell/ui/resource/resourceNode';
import type { TreeDrop } from '../../../shell/ui/resource/useRowDrag';
import { useTreeSearch } from '../../../shell/ui/resource/useTreeSearch';
import { MemberList } from '../MemberList';
import { buildRoleReorderPayload, placeBefore } from '../moves';
import { useNameDialog } from '../NameDialog';
import { readUsers } from '../readUsers';
import { useInTurn } from '../useInTurn';
import { renameIn, useRenaming } from '../useRenaming';
import { readRoles } from '../users/useUserEditor';

const { f_role_add, f_role_edit, f_role_del, f_role_sort } = PERMISSIONS.m_role;

const readMembers = (role: string) => readUsers({ role });

/** The organisation's roles in their order, and who has them. */
function RoleManagement() {
  const { t } = useTranslation(['pages/deptManagement', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const { value: roles, hasFailed, reload, update } = useLoaded('roles', readRoles);
  // Ids become texts here because the selection, the renaming and the drop all work on node keys.
  const nodes = useMemo<ResourceNode[]>(
    () => (roles ?? []).map(({ id, name }) => ({ key: String(id), title: name, type: 'role' })),
    [roles],
  );
  const [selected, select] = useState<string>();
  // Falls back to the first role when nothing has been chosen or the chosen one is gone, for
  // instance after its deletion. With no roles it is undefined, which the layout below has to
  // bear.
  const current = nodes.find(({ key }) => key === selected) ?? nodes[0];
  const found = useTreeSearch(nodes, current?.key);
  const { ask, dialog } = useNameDialog();
  const { renamingKey, startRenaming, endRenaming } = useRenaming(async (renaming) => {
    const { node, value } = renaming;
    // The new name shows at once. `renameIn` swallows a failure, so the reload below runs in
    // either case and brings back the server's name after a refusal.
    update((list) => list.map((role) => (String(role.id) === node.key ? { ...role, name: value } : role)));
    await renameIn(renaming, readRoles, renameRole);
    await reload();
  });

  const add = () =>
    ask({
      title: t('role.add'),
      async save(name) {
        const created = await createRole(name);
        // Reload before selecting: until the new role is among the nodes, its key would match none
        // and the first role would be shown instead.
        await reload();
        select(String(created.id));
        message.success(t('common:chuangjianchenggong'));
      },
    });
  const remove = ({ key, title }: ResourceNode) =>
    showDeleteConfirm({
      itemName: title,
      async onOk() {
        await deleteRole(key);
        message.success(t('common:shanchuchenggong'));
        await reload();
      },
    });

  const inTurn = useInTurn(reload);
  /** The list shows the new order at once; after a refusal the server's. */
  async function drop(info: TreeDrop): Promise<void> {
    // Undefined when the role would stay where it is. With roles 1, 2, 3, dropping 1 after 3 gives
    // before_id null, and `placeBefore` makes it 2, 3, 1.
    const move = buildRoleReorderPayload({ roles: nodes, drop: info });
    if (!move) return;
    // Must come before the request: the next drop is worked out from this order, and the server
    // will have made this move by the time it gets that one.
    update((list) => placeBefore(list, move));
    await inTurn(() => moveRole(move));
  }

  // The handlers receive the node as an argument, so one list of actions serves all roles.
  const actions = useMemo<NodeAction[]>(() => {
    const items: (NodeActionItem | false)[] = [
      hasFeature(f_role_edit) && { key: 'rename', label: t('rename'), shortcut: 'F2', onClick: startRenaming },
      hasFeature(f_role_del) && {
        ...{ key: 'delete', label: t('common:shanchu'), danger: true, shortcut: 'Delete', onClick: remove },
      },
    ];
    const offered = items.filter((item) => item !== false);
    // Without any right there is no menu at all, rather than an empty one.
    if (!offered.length) return [];
    return [{ type: 'dropdown', icon: <EllipsisOutlined />, label: t('common:gengduo'), items: offered }];
  }, [t, hasFeature]);

  // Dragging is off during a search: the tree then shows the search result, while `drop` places
  // the role among all nodes, so a gap on screen need not be a gap in the real order.
  return (
    <ResourceLayout
      leftHeader={<SearchFilter placeholder={t('role.search')} onSearch={found.setSearch} />}
      leftActions={
        hasFeature(f_role_add) && (
          <Button color="primary" variant="filled" icon={<PlusOutlined />} onClick={add}>
            {t('role.add')}
          </Button>
        )
      }
      onRetry={hasFailed ? reload : undefined}
      tree={
        <CommonTree
          treeData={found.nodes}
          selectedKeys={current && [current.key]}
          onSelect={({ key }) => select(String(key))}
          iconOf={() => <TeamOutlined />}
          renamingKey={renamingKey}
          onRename={endRenaming}
          actionsOf={() => actions}
          drag={
            hasFeature(f_role_sort) && !found.isSearching
              ? { mayDrag: () => true, holds: () => false, onDrop: (info) => void drop(info) }
              : undefined
          }
        />
      }
      header={{ icon: <TeamOutlined />, title: current?.title }}
    >
      <MemberList
        group={current && String(current.key)}
        read={readMembers}
        storageKey="settings-roles-visible-columns-v1"
      />
      {dialog}
    </ResourceLayout>
  );
}
export default memo(RoleManagement);
