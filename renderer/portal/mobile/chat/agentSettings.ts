/** With whom and with what the user talks on the phone. */
import { useEffect, useState } from 'react';
import { chooseAgent, getDefaultModelId } from '../../../agent';
import type { ModelNode, SelectableAgent } from '../../../services/agent/models';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { PromptTemplate, SkillConfig } from '../../../services/agent/skills';
import { onBackOnline } from '../../../shell/core/networkStatus';

type Id = string | number;

export interface AgentSettings {
  models: readonly ModelNode[];
  modelId: Id | null;
  skills: readonly SkillConfig[];
  /** Work modes of the composer: "a:" and the id of a skill. */
  skillValues: readonly string[];
  agents: readonly SelectableAgent[];
  agentId: Id | null;
  templates: readonly PromptTemplate[];
}

const NOTHING: AgentSettings = {
  models: [],
  modelId: null,
  skills: [],
  skillValues: [],
  agents: [],
  agentId: null,
  templates: [],
};

type Change = Partial<AgentSettings> | ((settings: AgentSettings) => Partial<AgentSettings>);

/** The lists are read side by side; one that can't be read stays as it is, until the network is back. */
export function useAgentSettings(): [AgentSettings, (change: Change) => void] {
  const [settings, setSettings] = useState(NOTHING);
  const update = (change: Change) =>
    setSettings((before) => ({ ...before, ...(typeof change === 'function' ? change(before) : change) }));

  useEffect(() => {
    const read = () => {
      const take = <List>(list: Promise<List>, changeOf: (list: List) => Change) =>
        void list.then(
          (found) => Array.isArray(found) && update(changeOf(found)),
          () => {},
        );
      take(quietAgentApi.getLLMModelsTree(), (models) => ({ modelId }) => ({
        models,
        modelId: modelId ?? getDefaultModelId(models),
      }));
      take(quietAgentApi.getAvailableSkills(), (skills) => ({ skills }));
      take(quietAgentApi.getSelectableAgentConfigs(), (agents) => ({ agentId }) => ({
        agents,
        agentId: chooseAgent(agents, agentId),
      }));
      take(quietAgentApi.getSkillPromptTemplatesForChat(), (templates) => ({ templates }));
    };
    read();
    return onBackOnline(read);
  }, []);
  return [settings, update];
}
