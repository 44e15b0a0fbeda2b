/*
 * Turns the folders of a resource tree into choices for a tree select, searchable by title.
 */
import { TreeSelect, type TreeSelectProps } from 'antd';
import { useMemo } from 'react';
import type { Id } from '../../../contracts/widget';
import { filterFolders, type ResourceNode } from './resourceNode';

interface FolderSelectProps
  extends Pick<TreeSelectProps, 'id' | 'placeholder' | 'status' | 'loading' | 'notFoundContent'> {
  tree: readonly ResourceNode[];
  value?: Id;
  onChange?(folder: Id | undefined): void;
  'aria-label'?: string;
  /** The chosen folder is shown with the way to it. */
  showsPath?: boolean;
}

interface Choice {
  value: Id;
  title: string;
  label: string;
  children?: Choice[];
}

/**
 * Hands its own label down as the prefix for the children: "B" within "A" gets the label "A / B",
 * while its title stays "B". A node without an id is chosen by its key.
 */
const toChoice = ({ id, key, title, children }: ResourceNode, above = ''): Choice => {
  const label = [above, title].filter(Boolean).join(' / ');
  return { value: id ?? key, title, label, children: children?.map((child) => toChoice(child, label)) };
};

/** The folder of a tree into which something goes. */
export function FolderSelect({ tree, showsPath = false, ...select }: FolderSelectProps) {
  // The arrow keeps the index that `map` passes from landing in `above`, where the second root
  // would be labelled "1 / …".
  const choices = useMemo(() => filterFolders(tree).map((root) => toChoice(root)), [tree]);
  return (
    <TreeSelect
      {...select}
      allowClear
      showSearch={{ treeNodeFilterProp: 'title' }}
      treeNodeLabelProp={showsPath ? 'label' : undefined}
      treeDefaultExpandAll
      treeData={choices}
    />
  );
}
