import type { TitleField } from '../../dashboard/adhoc/titles/tokens';

/** A field that a title can name. */
export interface TitleFieldOption extends Partial<TitleField> {
  /** The name of the component that it belongs to. */
  sourceLabel?: string;
}

export interface TitleFieldNode {
  key: string;
  title: string;
  selectable: boolean;
  children?: (Omit<TitleFieldNode, 'children'> & { option: TitleFieldOption; isLeaf: true })[];
}

/** The fields below their components; a search finds the names of both. */
export function titleFieldTree(options: readonly TitleFieldOption[], search: string): TitleFieldNode[] {
  const sought = search.trim().toLowerCase();
  const groups = new Map<string, TitleFieldNode & Required<Pick<TitleFieldNode, 'children'>>>();
  for (const option of options) {
    const { sourceChartId = '', sourceLabel, field = '', label } = option;
    const group = sourceLabel || sourceChartId || '组件';
    const name = label || field;
    if (!`${group} ${name}`.toLowerCase().includes(sought)) continue;
    const known = groups.get(sourceChartId);
    const node = known ?? { key: `component-${sourceChartId}`, title: group, selectable: false, children: [] };
    node.children.push({ key: `${sourceChartId}:${field}`, title: name, selectable: true, isLeaf: true, option });
    groups.set(sourceChartId, node);
  }
  return [...groups.values()];
}
