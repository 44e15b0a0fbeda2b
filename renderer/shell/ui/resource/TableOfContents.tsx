/*
 * Shows a folder's children as cards in two sections, with a menu for what the page lets the user
 * do with each. The handlers passed in decide which entries a menu has, and selection mode swaps
 * menus for checkboxes. Selection belongs to the page, which gets the new keys and passes them
 * back. Renaming happens in the card: the new name is laid over the node's title here and reported
 * to the page, until another `children` array arrives.
 */
import { CopyOutlined, DeleteOutlined, EditOutlined, FormOutlined, MoreOutlined } from '@ant-design/icons';
import { Checkbox, Empty, type MenuProps } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ownValue } from '../../../kernel/records';
import { SvgAssFolder, SvgMoveToIcon } from '../icons';
import { MoreMenu } from '../menu/MoreMenu';
import { Loading } from '../page/Loading';
import { type CardPlace, ContentGrid } from './ContentGrid';
import { RenameInput } from './RenameInput';
import {
  isFolder,
  type NodeActionItem,
  type NodeKey,
  type Renaming,
  type ResourceAction,
  type ResourceNode,
} from './resourceNode';
import '../plainButtons.css';
import './resource.css';

/**
 * `name` is what the card shows and may already be a new name, while `originalNode` keeps the
 * title it was read with.
 */
interface ContentItem {
  key: NodeKey;
  name: string;
  originalNode: ResourceNode;
}

type NodeHandler = (node: ResourceNode) => void;

interface TableOfContentsProps {
  /** The folder's child nodes. */
  children?: ResourceNode[];
  /** Nobody knows yet what the folder holds. */
  isUnread?: boolean;
  /** Where nothing shows, but the folder isn't empty. */
  emptyText?: string;
  /** The page's kind of entity. */
  nodeType: string;
  iconOf?(node: ResourceNode): ReactNode;
  onItemClick?(item: ContentItem): void;
  /** Without it, names can't be changed. The new name shows at once; the page saves it. */
  onRenameBlur?(renaming: Renaming): void;
  handleMoveTo?: NodeHandler;
  /** Deletes a folder. */
  handleDelete?: NodeHandler;
  /** Deletes an entity. */
  handleTableDelete?: NodeHandler;
  handleEditSheet?: NodeHandler;
  handleCopy?: NodeHandler;
  /** Leaves out what may not be done with a node. */
  allows?(action: ResourceAction, node: ResourceNode): boolean;
  /** Entries of the page's own, above the usual ones. */
  moreOf?(node: ResourceNode): NodeActionItem[];
  /** A click then selects instead of opening. */
  selectionMode?: boolean;
  /**
   * Not kept here: after `onSelectChange` the page has to pass the new keys, or the checkboxes
   * stay as they were.
   */
  selectedKeys?: NodeKey[];
  onSelectChange?(keys: NodeKey[], nodes: ResourceNode[]): void;
}

/** What a folder holds: its folders, then its entities. */
export function TableOfContents(props: TableOfContentsProps) {
  const {
    children: nodes = [],
    nodeType,
    selectionMode = false,
    selectedKeys = [],
    onSelectChange,
    onItemClick,
  } = props;
  const { t } = useTranslation('components/resource');
  // New names hold until the page has read the tree again.
  const [renamed, setRenamed] = useState<{ nodes: ResourceNode[]; names: Record<string, string> }>();
  const [editedKey, setEditedKey] = useState<NodeKey>();
  // Compared by identity, so the page must pass the same array until it has read the tree again;
  // another array drops the names typed since.
  const names = renamed?.nodes === nodes ? renamed.names : {};
  const selected = new Set(selectedKeys);
  const items = nodes.map((node) => ({
    key: node.key,
    name: ownValue(names, node.key) ?? node.title,
    originalNode: node,
  }));
  // A node that is neither a folder nor of the page's `nodeType` goes into neither group.
  const groups = [
    { title: t('wenjianjia'), items: items.filter(({ originalNode }) => isFolder(originalNode)) },
    { title: t('neirong'), items: items.filter(({ originalNode }) => originalNode.type === nodeType) },
  ];

  // `delete` tells whether the key was there, so one call both tests and removes. With 3 selected,
  // a click on 8 reports 3 and 8, and a click on 3 reports an empty list. The nodes come in the
  // folder's order, the keys in the order they were chosen.
  function toggle({ key }: ContentItem): void {
    const keys = new Set(selected);
    if (!keys.delete(key)) keys.add(key);
    onSelectChange?.(
      [...keys],
      nodes.filter((node) => keys.has(node.key)),
    );
  }

  // `prevValue` is the name shown last, not the title in the tree: a node renamed from A to B and
  // then to C before the next reading reports B as its previous name.
  function finishRenaming({ key, name, originalNode }: ContentItem, value: string): void {
    setEditedKey(undefined);
    if (!props.onRenameBlur) return;
    setRenamed({ nodes, names: { ...names, [key]: value } });
    props.onRenameBlur({ node: originalNode, value, prevValue: name });
  }

  /** A blank or unchanged name is reported as the old one. */
  function renameInput(item: ContentItem): ReactNode {
    // A plain variable is enough, since `RenameInput` calls `onRename` and then `onEnd` within the
    // same blur, with no render between them.
    let value = item.name;
    return (
      <RenameInput
        name={item.name}
        label={t('chongmingming')}
        onRename={(name) => {
          value = name;
        }}
        onEnd={() => finishRenaming(item, value)}
      />
    );
  }

  function menuOf({ key, originalNode: node }: ContentItem): MenuProps['items'] {
    const isEntity = !isFolder(node);
    // Without `allows` everything is permitted, and editing isn't put to it at all; whether that
    // entry shows depends on `handleEditSheet` alone.
    const allows = (name: string) => name === 'edit' || (props.allows?.(name as ResourceAction, node) ?? true);
    // Gives a list of one entry or none, so that the spreads below need no conditions of their own
    // for a missing handler or a refused action.
    const entry = (name: string, label: string, icon: ReactNode, handler: NodeHandler | undefined, danger?: boolean) =>
      handler && allows(name) ? [{ key: name, label, icon, danger, onClick: () => handler(node) }] : [];
    return [
      ...(props.moreOf?.(node) ?? []).map(({ onClick, shortcut: _key, ...item }) => ({
        ...item,
        // The menu calls its entries without the node, so it is bound here.
        onClick: () => onClick(node),
      })),
      ...(isEntity ? entry('edit', t('bianji'), <FormOutlined />, props.handleEditSheet) : []),
      ...entry('rename', t('chongmingming'), <EditOutlined />, props.onRenameBlur && (() => setEditedKey(key))),
      ...(isEntity ? entry('copy', t('fuzhi'), <CopyOutlined />, props.handleCopy) : []),
      ...entry('move', t('yidongdao'), <SvgMoveToIcon width={14} height={14} />, props.handleMoveTo),
      ...entry(
        'remove',
        t('shanchu'),
        <DeleteOutlined />,
        isEntity ? props.handleTableDelete : props.handleDelete,
        true,
      ),
    ];
  }

  function cardOf(item: ContentItem, place: CardPlace): ReactNode {
    const { key, name, originalNode: node } = item;
    const isSelected = selected.has(key);
    // Selection mode has no menus; otherwise a node for which no entry is left gets no menu button
    // either.
    const menu = selectionMode ? [] : menuOf(item);
    return (
      <li key={key} data-selected={isSelected || undefined} {...place}>
        {selectionMode && <Checkbox checked={isSelected} aria-label={name} onChange={() => toggle(item)} />}
        {isFolder(node) ? <SvgAssFolder /> : props.iconOf?.(node)}
        {key === editedKey ? (
          renameInput(item)
        ) : (
          <button
            type="button"
            className="yqt-contents-open"
            title={name}
            onClick={() => (selectionMode ? toggle(item) : onItemClick?.(item))}
          >
            {name}
          </button>
        )}
        {!!menu?.length && (
          <MoreMenu label={t('gengduo')} icon={<MoreOutlined />} className="yqt-contents-more" items={() => menu} />
        )}
      </li>
    );
  }

  // Has to come before the check for an empty list: a folder that hasn't been read has no children
  // yet and would be called empty.
  if (props.isUnread) return <Loading loading />;
  if (!items.length)
    return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={props.emptyText ?? t('kongwenjianjia')} />;
  return groups.map(
    (group) =>
      group.items.length > 0 && (
        <section key={group.title} className="yqt-contents yqt-plain-buttons">
          <h2>{group.title}</h2>
          <ContentGrid items={group.items} cardOf={cardOf} />
        </section>
      ),
  );
}
