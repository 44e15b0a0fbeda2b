/*
 * Holds the department records and derives the tree and the current node from them. Changes shown
 * ahead of the server are written into the records, so the tree is rebuilt from one source and a
 * reload replaces them with the server's state. A drop becomes a move, is confirmed if it brings a
 * new parent, and then goes to the server through inTurn.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { normalizeListResponse } from '../../../kernel/records';
import { type DepartmentRecord, getManageableDepartmentList, moveDepartment } from '../../../services/organisation';
import { selectUser } from '../../../shell/core/auth';
import { useAppStore } from '../../../shell/core/store';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { findResource, foldersToOpen, type NodeKey } from '../../../shell/ui/resource/resourceNode';
import type { TreeDrop } from '../../../shell/ui/resource/useRowDrag';
import { buildDepartmentTree, type DepartmentNode } from '../departmentTree';
import { buildDepartmentMovePayload, type DepartmentMove, placeBefore } from '../moves';
import { useInTurn } from '../useInTurn';

/**
 * Has to differ from every department id, because nodes are found by their key.
 */
export const ROOT_KEY = 'organization';
const ENOUGH_ROWS = 12;

export const readDepartments = async () => normalizeListResponse<DepartmentRecord>(await getManageableDepartmentList());

/** The departments that the user may manage, in their tree below the organisation. */
export function useDepartments() {
  const { t } = useTranslation('pages/deptManagement');
  const message = useMessage();
  const organisation = useAppStore(selectUser)?.org?.name;
  const loaded = useLoaded('departments', async () => {
    try {
      return await readDepartments();
    } catch (error) {
      message.error(t('message.fetchDeptListFailed'));
      // Thrown again so that useLoaded learns of the failure; otherwise undefined would pass for a
      // loaded value and no retry would be offered.
      throw error;
    }
  });
  const { value: records, reload, update } = loaded;
  const treeData = useMemo<DepartmentNode[]>(() => {
    const children = buildDepartmentTree(records);
    const title = organisation || t('org.rootName');
    // Until the records are there the tree is empty, without even the organisation. An empty list
    // of records still gives the root, so it can be selected.
    return records ? [{ key: ROOT_KEY, title, type: 'organization', isRoot: true, children }] : [];
  }, [records, organisation, t]);

  const [selected, select] = useState<NodeKey>(ROOT_KEY);
  // Undefined until somebody opens or closes a node; until then foldersToOpen chooses anew for
  // each tree.
  const [opened, setExpanded] = useState<NodeKey[]>();
  const expanded = useMemo(() => opened ?? foldersToOpen<NodeKey>(treeData, ENOUGH_ROWS), [opened, treeData]);
  // A selected key that is no longer in the tree, such as that of a deleted department, falls back
  // to the root. Before loading there is no current node.
  const current = (findResource(treeData, selected) ?? treeData[0]) as DepartmentNode | undefined;
  // Starts from what is open now, so the automatic choice is kept when the first key is added to
  // it. The set prevents a key from standing there twice.
  const expand = (key: NodeKey) => setExpanded([...new Set([...expanded, key])]);

  const inTurn = useInTurn(reload);
  /** The tree shows the new order at once; after a refusal the server's. */
  async function move({ expandKey, newParent: _name, ...place }: DepartmentMove): Promise<void> {
    // The same place goes into the local list and into the request, so both describe one move.
    // expandKey and newParent serve the display and are not sent.
    update((list) => placeBefore(list, place, { parent: place.parent_id }));
    expand(expandKey);
    await inTurn(() => moveDepartment(place));
  }
  /** Whoever gets another department above him may get other rights with it, so that is asked. */
  function drop(info: TreeDrop): void {
    const found = buildDepartmentMovePayload({ treeData, rootKey: ROOT_KEY, drop: info });
    // The drop gives no move, so neither the tree nor the server is touched.
    if (!found) return;
    // Without a new parent no question is needed, and the move starts at once.
    if (found.newParent === undefined) return void move(found);
    const name = findResource(treeData, info.dragged)?.title;
    showConfirm({
      title: t('moveTo', { name, parent: found.newParent }),
      content: t('moveNote'),
      okText: t('move'),
      // The tree changes only after the confirmation, so cancelling leaves nothing to undo.
      onOk: () => move(found),
    });
  }

  return {
    treeData,
    count: records?.length ?? 0,
    current,
    select,
    expanded,
    setExpanded,
    expand,
    drop,
    reload,
    onRetry: loaded.hasFailed ? reload : undefined,
    /** Shows another name before the server has agreed. */
    showName: (id: Id, name: string) =>
      update((list) => list.map((record) => (String(record.id) === String(id) ? { ...record, name } : record))),
  };
}
