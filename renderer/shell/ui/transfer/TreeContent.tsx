/*
 * Turns transfer nodes into rows for the antd Tree and passes its ticks on to the caller, who
 * holds them. The component's own state is just which branches are open, and that is tied to the
 * current rows. A caller should therefore keep the identity of `treeData` while the tree is the
 * same, since a new array opens all branches again.
 */
import { CheckOutlined } from '@ant-design/icons';
import { Empty, Tree } from 'antd';
import { type Key, type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEmptyBranch, keyOf, type TransferNode, textOf, walk } from './choice';
import '../tree/tree.css';
import './transfer.css';

/**
 * The antd Tree reports a plain array, or the object form when `checkStrictly` is set.
 */
type CheckedKeys = Key[] | { checked: Key[]; halfChecked?: Key[] };

interface TreeContentProps {
  treeData?: TransferNode[];
  checkedKeys?: CheckedKeys;
  onCheck?(checked: CheckedKeys): void;
  checkStrictly?: boolean;
  height?: number;
}

interface Row {
  key: Key;
  title: ReactNode;
  disabled?: boolean;
  disableCheckbox?: boolean;
  children?: Row[];
}

const ROW_HEIGHT = 32;
/**
 * Shared, so that `ticked` is not rebuilt on each render when no keys are passed.
 */
const NONE: Key[] = [];

/** A tree to tick. Every new tree opens in full, and only the rows in view are drawn. */
export function TreeContent({ treeData, checkedKeys = NONE, onCheck, checkStrictly, height }: TreeContentProps) {
  const { t } = useTranslation('components/dataTransfer');
  const rows = useMemo(() => rowsOf(treeData ?? [], checkStrictly), [treeData, checkStrictly]);
  const branches = useMemo(() => branchesOf(rows), [rows]);
  // The open keys are stored with the rows they belong to. Once a search yields new rows, the
  // stored keys no longer count and `branches` applies in that same render, without an effect.
  const [expanded, setExpanded] = useState({ rows, keys: branches });
  const expandedKeys = expanded.rows === rows ? expanded.keys : branches;
  const checked = Array.isArray(checkedKeys) ? checkedKeys : checkedKeys.checked;
  const ticked = useMemo(() => new Set(checked), [checked]);
  if (!rows.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('empty')} />;
  return (
    <Tree<Row>
      className="yqt-tree"
      aria-label={t('kexuan')}
      blockNode
      checkable
      selectable={false}
      checkStrictly={checkStrictly}
      checkedKeys={checked}
      expandedKeys={expandedKeys}
      treeData={rows}
      height={height}
      itemHeight={ROW_HEIGHT}
      onCheck={onCheck}
      onExpand={(keys) => setExpanded({ rows, keys })}
      titleRender={({ key, title }) => (
        <span className="yqt-transfer-row">
          <span title={typeof title === 'string' ? title : undefined}>{title}</span>
          {ticked.has(key) && <CheckOutlined />}
        </span>
      )}
    />
  );
}

/**
 * Unless nodes are chosen by themselves, an empty folder gets a disabled box, as ticking it would
 * choose nothing.
 */
function rowsOf(nodes: TransferNode[], checkStrictly = false): Row[] {
  return nodes.map((node) => ({
    key: keyOf(node) ?? '',
    title: textOf(node),
    disabled: node.disabled,
    disableCheckbox: node.disableCheckbox || (!checkStrictly && isEmptyBranch(node)),
    children: node.children && rowsOf(node.children, checkStrictly),
  }));
}

function branchesOf(rows: Row[]): Key[] {
  const keys: Key[] = [];
  walk(rows, (node) => {
    if (node.children?.length) keys.push(node.key);
  });
  return keys;
}
