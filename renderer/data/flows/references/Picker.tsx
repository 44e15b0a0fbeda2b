/*
 * Offers the outputs of earlier steps as a searchable tree from which a reference is picked. One
 * list of rows serves three views: the tree, the hits of a search, and the references to a chosen
 * output when there is not exactly one. Keys and clicks both go through choose(), which either
 * reports a path through onPick or opens that last view. The highlighted row also decides which
 * sample is shown below the list.
 */
import {
  AppstoreOutlined,
  ArrowLeftOutlined,
  CheckSquareOutlined,
  ExperimentOutlined,
  FontSizeOutlined,
  NumberOutlined,
  RightOutlined,
  SearchOutlined,
  UnorderedListOutlined,
} from '@ant-design/icons';
import { Button, Input, type InputRef } from 'antd';
import {
  type KeyboardEvent,
  memo,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useTranslation } from 'react-i18next';
import { readPath } from '../../../kernel/references/path';
import type { StepOutput } from '../form/types';
import { referenceLabel } from './label';
import { childrenOf, type OutputNode, outputRoots, referencesTo, searchOutputs } from './outputTree';
import { sampleText } from './sampleText';
import './references.css';

/**
 * For the text beside the picker: it can send the focus here, and tell a focus that moved into the
 * picker from one that left both.
 */
export interface PickerHandle {
  focus(): void;
  /** Whether this element stands in the picker. */
  holds(element: EventTarget | null): boolean;
}

interface PickerProps {
  ref?: Ref<PickerHandle>;
  earlier: readonly StepOutput[];
  onPick(path: string): void;
  /** The user goes back to the text. */
  onLeave(): void;
}

const ICONS: Record<OutputNode['kind'], ReactNode> = {
  text: <FontSizeOutlined />,
  number: <NumberOutlined />,
  boolean: <CheckSquareOutlined />,
  object: <AppstoreOutlined />,
  array: <UnorderedListOutlined />,
  untested: <ExperimentOutlined />,
};

/**
 * Limits the rows that are drawn, not those that are found; a note below the list tells that there
 * are more.
 */
const MOST_ROWS = 500;

/**
 * The view decides what is set: `path` only among the references to a chosen output, `node` in the
 * tree and the search, `isOpen` only in the tree. A row without `isOpen` gets no arrow.
 */
interface Row {
  key: string;
  depth: number;
  label: string;
  icon: ReactNode;
  /** What a click inserts, or the place that it opens. */
  path?: string;
  node?: OutputNode;
  isOpen?: boolean;
}

/** The outputs of earlier steps as their tests have shown them. It takes no focus until the user goes there. */
export const Picker = memo(function Picker({ ref, earlier, onPick, onLeave }: PickerProps) {
  const { t } = useTranslation('pages/flowForm');
  const box = useRef<HTMLDivElement>(null);
  const input = useRef<InputRef>(null);
  const [search, setSearch] = useState('');
  // The last of the earlier steps starts open. The set holds node keys, so this relies on a step's
  // root having its id as key.
  const [open, setOpen] = useState<ReadonlySet<string>>(() => new Set(earlier.slice(-1).map(({ id }) => String(id))));
  const [chosen, setChosen] = useState<OutputNode>();
  const [active, setActive] = useState(0);

  useImperativeHandle(ref, () => ({
    focus: () => input.current?.focus(),
    // The target of a focus event may be null or no node at all, which contains() would not
    // accept.
    holds: (element) => element instanceof Node && Boolean(box.current?.contains(element)),
  }));

  const roots = useMemo(() => outputRoots(earlier), [earlier]);
  // A chosen output comes first, and the search then filters its paths; otherwise a search lists
  // its hits flat, with the whole way as label because the parents are not shown.
  const rows = useMemo<Row[]>(() => {
    if (chosen) {
      const wanted = search.trim().toLowerCase();
      return referencesTo(chosen)
        .filter((path) => path.toLowerCase().includes(wanted))
        .map((path) => ({ key: path, depth: 0, label: referenceLabel(path, chosen.step), icon: undefined, path }));
    }
    if (search.trim()) {
      return searchOutputs(roots, search).map((node) => ({
        ...rowOf(node, 0),
        label: referenceLabel(
          node.way
            .map(({ name }) => name)
            .filter(Boolean)
            .join('.'),
          node.step,
        ),
      }));
    }
    // Puts the tree into one list, each open node followed by its children one level deeper. The
    // children of closed nodes are not even asked for.
    const visible = (nodes: readonly OutputNode[], depth: number): Row[] =>
      nodes.flatMap((node) => {
        const isOpen = open.has(node.key);
        return [{ ...rowOf(node, depth), isOpen }, ...(isOpen ? visible(childrenOf(node), depth + 1) : [])];
      });
    return visible(roots, 0);
  }, [chosen, search, roots, open]);
  const shown = rows.slice(0, MOST_ROWS);
  // The list can shrink under the highlight: with `active` 7 and three rows left the third is
  // current. An empty list gives index -1 and so no current row.
  const current = shown[Math.min(active, shown.length - 1)];

  // Without a second argument the row flips; the arrow keys pass the wanted state, so a repeated
  // key changes nothing. The set is copied because React would ignore a change inside the old one.
  function toggle(key: string, isOpen = !open.has(key)) {
    const next = new Set(open);
    if (isOpen) next.add(key);
    else next.delete(key);
    setOpen(next);
  }

  // A row with a path is picked at once, and an untested step does nothing. A node with exactly
  // one reference is picked directly too; otherwise its references become the new list, with an
  // empty search and the first row highlighted.
  function choose({ node, path }: Row) {
    if (path !== undefined) return finish(path);
    if (!node || node.kind === 'untested') return;
    const paths = referencesTo(node);
    if (paths.length === 1) return finish(paths[0]!);
    setChosen(node);
    setSearch('');
    setActive(0);
  }

  // Returns to the tree before reporting, so the picker is ready for another reference if it stays
  // open.
  function finish(path: string) {
    setChosen(undefined);
    setSearch('');
    onPick(path);
  }

  function onKeyDown(event: KeyboardEvent) {
    // While an input method composes, Enter and the arrows belong to it.
    if (event.nativeEvent.isComposing) return;
    const moves: Record<string, () => void> = {
      ArrowDown: () => setActive(Math.min(active + 1, shown.length - 1)),
      ArrowUp: () => setActive(Math.max(active - 1, 0)),
      Enter: () => current && choose(current),
      // Escape goes back one level at a time: from the references to the outputs, and from there
      // to the text.
      Escape: () => (chosen ? setChosen(undefined) : onLeave()),
    };
    // In an empty search these have nothing else to do.
    if (!search && !chosen && current?.node) {
      moves.ArrowRight = () => toggle(current.key, true);
      moves.ArrowLeft = () => toggle(current.key, false);
    }
    // Other keys pass untouched, so typing reaches the search field.
    const move = moves[event.key];
    if (!move) return;
    event.preventDefault();
    // A handled key must not act further up as well, as Escape would on a dialog around the
    // picker.
    event.stopPropagation();
    move();
  }

  return (
    <div
      ref={box}
      className="yqt-picker"
      role="dialog"
      aria-label={t('picker.title')}
      onKeyDown={onKeyDown}
      onMouseDown={(event) => {
        // The focus stays in the text, but for a click into the search.
        if (!(event.target as Element).closest('input')) event.preventDefault();
      }}
    >
      <div className="yqt-picker-head">
        {chosen && (
          <Button
            type="text"
            size="small"
            icon={<ArrowLeftOutlined />}
            aria-label={t('picker.back')}
            onClick={() => setChosen(undefined)}
          />
        )}
        <Input
          ref={input}
          size="small"
          allowClear
          prefix={<SearchOutlined />}
          value={search}
          placeholder={t('picker.search')}
          aria-label={t('picker.search')}
          aria-controls="yqt-picker-rows"
          aria-activedescendant={current && rowId(current)}
          onChange={({ target }) => {
            setSearch(target.value);
            // Another search makes another list, so the highlight goes back to the first row.
            setActive(0);
          }}
        />
      </div>
      <div id="yqt-picker-rows" className="yqt-picker-rows" role="listbox">
        {shown.map((row, place) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: as above
          <div
            key={row.key}
            id={rowId(row)}
            ref={row === current ? scrollIntoView : undefined}
            role="option"
            aria-selected={row === current}
            className={`yqt-picker-row ${row.node?.kind === 'untested' ? 'yqt-picker-untested' : ''}`}
            style={{ paddingInlineStart: 4 + row.depth * 16 }}
            onMouseEnter={() => setActive(place)}
            onClick={() => choose(row)}
          >
            {row.node && hasChildren(row.node) && row.isOpen !== undefined ? (
              // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the arrow keys open a row
              <span
                className={`yqt-picker-arrow ${row.isOpen ? 'yqt-picker-open' : ''}`}
                onClick={(event) => {
                  // Otherwise the click would reach the row too and choose the output instead of
                  // just opening it.
                  event.stopPropagation();
                  toggle(row.key);
                }}
              >
                <RightOutlined />
              </span>
            ) : (
              <span className="yqt-picker-arrow" />
            )}
            {row.icon}
            <span className="yqt-picker-label">{row.label}</span>
            {row.node?.kind === 'untested' && <small>{t('picker.untested')}</small>}
          </div>
        ))}
        {rows.length > shown.length && <div className="yqt-picker-note">{t('picker.more')}</div>}
        {rows.length === 0 && <div className="yqt-picker-note">{t('picker.nothing')}</div>}
      </div>
      <Sample row={current} earlier={earlier} />
    </div>
  );
});

/**
 * Used for the row's id and for aria-activedescendant, which must agree. An id must not contain
 * spaces, so the key is encoded.
 */
const rowId = ({ key }: Row) => `yqt-picker-${encodeURIComponent(key)}`;
const hasChildren = ({ kind }: OutputNode) => kind === 'object' || kind === 'array';
/**
 * Leaves `isOpen` unset; the tree adds it, and the search replaces the label.
 */
const rowOf = (node: OutputNode, depth: number): Row => ({
  key: node.key,
  depth,
  label: node.label,
  icon: ICONS[node.kind],
  node,
});

/** Only the list scrolls: the picker may not have found its place on the page yet. */
function scrollIntoView(row: HTMLElement | null): void {
  // React calls this with null when the row goes or is no longer current.
  const list = row?.parentElement;
  if (!list) return;
  const { offsetTop: top, offsetHeight: height } = row;
  // Moves the list just as far as needed. In a list 200 high at scrollTop 0, a row from 190 to 214
  // sets it to 14. offsetTop counts from the nearest positioned ancestor, so the list has to be
  // that ancestor for the numbers to compare.
  if (top < list.scrollTop) list.scrollTop = top;
  else if (top + height > list.scrollTop + list.clientHeight) list.scrollTop = top + height - list.clientHeight;
}

/** What stands there in the sample. */
function Sample({ row, earlier }: { row: Row | undefined; earlier: readonly StepOutput[] }) {
  // A node brings its own value. A reference is read from the samples instead, keyed by step id so
  // that the path can begin with the step.
  const text = useMemo(() => {
    if (!row) return '';
    if (row.path === undefined) return row.node?.kind === 'untested' ? '' : sampleText(row.node?.value);
    return sampleText(readPath(Object.fromEntries(earlier.map(({ id, sample }) => [id, sample])), row.path));
  }, [row, earlier]);
  return <div className="yqt-picker-sample">{text}</div>;
}
