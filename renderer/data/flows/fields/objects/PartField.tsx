/*
 * Edits objects and lists nested to any depth with one drawer. PartField learns from the
 * PartDrawer context where it stands: without an opener it is the outermost part, draws its editor
 * in the form and offers setShown as the opener; with one it shows a count and a button that
 * passes its path on. That path, kept in OuterPart, decides what is open. PartsDrawer builds the
 * tree of parts from schema and value, finds the way to the path and draws the editor of the last
 * part on it.
 */
import { ArrowLeftOutlined, SettingOutlined } from '@ant-design/icons';
import { Button, Drawer, type GetRef, Tree } from 'antd';
import { useContext, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { recordOf } from '../../../../kernel/records';
import { useFieldValue } from '../../form/FieldHost';
import { FieldRows } from '../../form/FieldRows';
import { filterEmpty } from '../../form/prune';
import type { FieldProps } from '../../form/types';
import type { ValuePath } from '../../form/values';
import { ElementList } from './ElementList';
import { type Part, type PartNode, partKey, partsOnWay, partTree } from './parts';
import { PartDrawer, useRevealed } from './reveal';
import './objects.css';

/** A nested object or list. The outermost one stands in the form; those inside it have a drawer with a tree of all. */
export function PartField(props: FieldProps) {
  const open = useContext(PartDrawer);
  return open ? <InnerPart {...props} open={open} /> : <OuterPart {...props} />;
}

function InnerPart({ value, schema, path, open }: FieldProps & { open(path: ValuePath): void }) {
  const { t } = useTranslation('pages/flowForm');
  // A list counts all its elements, blank ones too; an object counts only the keys that
  // filterEmpty leaves.
  const count = Array.isArray(value)
    ? value.length
    : Object.keys(filterEmpty(recordOf(value), schema.children ?? [])).length;
  return (
    <div className="yqt-flow-summary">
      <span className={count ? '' : 'yqt-flow-nothing'}>
        {count === 0 ? t('nothingYet') : t(schema.type === 'list' ? 'elements' : 'filledIn', { count })}
      </span>
      <Button size="small" icon={<SettingOutlined />} onClick={() => open(path)}>
        {t('settings')}
      </Button>
    </div>
  );
}

function OuterPart({ schema, path }: FieldProps) {
  const [shown, setShown] = useState<ValuePath>();
  // A path of the same length is this part itself, which already stands in the form. Only a longer
  // one leads to something inside and needs the drawer.
  useRevealed(path, (part) => part.length > path.length && setShown(part));

  const part = {
    path,
    label: schema.label || schema.key,
    isList: schema.type === 'list',
    fields: schema.children ?? [],
  };
  return (
    <PartDrawer value={setShown}>
      <div className={part.isList ? '' : 'yqt-part'}>
        <PartEditor part={part} />
      </div>
      {shown && <PartsDrawer {...{ schema, path, shown }} onOpen={setShown} />}
    </PartDrawer>
  );
}

/**
 * What the deferred tree starts with, so the drawer first appears with an empty tree. As a
 * constant it is the same array in each render.
 */
const NO_PARTS: PartNode[] = [];

function PartEditor({ part }: { part: Part }) {
  return part.isList ? <ElementList part={part} /> : <FieldRows fields={part.fields} path={part.path} isInside />;
}

interface PartsDrawerProps extends Pick<FieldProps, 'schema' | 'path'> {
  shown: ValuePath;
  /**
   * Undefined closes the drawer.
   */
  onOpen(path: ValuePath | undefined): void;
}

function PartsDrawer({ schema, path, shown, onOpen }: PartsDrawerProps) {
  const { t } = useTranslation('pages/flowForm');
  // The tree may be a keystroke behind: it only tells which parts there are.
  const value = useDeferredValue(useFieldValue(path));
  const tree = useMemo(() => partTree(schema, value, path), [schema, value, path]);
  // It may be long, so the editor comes first.
  const treeData = useDeferredValue(
    useMemo(() => [tree], [tree]),
    NO_PARTS,
  );
  // Elements have no label and are called by their place, counted from 1: a path ending in 0 is
  // element 1.
  const nameOf = ({ label, path: own }: Part) => label ?? t('element', { number: Number(own.at(-1)) + 1 });
  // The way starts with the root and ends at the deepest part that still exists, so it is never
  // empty. If the path points to element 2 of the outer list and that is deleted from the end, the
  // way is the root alone and the drawer shows the list.
  const way = partsOnWay(tree, shown);
  const part = way.at(-1)!;
  // Keeps what was closed, not what is open, so a part that joins the keys below later starts out
  // open.
  const [closed, setClosed] = useState<ReadonlySet<string>>(new Set());
  // Added to the expanded keys whatever closed says, so the part being edited can't vanish in a
  // folded branch.
  const onWay = way.map(({ key }) => key);
  const list = useRef<GetRef<typeof Tree>>(null);
  // The deferred tree is a dependency because the first run finds it empty and has nothing to
  // scroll to.
  useEffect(() => list.current?.scrollTo({ key: part.key }), [part.key, treeData]);
  // Open at first are the root and those of its direct children that have parts themselves.
  const keys = useMemo(
    () => [tree.key, ...tree.children.flatMap(({ key, children }) => (children.length ? [key] : []))],
    [tree],
  );
  return (
    <Drawer
      open
      size="min(960px, 92vw)"
      title={
        <span className="yqt-part-title">
          {way.length > 1 && (
            <Button
              type="text"
              size="small"
              icon={<ArrowLeftOutlined />}
              aria-label={t('backTo', { name: nameOf(way.at(-2)!) })}
              onClick={() => onOpen(way.at(-2)!.path)}
            />
          )}
          {way.map(nameOf).join(' / ')}
        </span>
      }
      onClose={() => onOpen(undefined)}
    >
      <div className="yqt-parts">
        <Tree
          className="yqt-parts-tree"
          aria-label={nameOf(tree)}
          blockNode
          height={640}
          itemHeight={28}
          ref={list}
          treeData={treeData}
          titleRender={nameOf}
          selectedKeys={[part.key]}
          expandedKeys={[...keys.filter((key) => !closed.has(key)), ...onWay]}
          onExpand={(_, { node, expanded }) => {
            // A copy, since React compares by reference and would take the same set, changed in
            // place, for no change.
            const next = new Set(closed);
            if (expanded) next.delete(String(node.key));
            else next.add(String(node.key));
            setClosed(next);
          }}
          onSelect={(_, { node }) => onOpen(node.path)}
        />
        <div className="yqt-parts-editor">
          <PartEditor key={partKey(part.path)} part={part} />
        </div>
      </div>
    </Drawer>
  );
}
