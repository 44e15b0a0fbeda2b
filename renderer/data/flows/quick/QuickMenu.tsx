/*
 * Draws the menu of field groups: a plain list for a single flow, or one section per flow with the
 * groups under the current one. The current flow and group come from the props, and clicks are
 * reported through setFlowId and setKey; only the folding is kept here.
 */
import { DownOutlined, RightOutlined } from '@ant-design/icons';
import { Tooltip } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NodeGroup, QuickConfig } from '../../../services/flowNode';

interface QuickMenuProps {
  flows: QuickConfig['flows'];
  flowId: string;
  setFlowId(id: string): void;
  groups: readonly NodeGroup[];
  /** The group that is shown. */
  current: string | undefined;
  setKey(key: string): void;
  isDone(group: NodeGroup): boolean;
}

/** The groups of fields, under their flow where there are several. */
export function QuickMenu({ flows, flowId, setFlowId, groups, current, setKey, isDone }: QuickMenuProps) {
  const { t } = useTranslation('pages/flowForm');
  const [isOpen, setOpen] = useState(true);
  // Unfolds the section when other groups arrive. They are compared by identity, so a caller has
  // to keep the same array between renders, or a folded section would open again.
  useEffect(() => setOpen(true), [groups]);
  const hasHeaders = flows.length > 1;
  const list = (
    <ul className={hasHeaders ? 'yqt-quick-inner' : ''}>
      {groups.map((group) => (
        <li key={group.key}>
          <Tooltip title={group.label} placement="right" mouseEnterDelay={0.5}>
            <button
              type="button"
              aria-current={group.key === current ? 'step' : undefined}
              onClick={() => setKey(group.key)}
            >
              <span>{group.label}</span>
              {isDone(group) && <small>{t('quick.done')}</small>}
            </button>
          </Tooltip>
        </li>
      ))}
    </ul>
  );
  // With one flow, or none, the groups stand without a header and can't be folded.
  if (!hasHeaders) return <nav className="yqt-quick-menu">{list}</nav>;
  return (
    <nav className="yqt-quick-menu">
      {flows.map(({ id, label }) => {
        // The id may be a number while flowId is a string, so they are compared as strings.
        const isCurrent = String(id) === flowId;
        // One flag serves all the flows, since only the current one can be expanded.
        const isExpanded = isCurrent && isOpen;
        return (
          <section key={id}>
            <Tooltip title={label} placement="right" mouseEnterDelay={0.5}>
              <button
                type="button"
                className="yqt-quick-flow"
                aria-expanded={isExpanded}
                aria-current={isCurrent || undefined}
                onClick={() => {
                  setFlowId(String(id));
                  // A click on the current flow folds or unfolds it. Another flow opens at once,
                  // even if the one before was folded.
                  setOpen(isCurrent ? !isOpen : true);
                }}
              >
                {isExpanded ? <DownOutlined /> : <RightOutlined />}
                <span>{label}</span>
              </button>
            </Tooltip>
            {isExpanded && list}
          </section>
        );
      })}
    </nav>
  );
}
