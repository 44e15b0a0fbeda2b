/*
 * Builds the fields of the agent form from the tools and knowledge bases on offer and the agent
 * being edited. The field names are those of `AgentValues`, the shape that `toValues` produces and
 * `toConfig` turns back into a record. An agentic agent gets extra hints on its tools and no field
 * for a response format.
 */
import type { Id } from '../../../contracts/widget';
import type { Say } from '../../../locales/texts';
import type { ToolEntry } from '../../../services/agent/skills';
import type { AgentConfig } from '../../../services/serverConsole';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { type AgentValues, isAgentic, isResponseFormat } from './agentForm';

/**
 * The choices of the two select fields. A knowledge base without a name is listed by its id, so 7
 * appears as '7'.
 */
export interface AgentChoices {
  tools: readonly ToolEntry[];
  knowledgeBases: readonly { id: Id; name?: string }[];
}

/** Agentic agents have these anyway. */
const isDefaultTool = ({ tier }: ToolEntry) => tier === 'core';

export function agentFields(
  t: Say<['pages/agentManage', 'components/tip', 'common']>,
  { tools, knowledgeBases }: AgentChoices,
  edited: AgentConfig | undefined,
): SettingsField<AgentValues>[] {
  // A new agent has no record yet and therefore counts as not agentic.
  const agentic = edited !== undefined && isAgentic(edited);
  const required = { required: true, whitespace: true, message: t('common:qingshuru') };
  // The rules default to the required one, so a text that may stay empty has to pass `[]`, as
  // persona does.
  const area = (
    name: keyof AgentValues,
    label: string,
    rows: number,
    rules = [required],
  ): SettingsField<AgentValues> => ({
    ...{ name, label, type: 'textarea', rules },
    extraProps: { rows, maxLength: 10_000 },
  });
  // The search compares labels, so a tool is found by its display name.
  const several = { mode: 'multiple', allowClear: true, showSearch: { optionFilterProp: 'label' } };
  return [
    {
      name: 'name',
      label: t('agent.mingcheng'),
      rules: [required],
      extraProps: { maxLength: 50, disabled: Boolean(edited?.is_system) },
    },
    { name: 'role', label: t('agent.juese'), rules: [required], extraProps: { maxLength: 200 } },
    area('goal', t('agent.mubiao'), 2),
    { ...area('persona', t('agent.persona'), 2, []), placeholder: t('agent.personaHint') },
    { ...area('instructions', t('agent.instructions'), 4), placeholder: t('agent.instructionsHint') },
    {
      name: 'tools',
      label: t('agent.gongju'),
      type: 'select',
      options: tools.map((tool) => ({
        value: tool.name,
        label: `${agentic && isDefaultTool(tool) ? '⭐ ' : ''}${tool.display_name || tool.name}`,
      })),
      ...(agentic && { tooltip: t('agent.toolsHelp'), placeholder: t('agent.toolsEmpty') }),
      extraProps: several,
    },
    {
      name: 'knowledge_bases',
      label: t('agent.zhishiku'),
      type: 'select',
      placeholder: t('common:qingxuanze'),
      tooltip: t('agent.zhishikushuoming'),
      options: knowledgeBases.map(({ id, name }) => ({ value: id, label: name ?? String(id) })),
      extraProps: several,
    },
    ...(agentic
      ? []
      : [
          {
            ...area('response_format', t('agent.jiegouhuashuchu'), 4, []),
            placeholder: '{"type": "object", "properties": {"answer": {"type": "string"}}}',
            tooltip: t('agent.jiegouhuashuchushuoming'),
            rules: [
              {
                // Empty text passes, and so does '{"type": "object"}'; '[1]' and 'null' are valid
                // JSON but no object and fail. Malformed text has to be stopped here, because
                // `toConfig` parses it without catching the error.
                validator: async (_rule: unknown, text?: string) => {
                  if (!isResponseFormat(text)) throw new Error(t('agent.jsongeshibuzhengque'));
                },
              },
            ],
            extraProps: { rows: 4, style: { fontFamily: 'monospace' } },
          } satisfies SettingsField<AgentValues>,
        ]),
  ];
}
