/*
 * Lets the user pick a target folder in a dialog and hands the choice to `onMoveSuccess`. A parent
 * calls `open` through the ref, which sets the subject, the target and the expanded folders
 * together; the visible tree is then derived from the stored tree and the search text. Confirming
 * checks the target against the stored tree, waits for the callback and closes the dialog, or
 * leaves it open when the callback fails.
 */
import { Input, Tree } from 'antd';
import { type Ref, useImperativeHandle, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../dialog/BasicModal';
import { useMessage } from '../feedback/ContextHolderProvier';
import { SvgAssFolder } from '../icons';
import {
  filterFolders,
  findResource,
  keysLeadingTo,
  type NodeKey,
  pathToResource,
  type ResourceNode,
  ROOT_KEY,
} from './resourceNode';
import '../tree/tree.css';
import './resource.css';

interface SingleMove {
  mode?: undefined;
  nodeData: ResourceNode;
  treeData: ResourceNode[];
  /** The folder that is chosen at first. */
  rootKey?: NodeKey;
}

interface BatchMove {
  mode: 'batch';
  ids: NodeKey[];
  count?: number;
  type?: string;
  treeData: ResourceNode[];
  rootKey?: NodeKey;
}

export interface MoveToHandle {
  /** Without a request the dialog shows what it held last. */
  open(request?: SingleMove | BatchMove): void;
}

interface MoveToProps {
  /** Moves; while it runs, the dialog waits. */
  onMoveSuccess(
    moved: ResourceNode | { ids: NodeKey[]; type: string; key: NodeKey },
    target: NodeKey,
    options: { batchMode: boolean },
  ): unknown;
  ref?: Ref<MoveToHandle>;
}

interface MoveState {
  batch?: { ids: NodeKey[]; type: string };
  nodeData?: ResourceNode;
  tree: ResourceNode[];
}

/**
 * Key of the node that lends a batch its title. `isInside` doesn't compare it, since a batch is
 * checked by its ids.
 */
const BATCH_KEY = '__batch__';
const ROOT_FOLDER_KEY = '1';

/** The dialog that moves a node, or several entities, into another folder. */
export function MoveTo({ onMoveSuccess, ref }: MoveToProps) {
  const { t } = useTranslation(['components/resource', 'pages/dataApplication']);
  const message = useMessage();
  const [isOpen, setOpen] = useState(false);
  const [{ batch, nodeData, tree }, setMove] = useState<MoveState>({ tree: [] });
  const [targets, setTargets] = useState<NodeKey[]>([]);
  const [expandedKeys, setExpandedKeys] = useState<NodeKey[]>([]);
  const [search, setSearch] = useState('');
  const folders = useMemo(() => filterFolders(tree, search.trim()), [tree, search]);

  function open(request?: SingleMove | BatchMove): void {
    if (request) {
      // Replaces the whole state, so a single move opened after a batch has no `batch` left and
      // `confirm` takes its other branch.
      setMove({ tree: request.treeData, ...(request.mode === 'batch' ? batchOf(request) : request) });
      setTargets(request.rootKey === undefined ? [] : [request.rootKey]);
      setExpandedKeys([ROOT_KEY, ROOT_FOLDER_KEY]);
      setSearch('');
    }
    setOpen(true);
  }
  useImperativeHandle(ref, () => ({ open }));

  function batchOf({ ids, count, type = 'datasheet' }: BatchMove): Pick<MoveState, 'batch' | 'nodeData'> {
    const list = Array.isArray(ids) ? ids : [];
    // A given count wins over the length of the list: 3 ids with a count of 12 read as 12 in the
    // title, while `onMoveSuccess` still gets the 3 ids.
    const total = typeof count === 'number' ? count : list.length;
    const title = `${t('pages/dataApplication:yixuanze')} ${total} ${t('pages/dataApplication:xiang')}`;
    return { batch: { ids: list, type }, nodeData: { key: BATCH_KEY, type, title } };
  }

  function find(text: string): void {
    setSearch(text);
    if (text.trim()) {
      setExpandedKeys(keysLeadingTo(tree, text.trim()));
      // The folder chosen before may be filtered out now; confirming must not move anything to a
      // target that the user can't see.
      setTargets([]);
    } else {
      setExpandedKeys([ROOT_KEY, ROOT_FOLDER_KEY]);
      setTargets([ROOT_KEY]);
    }
  }

  /** A folder that went into itself or one of its own folders would be lost to the tree. */
  function isInside(target: NodeKey): boolean {
    // With Sales as the subject and its folder East as the target, Sales lies on the path to East,
    // so the move is refused.
    const path = pathToResource(tree, target);
    if (!batch) return path.some(({ key }) => key === nodeData?.key);
    // Only a batch of folders can contain its own target. Ids are compared with a node's `id`
    // where it has one, otherwise with its key.
    return batch.type === 'folder' && path.some(({ id, key }) => batch.ids.includes(id ?? key));
  }

  async function confirm(): Promise<void> {
    const [target] = targets;
    // Looks in the whole tree, not in the filtered one; a `rootKey` that the tree doesn't contain
    // counts as no choice.
    if (target === undefined || !findResource(tree, target)) return void message.warning(t('qingxuanzemubiao'));
    if (isInside(target)) return void message.warning(t('bunengyidongdaozishen'));
    try {
      // A rejected promise skips the closing below, so the target stays chosen for another try.
      if (batch) await onMoveSuccess({ ...batch, key: BATCH_KEY }, target, { batchMode: true });
      else if (nodeData) await onMoveSuccess(nodeData, target, { batchMode: false });
      setOpen(false);
    } catch (error) {
      console.error('移动失败:', error);
    }
  }

  return (
    <BasicModal open={isOpen} title={t('yidongdao')} width={480} onOk={confirm} onCancel={() => setOpen(false)}>
      <p className="yqt-move-subject">{nodeData?.title}</p>
      <Input.Search
        allowClear
        placeholder={t('sousuowenjianjia')}
        value={search}
        onChange={(event) => find(event.target.value)}
      />
      <Tree<ResourceNode>
        className="yqt-tree yqt-move-tree"
        aria-label={t('wenjianjia')}
        blockNode
        showIcon
        icon={<SvgAssFolder />}
        height={320}
        itemHeight={32}
        treeData={folders}
        titleRender={({ title }) => <span className="yqt-node-label">{title}</span>}
        selectedKeys={targets}
        onSelect={(keys) => setTargets(keys as NodeKey[])}
        expandedKeys={expandedKeys}
        onExpand={(keys) => setExpandedKeys(keys as NodeKey[])}
      />
    </BasicModal>
  );
}
