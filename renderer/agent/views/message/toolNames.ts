import { useTranslation } from 'react-i18next';
import { getToolDisplayName, MCP_TOOL_DISPLAY_NAMES, NAMESPACE_TASK, nameIn } from '../../core/tools';
import type { ToolRecord } from '../../core/types';

/** A tool's name in the user's language, where it is one of ours; others have the name that the server gives. */
export function useToolName(): (tool: Partial<ToolRecord>) => string {
  const { t } = useTranslation('components/agentChat');
  return (tool) => {
    const name = getToolDisplayName(tool);
    if (tool.is_handoff && tool.to_agent) return t('zhuanjiaogei', { agent: tool.to_agent });
    if (name === NAMESPACE_TASK) return t('renwuchuli');
    return name && name === nameIn(MCP_TOOL_DISPLAY_NAMES, tool.name)
      ? t(`toolNames.${tool.name}`, { defaultValue: name })
      : name;
  };
}
