import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

/** Providers with their models as children; `value` is the model's id. */
export interface ModelNode {
  value?: Id;
  title: string;
  selectable?: boolean;
  isDefault?: boolean;
  is_default?: boolean;
  children?: ModelNode[];
}

export interface LLMProvider {
  id: Id;
  name: string;
  is_active?: boolean;
  [field: string]: unknown;
}

export interface SelectableAgent {
  id: Id;
  name?: string;
  agent_mode?: string;
  is_system?: boolean;
  [field: string]: unknown;
}

export interface ProviderQuery {
  name?: string;
  /** Field names joined by ","; "-" before one sorts it descending. */
  ordering?: string;
  p?: number;
  count?: number;
}

export function modelCalls(http: AgentHttp) {
  const getLLMProviders = async () =>
    unwrapList(await http.get<LLMProvider[] | Page<LLMProvider>>(agentPath('llm-providers')));

  return {
    getLLMModelsTree: () => http.get<ModelNode[]>(agentPath('llm-models', 'tree')),
    getLLMProviders,
    getEffectiveLLMProviders: async () =>
      unwrapList(await http.get<LLMProvider[] | Page<LLMProvider>>(agentPath('llm-providers', 'effective'))),
    /** The server has no paging here: filter, order and page are made on the full list. */
    getLLMProviderList: async (query: ProviderQuery = {}) => pageOfProviders(await getLLMProviders(), query),
    getLLMProvider: (id: Id) => http.get<LLMProvider>(agentPath('llm-providers', id)),
    createLLMProvider: (provider: Partial<LLMProvider>) => http.post<LLMProvider>(agentPath('llm-providers'), provider),
    updateLLMProvider: (id: Id, provider: Partial<LLMProvider>) =>
      http.put<LLMProvider>(agentPath('llm-providers', id), provider),
    partialUpdateLLMProvider: (id: Id, patch: Partial<LLMProvider>) =>
      http.patch<LLMProvider>(agentPath('llm-providers', id), patch),
    deleteLLMProvider: (id: Id) => http.delete<void>(agentPath('llm-providers', id)),
    testLLMProvider: (id: Id) => http.post<{ message: string }>(agentPath('llm-providers', id, 'test')),
    /** Asks the provider behind `base_url` for its models. */
    fetchLLMProviderModels: (provider: {
      base_url: string;
      provider_type: string;
      api_key?: string;
      provider_id?: Id;
    }) =>
      http.post<{ models: { name: string; display_name?: string; context_size?: number }[] }>(
        agentPath('llm-providers', 'fetch-models'),
        provider,
      ),
    getTokenUsage: (query: ServerRecord) =>
      http.get<{ results: ServerRecord[]; trend: ServerRecord[] }>(agentPath('token-usage'), { params: query }),

    getSelectableAgentConfigs: async () =>
      unwrapList(await http.get<SelectableAgent[] | Page<SelectableAgent>>(agentPath('agent-configs', 'selectable'))),
    getAgentByScope: (scope: string) =>
      http.get<SelectableAgent>(agentPath('agent-configs', 'by-scope', scope), { skipErrorMessage: true }),
    getEffectiveOrgSettings: () => http.get<ServerRecord>(agentPath('org-settings', 'effective')),
  };
}

function pageOfProviders(providers: LLMProvider[], { name, ordering, p = 1, count = 20 }: ProviderQuery) {
  const wanted = name?.toLowerCase() ?? '';
  const found = providers.filter((provider) =>
    String(provider.name ?? '')
      .toLowerCase()
      .includes(wanted),
  );
  const fields = (ordering ?? '').split(',').filter(Boolean);
  found.sort((one, other) => {
    for (const field of fields) {
      const order = compare(one[field.replace(/^-/, '')], other[field.replace(/^-/, '')]);
      if (order) return field.startsWith('-') ? -order : order;
    }
    return 0;
  });
  return { results: found.slice((p - 1) * count, p * count), count: found.length };
}

function compare(one: unknown, other: unknown): number {
  if (typeof one === 'number' && typeof other === 'number') return one - other;
  return String(one ?? '').localeCompare(String(other ?? ''));
}
