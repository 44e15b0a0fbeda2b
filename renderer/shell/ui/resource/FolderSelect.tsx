import { TreeSelect } from 'antd';
import { useMemo } from 'react';
import type { Id } from '../../../contracts/widget';
import { filterFolders, type ResourceNode } from './resourceNode';

interface FolderSelectProps {
  id?: string;
  tree: readonly ResourceNode[];
  value?: Id;
  onChange?(folder: Id | undefined): void;
  placeholder?: string;
}

interface Choice {
  value: Id;
  title: string;
  children?: Choice[];
}

const toChoice = ({ id, key, title, children }: ResourceNode): Choice => ({
  value: id ?? key,
  title,
  children: children?.map(toChoice),
});

/** The folder of a tree into which something goes. */
export function FolderSelect({ tree, ...select }: FolderSelectProps) {
  const choices = useMemo(() => filterFolders(tree).map(toChoice), [tree]);
  return (
    <TreeSelect
      {...select}
      allowClear
      showSearch={{ treeNodeFilterProp: 'title' }}
      treeDefaultExpandAll
      treeData={choices}
    />
  );
}
