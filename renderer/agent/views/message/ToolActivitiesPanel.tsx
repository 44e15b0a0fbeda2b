/*
 * Lists a message's tool calls as rows that can be folded into one line of summary. The visible
 * calls are selected first, and the rows, the summary and the test for running tools share that
 * selection. The fold is local state that yields while a tool runs.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getToolActionKey, getToolDisplayStatus, getVisibleProcessTools } from '../../core/tools';
import type { ToolRecord } from '../../core/types';
import type { Translate } from './messageInfo';
import { ToolRow, type ToolRowProps } from './ToolRows';

type ToolActivitiesPanelProps = Omit<ToolRowProps, 'tool'> & { tools: readonly ToolRecord[] | undefined };

/** What a folded panel says of its tools. */
export function getPanelSummary(tools: readonly ToolRecord[], t: Translate, interrupted = false): string {
  const count = tools.length;
  // Counts by the status as displayed, which takes the interruption into account, so the summary
  // agrees with the dots on the rows.
  const withStatus = (status: string) =>
    tools.filter((tool) => getToolDisplayStatus(tool, interrupted) === status).length;
  const running = withStatus('running');
  const failed = withStatus('error');
  // Running comes before failed: of 3 calls with 1 running and 1 failed, the text reports the
  // running one. Failures are told once nothing runs.
  if (running) return t('gongjuzhixingzhong', { count, running });
  return failed ? t('gongjushibai', { count, failed }) : t('gongjuyiwancheng', { count });
}

/** The tool calls of a message that has no timeline. */
export function ToolActivitiesPanel({ tools, interrupted = false, ...rowProps }: ToolActivitiesPanelProps) {
  const { t } = useTranslation('components/agentChat');
  const [isFolded, setFolded] = useState(false);
  const visible = getVisibleProcessTools(tools);
  if (!visible.length) return null;
  const isRunning = visible.some((tool) => getToolDisplayStatus(tool, interrupted) === 'running');
  // A running tool overrides the fold without clearing it, so the panel folds again by itself when
  // the last one ends.
  if (isFolded && !isRunning) {
    return (
      <button
        type="button"
        className="chat-sdk-tool-row clickable"
        aria-expanded={false}
        onClick={() => setFolded(false)}
      >
        <span className="chat-sdk-dot done" />
        <span className="chat-sdk-tool-label">{getPanelSummary(visible, t, interrupted)}</span>
        <span>{t('zhankai')}</span>
      </button>
    );
  }
  // A tool without an action key is keyed by its place in the list. The button to fold appears
  // from three tools on, and not while one is running.
  return (
    <div className="chat-sdk-tools">
      {visible.map((tool, index) => (
        <ToolRow key={getToolActionKey(tool) || index} {...rowProps} tool={tool} interrupted={interrupted} />
      ))}
      {visible.length > 2 && !isRunning && (
        <button type="button" className="chat-sdk-quiet-toggle" aria-expanded onClick={() => setFolded(true)}>
          {t('shouqi')}
        </button>
      )}
    </div>
  );
}
