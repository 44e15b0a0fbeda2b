import type { ReactNode } from 'react';
import type { NodeKey } from './resourceNode';
import type { ResourceTreeState } from './useResourceTreeState';

/** The folders above the selected node, for the header of `ResourceLayout`: each leads there. */
export function breadcrumbOf({ foldersAbove, setSelectedKeys }: ResourceTreeState): ReactNode[] {
  return foldersAbove.map(({ key, title }) => <Crumb key={key} {...{ title, open: setSelectedKeys }} id={key} />);
}

interface CrumbProps {
  id: NodeKey;
  title: string;
  open(keys: NodeKey[]): void;
}

const Crumb = ({ id, title, open }: CrumbProps) => (
  <button type="button" className="yqt-resource-crumb" onClick={() => open([id])}>
    {title}
  </button>
);
