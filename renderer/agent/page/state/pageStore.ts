import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { ConversationGroup, DigitalEmployeeInfo } from '../../../services/agent';
import type { ModelNode, SelectableAgent } from '../../../services/agent/models';
import type { DigitalEmployee } from '../../../services/agent/people';
import type { PromptTemplate, SkillConfig } from '../../../services/agent/skills';
import type { ConnectorItem } from '../../composer/workModes';
import type { ChatStreamManager } from '../../core/ChatStreamManager';
import { getAIAgentCache, getCurrentConversationId, setAIAgentCache } from '../../core/pageCache';
import type { ConversationItem } from '../../core/userEvents';

type Id = string | number;

/** A list of conversations, as far as it has been read. */
export interface ConversationPages {
  items: ConversationItem[];
  total: number;
  /** The last page read; 0 before the first one. */
  page: number;
  hasMore: boolean;
  isLoading: boolean;
  /** The last reading that was begun: what an earlier one still brings is out of date. */
  load?: object;
}

/** A conversation's rights for tools on this device, as last read. Without an id: those for the next new conversation. */
export interface AccessSnapshot {
  conversationId: string;
  mode: 'default' | 'full';
  version: number;
}

export interface WorkspaceSnapshot {
  conversationId: string;
  path: string;
}

/** What outlives the page, under the names of its cache. */
interface RememberedState {
  selectedConversationId: string | null;
  selectedGroupId: string | null;
  groupList: ConversationGroup[];
  llmModelsTree: ModelNode[];
  llmModelId: Id | null;
  directAgents: SkillConfig[];
  /** Skills and connectors for the next messages. */
  selectedSkillValues: string[];
  selectableAgents: SelectableAgent[];
  selectedAgentId: Id | null;
  selectedDigitalEmployee: DigitalEmployeeInfo | null;
}

export interface PageState extends RememberedState {
  /** Of one group its conversations are shown in place of the chat. */
  view: 'chat' | 'group';
  /** The conversation last opened: it may stand in no list that has been read. */
  openedConversation?: ConversationItem;
  /** By what they hold: "none" the ungrouped ones, "all", or the id of a group. */
  lists: Readonly<Record<string, ConversationPages>>;
  employees: DigitalEmployee[];
  isLoadingEmployees: boolean;
  connectors: ConnectorItem[];
  templates: PromptTemplate[];
  /** The assistants or the models could not be read. */
  hasLostChoices: boolean;
  initialPrompt?: { key: string; value: string };
  access: AccessSnapshot;
  isUpdatingAccess: boolean;
  workspace: WorkspaceSnapshot;
}

export const NO_PAGES: ConversationPages = { items: [], total: 0, page: 0, hasMore: false, isLoading: false };

export interface AgentPage {
  store: StoreApi<PageState>;
  manager: ChatStreamManager;
  /** Under which the page is remembered. */
  cacheKey: string;
  /** A host page's scope: the page then talks to that scope's agent only. */
  scope?: string;
}

export function createAgentPage(cacheKey: string, manager: ChatStreamManager, scope?: string): AgentPage {
  const { conversationList, ...remembered } = (getAIAgentCache(cacheKey) ?? {}) as Partial<RememberedState> & {
    conversationList?: ConversationItem[];
  };
  const store = createStore<PageState>()(() => ({
    selectedGroupId: null,
    groupList: [],
    llmModelsTree: [],
    llmModelId: null,
    directAgents: [],
    selectedSkillValues: [],
    selectableAgents: [],
    selectedAgentId: null,
    selectedDigitalEmployee: null,
    ...remembered,
    // A conversation may have begun or been left while no page showed it.
    selectedConversationId: manager.getSnapshot().conversationId ?? getCurrentConversationId(cacheKey) ?? null,
    view: 'chat',
    lists: { none: { ...NO_PAGES, items: conversationList ?? [] } },
    employees: [],
    isLoadingEmployees: false,
    connectors: [],
    templates: [],
    hasLostChoices: false,
    access: { conversationId: '', mode: 'default', version: 0 },
    isUpdatingAccess: false,
    workspace: { conversationId: '', path: '' },
  }));
  store.subscribe((state) =>
    setAIAgentCache(cacheKey, {
      ...state,
      conversationList: state.lists.none?.items,
      chatConversationId: manager.getSnapshot().conversationId,
    }),
  );
  return { store, manager, cacheKey, scope };
}

/** What was read for another conversation says nothing about the one on show. */
const ofShown = <Snapshot extends { conversationId: string }>(state: PageState, snapshot: Snapshot) =>
  snapshot.conversationId === (state.selectedConversationId ?? '') ? snapshot : undefined;
export const shownAccessMode = (state: PageState) => ofShown(state, state.access)?.mode ?? 'default';
export const shownWorkspace = (state: PageState) => ofShown(state, state.workspace)?.path ?? '';

const PageContext = createContext<AgentPage | null>(null);
export const AgentPageProvider = PageContext;

export function useAgentPage(): AgentPage {
  const page = useContext(PageContext);
  if (!page) throw new Error('This part belongs into the agent page');
  return page;
}

export function usePageState<Value>(select: (state: PageState) => Value): Value {
  return useStore(useAgentPage().store, select);
}
