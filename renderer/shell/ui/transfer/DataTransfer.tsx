/*
 * Draws a picker with a searchable tree on the left and, unless it is hidden, the chosen items on
 * the right. The chosen keys belong to the caller; the component itself holds only the search text
 * and a tab key of its own. Ticks, select-all and removals go through the pure functions of
 * ./choice, which compute the whole next list of keys from the current value, the full tree and
 * the filtered one. `report` then hands that list to `onChange`, and the picker shows the change
 * once the caller passes it back as `value`.
 */
import { CloseOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Checkbox, Empty, Input, Listy, Tabs } from 'antd';
import { type CSSProperties, type Key, type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useElementSize } from '../hooks/useElementSize';
import {
  type Choice,
  check,
  collectKeys,
  collectSelectableKeys,
  filterTree,
  keyOf,
  remove,
  selectAll,
  type TransferNode,
  textOf,
  walk,
} from './choice';
import { TreeContent } from './TreeContent';
import '../plainButtons.css';

export interface TransferTab {
  key: string;
  label: ReactNode;
  data: TransferNode[];
}

export interface DataTransferProps {
  tabs: TransferTab[];
  /** The chosen keys in the order in which they were added, also those that no loaded tree holds. */
  value: Key[];
  /**
   * `keys` is the whole new choice, not a difference. `nodes` leaves out keys that no tab holds
   * and can therefore be shorter, so the two must not be matched by index.
   */
  onChange(keys: Key[], nodes: TransferNode[]): void;
  onRefresh?(): void;
  refreshLoading?: boolean;
  config?: {
    enableTabs?: boolean;
    mode?: 'tree';
    /** Each node is chosen by itself; else a branch stands for what it holds. */
    checkStrictly?: boolean;
    showSelectAll?: boolean;
    rightColumns?: number;
    leftTitle?: ReactNode;
    rightTitle?: ReactNode;
    hideRightPanel?: boolean;
  };
  /**
   * With `activeKey` set the caller decides which tab is open and has to answer `onTabChange` by
   * passing the new key.
   */
  tabConfig?: { activeKey?: string; onTabChange?(key: string): void };
  leftStyle?: CSSProperties;
  /**
   * In pixels; it is also the least height of the list on the right.
   */
  TreeHeight?: number;
}

/** Lets the user choose items out of one or more trees. The caller holds the choice. */
export function DataTransfer(props: DataTransferProps) {
  const {
    tabs,
    value,
    onChange,
    onRefresh,
    refreshLoading,
    config = {},
    tabConfig,
    leftStyle,
    TreeHeight = 360,
  } = props;
  const { checkStrictly = false, hideRightPanel, showSelectAll, leftTitle, rightTitle, rightColumns = 1 } = config;
  const { t } = useTranslation('components/dataTransfer');
  const [search, setSearch] = useState('');
  // The input shows `search` at once while the filter works with this deferred copy, so that
  // typing does not wait for a large tree. A search of blanks alone counts as none.
  const wanted = useDeferredValue(search.trim());
  const [ownTab, setOwnTab] = useState(tabs[0]?.key);
  const activeKey = tabConfig?.activeKey ?? ownTab;
  // A key that matches no tab falls back to the first one, which also covers tabs that arrive
  // after the first render.
  const tree = (tabs.find(({ key }) => key === activeKey) ?? tabs[0])?.data ?? NO_NODES;

  // Covers all tabs and not only the open one, so that items chosen elsewhere still have a title
  // on the right and a node in `onChange`.
  const nodes = useMemo(() => nodesByKey(tabs), [tabs]);
  const shownTree = useMemo(() => filterTree(tree, wanted), [tree, wanted]);
  const shownKeys = useMemo(() => collectKeys(shownTree), [shownTree]);
  const selectable = useMemo(() => collectSelectableKeys(shownTree, checkStrictly), [shownTree, checkStrictly]);
  // The tree gets only those chosen keys that it shows. `check` puts the others back when the tree
  // reports its ticks, so narrowing the list here loses nothing.
  const checked = useMemo(() => value.filter((key) => shownKeys.has(key)), [value, shownKeys]);
  const chosen = useMemo(() => new Set(value), [value]);
  // Drives the select-all box over what the search shows: with 3 selectable keys, 2 chosen ones
  // give the half tick and 3 the full one. Chosen keys that cannot be selected, such as disabled
  // items, do not count.
  const selectedCount = selectable.filter((key) => chosen.has(key)).length;

  // The full tree goes along with the filtered one, because whether a folder is complete depends
  // also on the children that the search hides.
  const choice: Choice = { value, tree, shownTree, checkStrictly };
  const report = (keys: Key[]) =>
    onChange(
      keys,
      keys.map((key) => nodes.get(key)).filter((node) => node !== undefined),
    );

  return (
    <div className="yqt-transfer yqt-plain-buttons">
      <section className="yqt-transfer-panel" style={leftStyle}>
        {(leftTitle || onRefresh) && (
          <header>
            <h3>{leftTitle ?? t('kexuan')}</h3>
            {onRefresh && (
              <Button
                type="text"
                size="small"
                icon={<ReloadOutlined />}
                loading={refreshLoading}
                aria-label={t('shuaxin')}
                onClick={onRefresh}
              />
            )}
          </header>
        )}
        {config.enableTabs && tabs.length > 1 && (
          <Tabs
            size="small"
            activeKey={activeKey}
            items={tabs.map(({ key, label }) => ({ key, label }))}
            onChange={(key) => {
              // Remembered even when the caller controls the tab; `tabConfig.activeKey` then
              // simply wins over it.
              setOwnTab(key);
              tabConfig?.onTabChange?.(key);
            }}
          />
        )}
        <Input.Search
          allowClear
          placeholder={t('sousuo')}
          value={search}
          onChange={(event) => setSearch(event.target.value)}
          onPressEnter={(event) => event.preventDefault()} // in a dialog it would save what isn't chosen yet
        />
        {showSelectAll && (
          <Checkbox
            className="yqt-transfer-all"
            disabled={!selectable.length}
            checked={selectable.length > 0 && selectedCount === selectable.length}
            indeterminate={selectedCount > 0 && selectedCount < selectable.length}
            onChange={(event) => report(selectAll(choice, event.target.checked))}
          >
            {t('quanxuan')}
          </Checkbox>
        )}
        <div className="yqt-transfer-tree" style={{ height: TreeHeight }}>
          <TreeContent
            treeData={shownTree}
            checkedKeys={checked}
            checkStrictly={checkStrictly}
            height={TreeHeight}
            onCheck={(keys) => report(check(choice, Array.isArray(keys) ? keys : keys.checked))}
          />
        </div>
      </section>
      {!hideRightPanel && (
        <ChosenItems
          title={rightTitle ?? t('yixuan')}
          columns={rightColumns}
          leastHeight={TreeHeight}
          items={value.flatMap((key) => {
            // Branches are listed only when nodes are chosen by themselves: with a, b and their
            // folder in `value`, the right side shows a and b. Keys without a node get no entry
            // but stay in `value`.
            const node = nodes.get(key);
            return node && (checkStrictly || !node.children?.length) ? [node] : [];
          })}
          onRemove={(node) => report(remove(choice, node, nodes))}
          onClear={() => report([])}
        />
      )}
    </div>
  );
}

interface ChosenItemsProps {
  title: ReactNode;
  columns: number;
  leastHeight: number;
  items: TransferNode[];
  onRemove(node: TransferNode): void;
  /**
   * Answered with an empty choice, which also drops the keys that have no entry in this list.
   */
  onClear(): void;
}

/**
 * Groups the items into lines and leaves it to a virtual list to draw those in view, so a long
 * choice stays cheap.
 */
function ChosenItems({ title, columns, leastHeight, items, onRemove, onClear }: ChosenItemsProps) {
  const { t } = useTranslation('components/dataTransfer');
  // The virtual list needs a height in numbers; while the measured one is 0, `leastHeight` takes
  // its place below.
  const [boxRef, { height }] = useElementSize<HTMLDivElement>();
  // 7 items in 3 columns give ceil(7 / 3) = 3 lines, the last with a single item. A line is keyed
  // by its first item, and by its number only where that item has no key.
  const lines = Array.from({ length: Math.ceil(items.length / columns) }, (_, line) => ({
    key: keyOf(items[line * columns] ?? {}) ?? line,
    items: items.slice(line * columns, (line + 1) * columns),
  }));
  return (
    <section className="yqt-transfer-panel">
      <header>
        <h3>
          {title} <span>{items.length}</span>
        </h3>
        <Button type="link" size="small" disabled={!items.length} onClick={onClear}>
          {t('qingkong')}
        </Button>
      </header>
      <div ref={boxRef} className="yqt-transfer-chosen" style={{ minHeight: leastHeight }}>
        {items.length > 0 ? (
          <Listy
            virtual
            height={height || leastHeight}
            items={lines}
            rowKey="key"
            itemRender={(line) => (
              <div className="yqt-transfer-line" style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
                {line.items.map((node) => (
                  <span key={keyOf(node)} className="yqt-transfer-item">
                    <span>{textOf(node)}</span>
                    <button type="button" aria-label={t('yichu')} onClick={() => onRemove(node)}>
                      <CloseOutlined />
                    </button>
                  </span>
                ))}
              </div>
            )}
          />
        ) : (
          <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('weixuanze')} />
        )}
      </div>
    </section>
  );
}

/**
 * One array for all renders: a fresh `[]` would be a new tree each time and make the memos that
 * depend on it run again.
 */
const NO_NODES: TransferNode[] = [];

/**
 * Where a key occurs more than once, the node visited last wins, so a later tab overrides an
 * earlier one. Nodes without key and id are left out.
 */
function nodesByKey(tabs: TransferTab[]): Map<Key, TransferNode> {
  const nodes = new Map<Key, TransferNode>();
  for (const { data } of tabs) {
    walk(data, (node) => {
      const key = keyOf(node);
      if (key !== undefined) nodes.set(key, node);
    });
  }
  return nodes;
}
