/*
 * Turns nested folders into tree nodes with text keys, level by level; a folder of another type is
 * left out together with all that is below it.
 */
import type { Id } from '../../contracts/widget';
import { isAbsent, listOf } from '../../kernel/records';

export interface BiFolder {
  id: Id;
  name?: string;
  /** 0 and 1 hold analyses. */
  folder_type?: unknown;
  /**
   * Goes before `children` even when it is empty; only null or undefined lets `children` be read.
   */
  subs?: BiFolder[];
  children?: BiFolder[];
}

export interface FolderTreeNode {
  key: string;
  title: string;
  children: FolderTreeNode[];
}

/** The folders into which a page can be saved. */
export const toFolderTreeNodes = (folders: BiFolder | readonly BiFolder[] | null | undefined): FolderTreeNode[] =>
  listOf(folders)
    .filter(({ folder_type: type }) => isAbsent(type) || type === '' || [0, 1].includes(Number(type)))
    .map(({ id, name, subs, children }) => ({
      key: String(id),
      title: name || '未命名目录',
      children: toFolderTreeNodes(subs ?? children),
    }));
