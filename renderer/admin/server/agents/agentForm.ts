/** Between an agent's record and the form in which it is edited. */
import type { Id } from '../../../contracts/widget';
import { withoutNulls } from '../../../kernel/records';
import type { AgentConfig } from '../../../services/serverConsole';

export const isAgentic = ({ agent_mode }: Partial<AgentConfig>) => agent_mode === 'agentic';

export interface AgentValues extends Omit<AgentConfig, 'id' | 'knowledge_bases' | 'response_format'> {
  knowledge_bases?: Id[];
  /** As text. */
  response_format?: string;
}

export function toValues(agent: AgentConfig): AgentValues {
  const { name, role, goal, response_format, ...stored } = withoutNulls(agent);
  const { persona = '', instructions = '', tools = [], actions = [], knowledge_bases = [] } = stored;
  return {
    ...{ name, role, goal, persona, instructions, tools, actions },
    knowledge_bases: knowledge_bases.map((entry) => (typeof entry === 'object' ? entry.id : entry)),
    response_format: response_format ? JSON.stringify(response_format, null, 2) : '',
  };
}

/** Whether a text can be the schema of an answer: none, or a JSON object. */
export function isResponseFormat(text: string | undefined): boolean {
  if (!text?.trim()) return true;
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null && !Array.isArray(value);
  } catch {
    return false;
  }
}

/** The record to send. What the form doesn't show of an edited agent stays. */
export function toConfig(values: AgentValues, edited?: AgentConfig): Omit<AgentConfig, 'id'> {
  const { response_format, actions = [], ...shown } = values;
  const { id: _id, ...before } = edited ?? { id: '' };
  const text = edited && isAgentic(edited) ? '' : response_format?.trim();
  return {
    ...before,
    ...shown,
    actions,
    response_format: text ? JSON.parse(text) : null,
    is_active: edited?.is_active ?? true,
  };
}
