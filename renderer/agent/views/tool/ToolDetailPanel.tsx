/*
 * Draws the side panel for one tool call: its purpose, input, error and output, with a button that
 * copies them as text. Output that can be read as knowledge results goes to their own list, other
 * output to a plain section. A section without text draws nothing, so the panel itself says when
 * there are no details.
 */
import { CopyOutlined, ToolOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import { formatDuration, getToolDisplayStatus, getToolDurationValue, looksLikeToolInputJson } from '../../core/tools';
import type { ToolRecord } from '../../core/types';
import { useCopy } from '../answer/useCopy';
import { useToolName } from '../message/toolNames';
import { PanelButton, SidePanel } from '../SidePanel';
import { KnowledgeSearchResults, parseKnowledgeResults } from './KnowledgeSearchResults';
import { ToolSection, textOf } from './ToolSection';
import './ToolDetailPanel.css';

/**
 * Everything but `tool` is handed on to the side panel as it is.
 */
interface ToolDetailPanelProps {
  tool: ToolRecord;
  onClose(): void;
  isMaximized?: boolean;
  onToggleMaximize?(): void;
}

/** One tool call, with what went in and what came out. */
export function ToolDetailPanel({ tool, ...frame }: ToolDetailPanelProps) {
  const { t } = useTranslation('components/agentChat');
  const toolName = useToolName();
  // The button copies the input and the output; the error message takes the output's place only
  // where there is no output.
  const copy = useCopy();
  const { purpose, input, output, error_message, input_truncated, output_truncated } = tool;
  const isError = getToolDisplayStatus(tool) === 'error';
  // The output's form decides, not the tool's name, so any tool that answers in this form gets the
  // list.
  const hasKnowledge = parseKnowledgeResults(output).length > 0;
  // Null, undefined and an empty string count as nothing, but an empty object becomes "{}" and
  // counts as content.
  const isEmpty = !textOf(input) && !textOf(output) && !error_message;
  // Added to a section's title, so it has to be an empty string, not undefined, when nothing was
  // cut.
  const note = (isShort: boolean | undefined) => (isShort ? t('neirongguochang') : '');
  return (
    <SidePanel
      {...frame}
      icon={<ToolOutlined aria-hidden />}
      title={toolName(tool)}
      note={formatDuration(getToolDurationValue(tool))}
      actions={
        !isEmpty && (
          <PanelButton
            label={t('common:fuzhi')}
            icon={<CopyOutlined />}
            onClick={() => void copy([input, output || error_message].map(textOf).filter(Boolean).join('\n\n'))}
          />
        )
      }
    >
      <div className="chat-sdk-tool-detail">
        {purpose && !looksLikeToolInputJson(purpose) && <p>{purpose}</p>}
        <ToolSection title={t('shurucanshu') + note(input_truncated)} content={input} isJson />
        {error_message && <ToolSection title={t('cuowuxinxi')} content={error_message} isError />}
        {hasKnowledge ? (
          <KnowledgeSearchResults output={output} />
        ) : (
          <ToolSection
            title={t('shuchujieguo') + note(output_truncated)}
            content={output}
            isJson
            isError={isError && !error_message}
          />
        )}
        {isEmpty && <p className="chat-sdk-tool-empty">{t('meiyouxiangqing')}</p>}
      </div>
    </SidePanel>
  );
}
