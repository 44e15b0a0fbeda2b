/*
 * Flattens nested rows into the plain list that DynamicTable draws, and shows the nesting again as
 * an indent in the first column. openRows walks the rows that are open and gives both the visible
 * rows and their depths. What is open comes from the caller, else from the table's own state, else
 * from the default. NameCell takes that state and the toggle from a context, so opening a row
 * leaves the column definitions as they are. The arrow keys click the same switch button as the
 * mouse, so every change runs through toggle.
 */
import { DownOutlined, RightOutlined } from '@ant-design/icons';
import {
  createContext,
  type Key,
  type KeyboardEvent,
  type ReactNode,
  useCallback,
  useContext,
  useMemo,
  useState,
} from 'react';
import { useTranslation } from 'react-i18next';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { DynamicTable, type DynamicTableProps } from '../../shell/ui/table/DynamicTable';

interface TreeRow {
  children?: unknown;
}

interface TreeTableProps<Row extends TreeRow>
  extends Pick<DynamicTableProps<Row>, 'loading' | 'onRetry' | 'pagination' | 'subject' | 'tableProps'> {
  /** The first one holds the names. */
  columns: DynamicColumn<Row>[];
  dataSource: readonly Row[];
  rowKey?: string | ((row: Row) => Key);
  /** How far a level stands to the right of the one above it, in px. */
  indentSize?: number;
  defaultExpandAllRows?: boolean;
  /** Without them the table itself keeps what is open. */
  expandedKeys?: ReadonlySet<Key>;
  onExpand?(keys: ReadonlySet<Key>): void;
  expandedIcon?: ReactNode;
  collapsedIcon?: ReactNode;
}

const OPEN = <DownOutlined />;
const CLOSED = <RightOutlined />;
/**
 * One shared set, so that `open` is the same object on each render. A new empty set each time
 * would run openRows again on every render.
 */
const NO_KEYS: ReadonlySet<Key> = new Set();
/**
 * Missing or null children count as none, so leaves need no empty array.
 */
const childrenOf = <Row extends TreeRow>({ children }: Row) => (children as readonly Row[] | undefined) ?? [];

/** A table of rows that lie in each other. Closed ones hide what is in them; the keys right and left open and close. */
export function TreeTable<Row extends TreeRow>(props: TreeTableProps<Row>) {
  const { columns, dataSource, rowKey = 'id', indentSize = 20, defaultExpandAllRows = false, ...table } = props;
  const { expandedIcon = OPEN, collapsedIcon = CLOSED, onExpand, ...inner } = table;
  const { t } = useTranslation('pages/permissions');
  // A rowKey function written inline is new on each render, and with it the flat rows and the name
  // column are worked out again. Callers with many rows should pass a string or a stable function.
  const keyOf = useCallback(
    (row: Row) => (typeof rowKey === 'function' ? rowKey(row) : ((row as Record<string, unknown>)[rowKey] as Key)),
    [rowKey],
  );
  // Stays undefined until the first toggle, and as long as it does, defaultExpandAllRows decides.
  const [own, setOwn] = useState<ReadonlySet<Key> | undefined>();
  const open = props.expandedKeys ?? own ?? (defaultExpandAllRows ? undefined : NO_KEYS); // undefined: all
  const { rows, depths } = useMemo(() => openRows(dataSource, keyOf, open), [dataSource, keyOf, open]);

  const toggle = useCallback(
    (key: Key) => {
      // While all is open there is no set to copy, but every row has been walked then, so the
      // depths hold all keys. With a, its child b and a sibling c, closing a gives the set b and
      // c. From then on the set counts, and a row that comes in later starts closed.
      const next = new Set(open ?? [...depths.keys()]);
      // delete tells whether the key was there: if so the row is now closed, if not it is opened.
      if (!next.delete(key)) next.add(key);
      // With onExpand the table's own state isn't written, so the caller has to hand the new set
      // back as expandedKeys.
      (onExpand ?? setOwn)(next);
    },
    [open, depths, onExpand],
  );

  // Looking at the roots is enough, because nothing lies deeper unless a root has children. A flat
  // list keeps its columns unchanged, without the space for a switch.
  const isNested = useMemo(() => dataSource.some((row) => childrenOf(row).length > 0), [dataSource]);
  const shown = useMemo(() => {
    const [names, ...others] = columns;
    if (!names || !isNested) return columns;
    const render = (value: unknown, row: Row, index: number) => (
      <NameCell rowKey={keyOf(row)} isFolder={childrenOf(row).length > 0}>
        {names.render ? names.render(value, row, index) : (value as ReactNode)}
      </NameCell>
    );
    return [{ ...names, render }, ...others];
  }, [columns, isNested, keyOf]);
  const tree = useMemo(() => {
    const labels = { open: t('labels.open'), close: t('labels.close') };
    return { open, depths, indentSize, expandedIcon, collapsedIcon, labels, toggle };
  }, [open, depths, indentSize, expandedIcon, collapsedIcon, toggle, t]);

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>): void {
    // The value is what aria-expanded must be now for the key to act: right needs a closed row,
    // left an open one. Other keys give undefined.
    const wanted = { ArrowRight: false, ArrowLeft: true }[event.key];
    const row = (event.target as HTMLElement).closest<HTMLElement>('tr[data-row-key]');
    const button = row?.querySelector<HTMLElement>('.yqt-tree-switch[aria-expanded]');
    // The attribute is text, hence String. A leaf has no element with aria-expanded, so button is
    // null and the key keeps its usual effect there.
    if (wanted === undefined || button?.ariaExpanded !== String(wanted)) return;
    event.preventDefault();
    button.click();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the buttons inside
    <div className="yqt-tree-table" onKeyDown={onKeyDown}>
      <TreeContext value={tree}>
        <DynamicTable<Row> {...inner} columns={shown} dataSource={rows} rowKey={keyOf} />
      </TreeContext>
    </div>
  );
}

/** Beside the columns, because all rows are drawn anew when these change. */
const TreeContext = createContext<{
  open: ReadonlySet<Key> | undefined;
  depths: ReadonlyMap<Key, number>;
  indentSize: number;
  expandedIcon: ReactNode;
  collapsedIcon: ReactNode;
  labels: { open: string; close: string };
  toggle(key: Key): void;
} | null>(null);

/**
 * Works only below the provider in TreeTable, as the context is null elsewhere. At depth 2 with an
 * indentSize of 20 the name starts 40 px in.
 */
function NameCell({ rowKey, isFolder, children }: { rowKey: Key; isFolder: boolean; children: ReactNode }) {
  const { open, depths, indentSize, expandedIcon, collapsedIcon, labels, toggle } = useContext(TreeContext)!;
  const isOpen = !open || open.has(rowKey);
  return (
    <span className="yqt-tree-cell" style={{ paddingLeft: (depths.get(rowKey) ?? 0) * indentSize }}>
      {isFolder ? (
        <button
          type="button"
          className="yqt-tree-switch"
          aria-expanded={isOpen}
          aria-label={isOpen ? labels.close : labels.open}
          onClick={() => toggle(rowKey)}
        >
          {isOpen ? expandedIcon : collapsedIcon}
        </button>
      ) : (
        <span className="yqt-tree-switch" />
      )}
      {children}
    </span>
  );
}

/** The rows that no closed one hides, and how deep each lies. */
export function openRows<Row extends TreeRow>(
  roots: readonly Row[],
  keyOf: (row: Row) => Key,
  open: ReadonlySet<Key> | undefined,
): { rows: Row[]; depths: Map<Key, number> } {
  const rows: Row[] = [];
  const depths = new Map<Key, number>();
  const walk = (list: readonly Row[], depth: number) => {
    for (const row of list) {
      const key = keyOf(row);
      rows.push(row);
      depths.set(key, depth);
      // Children follow their parent directly, which the indent relies on. If a holds b and b
      // holds c, the set with a alone gives the rows a and b at depths 0 and 1. A key below a
      // closed row stays in the set unused, so that row is open again once its parent is.
      if (!open || open.has(key)) walk(childrenOf(row), depth + 1);
    }
  };
  walk(roots, 0);
  return { rows, depths };
}
