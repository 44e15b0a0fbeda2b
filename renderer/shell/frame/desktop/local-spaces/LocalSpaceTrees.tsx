/*
 * Draws the registered local folders as one tree with a root for each space, and previews the file
 * that is chosen. Listings come from useLocalTrees and the user's open folders from `expanded`;
 * nodeOf joins the two into tree nodes, and openKeys reads back from these which folders are
 * really open. Clicks on folders lead to toggle, which gets a missing listing before it opens the
 * folder, while clicks on files lead to the preview. The open keys go to storage, and reopen lists
 * them again on mount.
 */
import { MoreOutlined, PlusOutlined, WarningFilled } from '@ant-design/icons';
import { Tooltip, Tree } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LocalSpace, LocalSpaceTreeNode } from '../../../../../bridge/records';
import { getLocalSpaceDisplayName, useLocalSpaces } from '../../../core/localSpaces';
import { storage } from '../../../core/storage';
import { useElementSize } from '../../../ui/hooks/useElementSize';
import { ChoiceMenu } from '../../../ui/menu/ChoiceMenu';
import { useLocalSpaceActions } from '../../local-spaces/useLocalSpaceActions';
import { LocalSpaceNavIcon } from '../sidebar/navIcons';
import { getFileIcon } from './fileIcons';
import { LocalFilePreview } from './LocalFilePreview';
import { rootOf } from './localTree';
import { nodeKey, useLocalTrees } from './useLocalTrees';
import '../../../ui/tree/tree.css';
import './localSpaces.css';

interface SpaceNode {
  key: string;
  title: string;
  isLeaf: boolean;
  /** Of an open folder alone: the tree's work grows with all that it is given. */
  children?: SpaceNode[];
  /**
   * The node carries its space and file, so that the handlers need not look them up by key.
   */
  space: LocalSpace;
  file: LocalSpaceTreeNode;
  isRoot: boolean;
  /** False for the word that a folder is empty. */
  selectable?: boolean;
}

/**
 * Together with the height of the box it tells the tree how many rows to draw at a time: 560
 * pixels hold 20.
 */
const ROW_HEIGHT = 28;
const NO_KEYS: string[] = [];
const OPEN_FOLDERS = 'local_space_open_folders';

/** The folders of this computer that the user has registered, live. */
export function LocalSpaceTrees() {
  const spaces = useLocalSpaces();
  // Trees mounts once the spaces are known, which its effect on mount relies on, as that runs a
  // single time.
  return spaces ? <Trees spaces={spaces} /> : null;
}

function Trees({ spaces }: { spaces: LocalSpace[] }) {
  const { t } = useTranslation('components/layout');
  const { trees, errors, list } = useLocalTrees(spaces);
  const { add, rename, remove } = useLocalSpaceActions(spaces);
  // What the user wants open. It may name folders that are not listed yet or are gone; `open`
  // below holds those that are drawn open.
  const [expanded, setExpanded] = useState(() => storage.getJSON<string[]>(OPEN_FOLDERS) ?? NO_KEYS);
  const [reading, setReading] = useState<string[]>([]);
  // It stays marked when its preview has closed: there the user goes on, also by keyboard.
  const [shown, setShown] = useState<SpaceNode>();
  const [showsFile, setShowsFile] = useState(false);
  const [boxRef, { height }] = useElementSize<HTMLDivElement>();
  // A space without a listing gets a bare root, so its row is there to be clicked from the start.
  const nodes = useMemo(() => {
    const opened = new Set(expanded);
    return spaces.map((space) => ({
      ...nodeOf(space, trees[space.id] ?? rootOf(space), opened),
      title: getLocalSpaceDisplayName(space),
      isRoot: true,
    }));
  }, [spaces, trees, expanded, t]);
  // Folders below a closed one are not built, so they are missing here and in storage, yet stay in
  // `expanded`: close A while its folder b is open, and opening A again shows b open too.
  const open = useMemo(() => openKeys(nodes), [nodes]);

  // They stay open while the sidebar is hidden, and when the page loads again.
  useEffect(() => {
    for (const space of spaces) void reopen(space); // side by side: the drive of one may not answer
  }, []);
  useEffect(() => storage.setJSON(OPEN_FOLDERS, open), [open]);

  async function reopen(space: LocalSpace): Promise<void> {
    const start = nodeKey(space.id, '');
    // One after the other, because the stored order has each parent before its children, and a
    // listing needs its parent's node to hang on.
    for (const key of expanded) if (key.startsWith(start)) await list(space, key.slice(start.length));
  }

  async function toggle({ key, space, file }: SpaceNode): Promise<void> {
    // Asks `open`, not `expanded`: a wanted folder without a listing counts as closed and is read
    // by the next click.
    if (open.includes(key)) return setExpanded((keys) => keys.filter((one) => one !== key));
    // An empty array counts as listed; undefined alone leads to a read.
    if (!file.children) {
      if (reading.includes(key)) return;
      setReading((keys) => [...keys, key]);
      const isRead = await list(space, file.path);
      setReading((keys) => keys.filter((one) => one !== key));
      if (!isRead) return;
    }
    // The key may be in the list already. A duplicate does no harm, since nodes are built from a
    // Set and closing filters out every copy.
    setExpanded((keys) => [...keys, key]);
  }

  function choose(node: SpaceNode): void {
    // The word for an empty folder carries its parent's directory as `file`, but doesn't get here,
    // because the tree selects no node whose `selectable` is false.
    if (node.file.kind === 'directory') return void toggle(node);
    // The keys reported by the tree are ignored: a second click on the marked file would deselect
    // it, and here it opens the preview again.
    setShown(node);
    setShowsFile(true);
  }

  const titleOf = (node: SpaceNode) =>
    node.selectable === false ? (
      <span className="yqt-local-empty">{t('kongwenjianjia')}</span>
    ) : (
      <span className="yqt-local-title">
        {node.isLeaf ? getFileIcon(node.title) : <LocalSpaceNavIcon />}
        <span className="yqt-local-name" title={node.isRoot ? node.file.path : undefined}>
          {node.title}
        </span>
        {errors[node.key] && (
          <Tooltip title={errors[node.key]}>
            <span role="alert" className="yqt-local-error">
              <WarningFilled /> {errors[node.key]}
            </span>
          </Tooltip>
        )}
        {node.isRoot && (
          <ChoiceMenu
            menu={{
              items: [
                { key: 'rename', label: t('shezhibieming'), onClick: () => rename(node.space) },
                { key: 'remove', label: t('yichubendikongjian'), danger: true, onClick: () => remove(node.space) },
              ],
              // React events bubble through the component tree even from a menu drawn elsewhere in
              // the page, so without this a choice would also click the row and toggle the folder.
              onClick: ({ domEvent }) => domEvent.stopPropagation(),
            }}
          >
            <button
              type="button"
              className="yqt-local-tool yqt-local-more"
              aria-label={t('gengduo')}
              onClick={(event) => event.stopPropagation()}
            >
              <MoreOutlined />
            </button>
          </ChoiceMenu>
        )}
      </span>
    );

  // The tree waits until its box is measured, as it scrolls within a height in pixels. Its open
  // and selected keys are controlled, so a folder whose listing fails stays closed.
  return (
    <section className="yqt-local-spaces" aria-label={t('bendikongjianliebiao')}>
      <header>
        <h2>{t('bendikongjianliebiao')}</h2>
        <Tooltip title={t('tianjiabendikongjian')}>
          <button
            type="button"
            className="yqt-local-tool"
            aria-label={t('tianjiabendikongjian')}
            onClick={() => void add()}
          >
            <PlusOutlined />
          </button>
        </Tooltip>
      </header>
      <div className="yqt-local-tree" ref={boxRef}>
        {height > 0 && (
          <Tree<SpaceNode>
            className="yqt-tree"
            aria-label={t('bendikongjianliebiao')}
            blockNode
            height={height}
            itemHeight={ROW_HEIGHT}
            motion={false} // a row on the move may miss its click
            treeData={nodes}
            expandedKeys={open}
            selectedKeys={shown ? [shown.key] : NO_KEYS}
            titleRender={titleOf}
            onExpand={(_keys, { node }) => void toggle(node)}
            onSelect={(_keys, { node }) => choose(node)}
          />
        )}
      </div>
      <LocalFilePreview file={showsFile ? shown?.file : undefined} onClose={() => setShowsFile(false)} />
    </section>
  );
}

/** A folder that was deleted and has come back under its name is a new one, and closed until it is read. */
function openKeys(nodes: SpaceNode[]): string[] {
  // Parents come before their children, which reopen relies on. An open empty folder counts as
  // well, through the one node that stands in it.
  return nodes.flatMap(({ key, children }) => (children ? [key, ...openKeys(children)] : []));
}

function nodeOf(space: LocalSpace, file: LocalSpaceTreeNode, opened: Set<string>): SpaceNode {
  const key = nodeKey(space.id, file.path);
  // Undefined both for a closed folder and for one without a listing; `isLeaf` goes by the kind,
  // so either can still be opened.
  const children = opened.has(key) ? foldersFirst(file.children) : undefined;
  return {
    key,
    title: file.name,
    isLeaf: file.kind === 'file',
    children:
      children?.length === 0 ? [emptyNode(key, space, file)] : children?.map((child) => nodeOf(space, child, opened)),
    space,
    file,
    isRoot: false,
  };
}

/** Stands for what an open folder doesn't have. */
const emptyNode = (parent: string, space: LocalSpace, file: LocalSpaceTreeNode): SpaceNode => ({
  key: `${parent}|`,
  title: '',
  isLeaf: true,
  selectable: false,
  space,
  file,
  isRoot: false,
});

/**
 * Folders count 0 and files 1, and the sort is stable, so each group keeps its order: a.txt, src,
 * b.txt, docs becomes src, docs, a.txt, b.txt. toSorted copies, which leaves the listing held in
 * state untouched.
 */
function foldersFirst(files?: LocalSpaceTreeNode[]): LocalSpaceTreeNode[] | undefined {
  const isFile = ({ kind }: LocalSpaceTreeNode) => Number(kind === 'file');
  return files?.toSorted((one, other) => isFile(one) - isFile(other));
}
