/** With whom and with what the user can talk: agents, digital employees, models, skills, connectors, templates. */
import type { SelectableAgent } from '../../../services/agent/models';
import type { DigitalEmployee } from '../../../services/agent/people';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { getDefaultModelId } from '../../composer/models';
import type { ConnectorItem, WorkModeGroup } from '../../composer/workModes';
import { connectorMode, skillMode } from '../../composer/workModes';
import type { SendBody } from '../../core/types';
import { leaveConversation, type StartOptions } from './conversations';
import type { AgentPage, PageState } from './pageStore';

type Id = string | number;

/**
 * Accepts a bare array or an object with results; every other answer, null included, becomes an
 * empty list.
 */
const listOf = <Item>(answer: unknown): Item[] => {
  const list = Array.isArray(answer) ? answer : (answer as { results?: unknown } | undefined)?.results;
  return Array.isArray(list) ? list : [];
};

/** All that is missing stays empty, without a word; without assistant and model the next message reads them again. */
export async function loadChoices({ store, scope }: AgentPage): Promise<void> {
  // Stores what could be read and settles with whether that worked. It never rejects, so one
  // failed request neither stops the others nor changes the state.
  const quietly = async (load: () => Promise<Partial<PageState>>) => {
    const change = await load().catch(() => undefined);
    if (change) store.setState(change);
    return change !== undefined;
  };
  // Outcomes that decide about hasLostChoices: the agent here and the models, which join them
  // below.
  const needed: Promise<boolean>[] = [];
  if (scope) {
    const agent = quietly(async () => {
      const agent = await quietAgentApi.getAgentByScope(scope);
      return { selectableAgents: [agent], selectedAgentId: agent.id };
    });
    needed.push(agent);
    // With a scope, the requests below wait until the agent is settled, found or not. Its outcome
    // counts later through needed.
    await agent;
  }
  const models = quietly(async () => {
    const llmModelsTree = listOf<PageState['llmModelsTree'][number]>(await quietAgentApi.getLLMModelsTree());
    // The state is read after the answer has come, so a model picked during the loading is kept;
    // the default fills in only for null or undefined.
    return { llmModelsTree, llmModelId: store.getState().llmModelId ?? getDefaultModelId(llmModelsTree) };
  });
  const templates = quietly(async () => ({ templates: listOf(await quietAgentApi.getSkillPromptTemplatesForChat()) }));
  // A scope fixes the agent, so skills, connectors and employees are not read for it.
  const free = scope
    ? []
    : [
        quietly(async () => ({ directAgents: listOf(await quietAgentApi.getAvailableSkills()) })),
        quietly(async () => ({ connectors: listOf<ConnectorItem>(await quietAgentApi.getAvailableConnectors()) })),
        loadEmployees(store),
      ];
  if (!scope) {
    const agents = quietly(async () => {
      const selectableAgents = listOf<SelectableAgent>(await quietAgentApi.getSelectableAgentConfigs());
      return { selectableAgents, selectedAgentId: chooseAgent(selectableAgents, store.getState().selectedAgentId) };
    });
    needed.push(agents);
  }
  // Waits for assistant and models alone, so a slow optional list doesn't delay the flag. Outcomes
  // of [true, false] set it to true.
  const found = await Promise.all([models, ...needed]);
  store.setState({ hasLostChoices: found.includes(false) });
  await Promise.all([templates, ...free]);
}

/** Another try for a message that would go out without its assistant or model. */
export async function completeSend(page: AgentPage, body: SendBody): Promise<SendBody> {
  if (!page.store.getState().hasLostChoices) return body;
  await loadChoices(page);
  const { selectedAgentId, llmModelId } = page.store.getState();
  // The body is spread last, so an agent or model that it already names wins over the stored one.
  // What is still missing after the new try is left out.
  return {
    ...(selectedAgentId && { agent_id: selectedAgentId }),
    ...(llmModelId && { llm_model_id: llmModelId }),
    ...body,
  };
}

async function loadEmployees(store: AgentPage['store']): Promise<void> {
  store.setState({ isLoadingEmployees: true });
  // A failure yields an empty list and still ends the loading state. It doesn't touch
  // hasLostChoices, as a message can go out without employees.
  const employees = await quietAgentApi.getDigitalEmployeesForWorkbench().catch(() => []);
  store.setState({ employees: listOf(employees), isLoadingEmployees: false });
}

/** The chosen agent while there is one, else the organisation's own assistant. */
export function chooseAgent(agents: readonly SelectableAgent[], current: Id | null): Id | null {
  // Compared as text, since ids may be numbers or strings. With agents 3 and 7, where 7 is the
  // agentic system one, '3' keeps 3 and an unknown 9 leads to 7; without such an assistant the
  // first agent is taken, and an empty list gives null.
  const known = agents.find(({ id }) => String(id) === String(current));
  const assistant = agents.find(({ agent_mode, is_system }) => agent_mode === 'agentic' && is_system);
  return (known ?? assistant ?? agents[0])?.id ?? null;
}

export function workModeGroups(
  { directAgents, connectors }: Pick<PageState, 'directAgents' | 'connectors'>,
  labels: { skills: string; connectors: string },
): WorkModeGroup[] {
  // Both groups are returned even when they are empty. skillMode and connectorMode build the
  // values, so the two kinds of id go through separate encodings.
  return [
    {
      label: labels.skills,
      options: directAgents.map(({ id, display_name, name, description }) => ({
        value: skillMode(id),
        label: display_name || name,
        description,
      })),
    },
    {
      label: labels.connectors,
      options: connectors.map(({ id, name }) => ({ value: connectorMode(id), label: name ?? String(id) })),
    },
  ];
}

export type Partner = { type: 'agent'; item: SelectableAgent } | { type: 'digitalEmployee'; item: DigitalEmployee };

/** Begins a new conversation with somebody. */
export function startConversation(page: AgentPage, partner: Partner | undefined, options?: StartOptions): void {
  // Without a partner nothing happens at all: the conversation on show stays.
  if (!partner) return;
  leaveConversation(page, options);
  if (partner.type === 'digitalEmployee') {
    const { item } = partner;
    // Choices made for the former partner don't carry over: skills are emptied and the model
    // becomes the employee's own or null. The prompt's key holds the employee's id, so two
    // employees with the same first question still have different keys.
    page.store.setState(({ employees }) => ({
      selectedSkillValues: [],
      employees: withEmployee(employees, item),
      selectedDigitalEmployee: item,
      llmModelId: item.default_llm_model || null,
      initialPrompt: { key: `digital-employee:${item.id}`, value: item.suggested_questions?.[0] ?? '' },
    }));
  } else {
    // Clearing the employee is essential, as currentPartner prefers one over the agent. The model
    // returns to the default even if another had been picked.
    page.store.setState(({ llmModelsTree }) => ({
      selectedDigitalEmployee: null,
      initialPrompt: undefined,
      selectedAgentId: partner.item.id,
      llmModelId: getDefaultModelId(llmModelsTree),
    }));
  }
}

/**
 * Returns a new array. A known employee keeps its place and any fields that the given one lacks,
 * while the given values win; an unknown one goes to the end.
 */
function withEmployee(employees: readonly DigitalEmployee[], employee: DigitalEmployee): DigitalEmployee[] {
  const isSame = ({ id }: DigitalEmployee) => String(id) === String(employee.id);
  if (!employees.some(isSame)) return [...employees, employee];
  return employees.map((entry) => (isSame(entry) ? { ...entry, ...employee } : entry));
}

/** With whom the next new conversation is held. */
export function currentPartner(page: AgentPage): Partner | undefined {
  const { selectedDigitalEmployee } = page.store.getState();
  // An employee without an id doesn't count, and the selected agent is used.
  if (!selectedDigitalEmployee?.id) return currentAgent(page);
  return { type: 'digitalEmployee', item: selectedDigitalEmployee as DigitalEmployee };
}

export function currentAgent({ store }: AgentPage): Partner | undefined {
  const { selectableAgents, selectedAgentId } = store.getState();
  const item = selectableAgents.find(({ id }) => String(id) === String(selectedAgentId));
  // Undefined when the selected id isn't in the list, for instance before the agents are loaded;
  // startConversation does nothing with that.
  return item && { type: 'agent', item };
}
