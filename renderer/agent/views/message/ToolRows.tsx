/*
 * Draws one row for a tool call: a button for a plain call, or a line with a tag for each inner
 * call when the tool is a sub-agent. The displayed status, worked out with the interrupted flag,
 * sets the dot, the class and whether a click is possible. A click hands the record to
 * onExpandTool, and the record that comes back as activeTool is recognised by its activity_id.
 */
import { Fragment, type MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextIn } from '../../../locales/texts';
import {
  formatDuration,
  getSubAgentDelegationName,
  getSubTools,
  getToolDisplayStatus,
  looksLikeToolInputJson,
  normalizeDisplayStatus,
} from '../../core/tools';
import type { ToolRecord } from '../../core/types';
import { useToolName } from './toolNames';

export interface ToolRowProps {
  tool: ToolRecord;
  onExpandTool?(tool: ToolRecord): void;
  activeTool?: ToolRecord | null;
  /** The user has stopped the run. */
  interrupted?: boolean;
}

/**
 * Drops false, undefined and empty names, so conditions can stand inline: joined('a', false, 'b')
 * gives 'a b'.
 */
const joined = (...names: (string | false | undefined)[]) => names.filter(Boolean).join(' ');

/**
 * A tool without an activity_id is not active. Without this test, two records lacking the id would
 * match as undefined on both sides.
 */
export const isActiveTool = (tool: ToolRecord, active: ToolRecord | null | undefined) =>
  Boolean(tool.activity_id) && tool.activity_id === active?.activity_id;

/**
 * The dot has no text, so the translated status is its label for screen readers.
 */
function StatusDot({ status }: { status: TextIn<'components/agentChat', 'toolStatus'> }) {
  const { t } = useTranslation('components/agentChat');
  return <span className={`chat-sdk-dot ${status}`} role="img" aria-label={t(`toolStatus.${status}`)} />;
}

export function CompactToolRow({ tool, onExpandTool, activeTool, interrupted }: ToolRowProps) {
  const toolName = useToolName();
  const status = getToolDisplayStatus(tool, interrupted);
  const { t } = useTranslation('components/agentChat');
  // The handover text needs both agents' names; if one is missing, the row falls back to the
  // tool's purpose.
  const isHandedOver = tool.is_handoff && tool.from_agent && tool.to_agent;
  const purpose = isHandedOver ? t('yizhuanjiaogei', { from: tool.from_agent, to: tool.to_agent }) : tool.purpose;
  // A purpose that looks like raw JSON input is no label for a reader, so the tool's name replaces
  // it, as it does when the purpose is empty.
  const label = purpose && !looksLikeToolInputJson(purpose) ? purpose : toolName(tool);
  const hasDetails = Boolean(tool.activity_id || tool.input || tool.output);
  // A click needs a handler, a call that is no longer running and something to show: an
  // activity_id, an input or an output. Otherwise the button is disabled and carries no
  // aria-pressed.
  const isClickable = Boolean(onExpandTool) && status !== 'running' && hasDetails;
  const isActive = isActiveTool(tool, activeTool);
  return (
    <button
      type="button"
      className={joined('chat-sdk-tool-row', status, isActive && 'active', isClickable && 'clickable')}
      disabled={!isClickable}
      aria-pressed={isClickable ? isActive : undefined}
      onClick={() => onExpandTool?.(tool)}
    >
      <StatusDot status={status} />
      <span className="chat-sdk-tool-label">{label}</span>
      {status === 'refused' && <span className="chat-sdk-tool-outcome">{t('toolStatus.refused')}</span>}
      {status !== 'running' && tool.duration ? <time>{formatDuration(tool.duration)}</time> : null}
    </button>
  );
}

export function CompactSubAgentRow({ tool, onExpandTool, activeTool, interrupted = false }: ToolRowProps) {
  const toolName = useToolName();
  const status = getToolDisplayStatus(tool, interrupted);
  return (
    <div className={joined('chat-sdk-tool-row', 'sub-agent', status)}>
      <StatusDot status={status} />
      <span className="chat-sdk-tool-label">{getSubAgentDelegationName(tool)}</span>
      <span className="chat-sdk-tool-tags">
        {getSubTools(tool).map((call, index) => {
          // The interruption is passed on just for a call still running or awaiting its result.
          // One that had finished before the stop is normalised without it.
          const isOpen = call.status === 'running' || Boolean(call.awaiting_result);
          const callStatus = normalizeDisplayStatus(call.status, interrupted && isOpen);
          // Stricter than a plain row: input or output alone is not enough, the inner call must
          // have an activity_id.
          const isClickable = Boolean(onExpandTool && call.activity_id) && callStatus !== 'running';
          const open = (event: MouseEvent) => {
            // Keeps the click on the tag from also reaching React handlers on the elements around
            // it.
            event.stopPropagation();
            onExpandTool?.(call);
          };
          return (
            <Fragment key={call.call_id || call.activity_id || index}>
              {index > 0 && <span aria-hidden>·</span>}
              <button
                type="button"
                className={joined('chat-sdk-tool-tag', callStatus, isActiveTool(call, activeTool) && 'active')}
                disabled={!isClickable}
                onClick={open}
              >
                {toolName(call)}
              </button>
            </Fragment>
          );
        })}
      </span>
      {status !== 'running' && tool.sub_duration ? <time>{formatDuration(tool.sub_duration)}</time> : null}
    </div>
  );
}

/** The row that fits a tool. */
export function ToolRow(props: ToolRowProps) {
  // Both rows take the same props, so callers such as the timeline and the tools panel need not
  // know which kind they are showing.
  return props.tool.is_sub_agent ? <CompactSubAgentRow {...props} /> : <CompactToolRow {...props} />;
}
