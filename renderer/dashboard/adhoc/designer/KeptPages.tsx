import { memo, type ReactNode, useState } from 'react';
import type { AdHocPage } from '../../../contracts/workspace';
import { staysOpen } from './pages';

/** How many pages stay ready. */
const KEPT = 4;

interface KeptPagesProps {
  pages: readonly AdHocPage[];
  activeId: string;
  children(page: AdHocPage): ReactNode;
}

/** The active page. Those that were open before it stay behind it as they were, so that nobody waits for them again. */
export function KeptPages({ pages, activeId, children }: KeptPagesProps) {
  const [opened, setOpened] = useState([activeId]);
  if (opened.at(-1) !== activeId) setOpened([...opened.filter((id) => id !== activeId), activeId].slice(-KEPT));
  return pages
    .filter(({ id, pageKind }) => id === activeId || (opened.includes(id) && staysOpen(pageKind)))
    .map((page) => (
      <Kept key={page.id} isShown={page.id === activeId}>
        {children(page)}
      </Kept>
    ));
}

/** A page that nobody sees follows no changes until it is shown again. */
const Kept = memo(
  ({ isShown, children }: { isShown: boolean; children: ReactNode }) => (
    <div className="yqt-adhoc-kept" hidden={!isShown}>
      {children}
    </div>
  ),
  (before, after) => !before.isShown && !after.isShown,
);
