/*
 * Holds the agent page together: it builds one page object for the cache key, chat manager and
 * scope, and hands its store down through a provider. The body reads that store, loads the
 * choices, groups and conversations on mount, and passes the results to the chat panel as props.
 * Choices made in the panel go back into the store, which draws the body again. Opening and
 * starting conversations run through two callbacks, open and start, shared by the sidebar, the
 * group view, the header and requests from elsewhere.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DigitalEmployee } from '../../services/agent/people';
import { hasRoomBeside } from '../../shell/core/clientLayout';
import { onBackOnline } from '../../shell/core/networkStatus';
import { getDigitalEmployeeDisplayName } from '../../shell/ui/DigitalEmployeeAvatar';
import { ChatPanelInner } from '../chat/ChatPanelInner';
import { useChatContext } from '../core/ChatProvider';
import { setCurrentConversationId } from '../core/pageCache';
import { useRequests } from '../requests';
import { EmployeeAvatar } from './AgentPicker';
import { ComposerFooter } from './ComposerFooter';
import { Greeting } from './Greeting';
import { GroupView } from './GroupView';
import { PageHeader } from './PageHeader';
import { PageDialogsProvider } from './sidebar/pageDialogs';
import { Sidebar } from './sidebar/Sidebar';
import { SidebarToggle } from './sidebar/SidebarToggle';
import { readAccess } from './state/access';
import {
  completeSend,
  currentAgent,
  loadChoices,
  type Partner,
  startConversation,
  workModeGroups,
} from './state/choices';
import {
  beginConversation,
  findConversation,
  itemOf,
  leaveConversation,
  prepareNewConversation,
  refreshConversations,
} from './state/conversations';
import { loadGroups } from './state/groups';
import { AgentPageProvider, createAgentPage, shownWorkspace, useAgentPage, usePageState } from './state/pageStore';
import { useRefreshAfterRuns, useUserEvents } from './state/useUserEvents';
import { readWorkspace } from './state/workspace';
import './agentPage.css';

interface AIAgentInnerProps {
  cacheKey: string;
  defaultCollapsed: boolean;
  scope?: string;
}

export function AIAgentInner({ cacheKey, defaultCollapsed, scope }: AIAgentInnerProps) {
  const { manager } = useChatContext();
  // The page object holds the store, so a change of key, manager or scope begins with a fresh one.
  // While all three stay the same, it must keep its identity, because the effects and callbacks
  // below depend on it.
  const page = useMemo(() => createAgentPage(cacheKey, manager, scope), [cacheKey, manager, scope]);
  return (
    <AgentPageProvider value={page}>
      <PageDialogsProvider>
        <PageBody defaultCollapsed={defaultCollapsed} />
      </PageDialogsProvider>
    </AgentPageProvider>
  );
}

function PageBody({ defaultCollapsed }: { defaultCollapsed: boolean }) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const { store, cacheKey } = page;
  const conversationId = usePageState((state) => state.selectedConversationId);
  const view = usePageState((state) => state.view);
  const templates = usePageState((state) => state.templates);
  const models = usePageState((state) => state.llmModelsTree);
  const modelId = usePageState((state) => state.llmModelId);
  const hasLostChoices = usePageState((state) => state.hasLostChoices);
  const employee = usePageState((state) => state.selectedDigitalEmployee);
  const agentId = usePageState((state) => state.selectedAgentId);
  const skills = usePageState((state) => state.directAgents);
  const connectors = usePageState((state) => state.connectors);
  const modes = usePageState((state) => state.selectedSkillValues);
  const initialPrompt = usePageState((state) => state.initialPrompt);
  const workspacePath = usePageState(shownWorkspace);
  /** The list of conversations lies over the conversation, and closes by itself. */
  const [isOverlaid] = useState(() => defaultCollapsed || !hasRoomBeside());
  // Follows isOverlaid at the first draw only. Later changes come from the toggle, and from open
  // and start when the list lies over the conversation.
  const [isSidebarOpen, setSidebarOpen] = useState(!isOverlaid);
  // True once the user has pressed the toggle. The button is then drawn anew in its other place,
  // sidebar or header, and must take the focus there to keep the keyboard user on it.
  const [hasToggled, setToggled] = useState(false);
  /** How often the user has asked for the conversation that is open already. */
  const [reopened, setReopened] = useState(0);
  useUserEvents();
  // A conversation then has a new time, and often a new name.
  useRefreshAfterRuns(() => {
    // Read when the run ends, not when the component was drawn, so that the group now on show is
    // the one refreshed.
    const { view, selectedGroupId } = store.getState();
    void refreshConversations(page, 'none');
    if (view === 'group' && selectedGroupId) void refreshConversations(page, selectedGroupId);
  });

  useEffect(() => {
    // On mount the refresh names the list 'none'; after the network returns it names no list at
    // all. The choices and groups are read anew in both cases.
    const read = (onlyList?: string) => {
      void loadChoices(page);
      void loadGroups(page);
      void refreshConversations(page, onlyList);
    };
    read('none');
    // A conversation that is selected already must not be replaced by an empty new one.
    if (!page.store.getState().selectedConversationId) prepareNewConversation(page);
    return onBackOnline(() => read());
  }, [page]);

  useEffect(() => {
    // Runs before the check for an empty id, so that leaving a conversation is remembered too, not
    // just entering one.
    setCurrentConversationId(cacheKey, conversationId);
    if (!conversationId) return;
    // A new conversation brings what was chosen for it.
    const { access, workspace } = store.getState();
    // The store notes to which conversation its access mode belongs. If that is the selected one,
    // reading again is needless and could overwrite what was just chosen; the workspace below
    // follows the same rule.
    if (access.conversationId !== conversationId) void readAccess(page, conversationId);
    if (workspace.conversationId !== conversationId) void readWorkspace(page, conversationId);
  }, [page, store, cacheKey, conversationId]);

  /** The conversation takes the focus, not the button that brings the list back. */
  const closeSidebar = useCallback(() => {
    // Clears the request for focus, so that the toggle appearing in the header does not take it.
    setToggled(false);
    setSidebarOpen(false);
  }, []);
  const open = useCallback(
    (id: string) => {
      // Taken from the store at the time of the click, so the callback need not change with each
      // selection.
      const { selectedConversationId, view } = store.getState();
      // Selecting the same id changes no prop of the chat panel, so a counter tells it of the
      // wish. Coming back from the group view to the same conversation does not count: there the
      // change of view is enough.
      if (selectedConversationId === id && view === 'chat') setReopened((times) => times + 1);
      // A conversation that is not in the store yields an empty object, so group and employee
      // become null. The employee is filled in once the panel has loaded the record.
      const { digitalEmployee, groupId } = findConversation(store.getState(), id) ?? {};
      // Set in one step, so that no draw sees the new conversation with the group or employee of
      // the former one.
      store.setState({
        selectedConversationId: id,
        selectedGroupId: groupId ? String(groupId) : null,
        selectedDigitalEmployee: digitalEmployee ?? null,
        view: 'chat',
      });
      if (isOverlaid) closeSidebar();
    },
    [page, store, isOverlaid, closeSidebar],
  );
  const start = useCallback(
    (partner: Partner | undefined = currentAgent(page), options?: { clearGroup: boolean }) => {
      // With no conversation selected, a new one is on show already and the id stays empty. The
      // counter then makes the panel notice the request.
      if (!store.getState().selectedConversationId) setReopened((times) => times + 1);
      // A missing partner, also an explicit undefined from the group view, is replaced by the
      // current agent. Only if there is none either is the conversation left without a partner.
      if (partner) startConversation(page, partner, options);
      else leaveConversation(page, options);
      if (isOverlaid) closeSidebar();
    },
    [page, store, isOverlaid, closeSidebar],
  );
  useRequests({ isOn: !defaultCollapsed, open, start });

  const workModes = useMemo(
    () =>
      workModeGroups(
        { directAgents: skills, connectors },
        { skills: t('aiAgent.skills'), connectors: t('aiAgent.connectors') },
      ),
    [skills, connectors, t],
  );
  // The text of a question is also its id: 'Sales today?' gives { id: 'Sales today?', title:
  // 'Sales today?' }. An employee without questions gives an empty list, which still takes the
  // place of the templates.
  const questions = useMemo(
    () => ((employee as DigitalEmployee | null)?.suggested_questions ?? []).map((title) => ({ id: title, title })),
    [employee],
  );
  // One element with two places: inside the sidebar while that is open, otherwise in the page
  // header.
  const toggle = (
    <SidebarToggle
      isOpen={isSidebarOpen}
      takesFocus={hasToggled}
      onToggle={() => {
        setToggled(true);
        setSidebarOpen(!isSidebarOpen);
      }}
    />
  );
  // The chat panel is hidden, not removed, behind the group view, so its state outlives a visit
  // there. An employee's id goes before the agent's, and retrying the models is offered only after
  // choices were lost.
  return (
    <div className={`chat-sdk-page ${isOverlaid ? 'beside' : ''}`}>
      {isSidebarOpen && <Sidebar onOpen={open} onNew={() => start()} toggle={toggle} />}
      {view === 'group' && <GroupView onOpen={open} onNew={() => start(undefined, { clearGroup: false })} />}
      <div className="chat-sdk-page-chat" hidden={view === 'group'}>
        <ChatPanelInner
          externalConversationId={conversationId}
          conversationRevision={reopened}
          onConversationBegun={() => beginConversation(page)}
          onConversationLoaded={(record) => {
            // The loaded record has the last word on the employee: one without an employee clears
            // the selection that open has made.
            const openedConversation = itemOf(page, record);
            const { digitalEmployee = null } = openedConversation;
            store.setState({ openedConversation, selectedDigitalEmployee: digitalEmployee });
          }}
          agentId={employee?.id ?? agentId}
          agentName={employee ? getDigitalEmployeeDisplayName(employee) : undefined}
          digitalEmployeeId={employee?.id}
          scope={page.scope}
          completeSend={(body) => completeSend(page, body)}
          workspacePath={workspacePath}
          models={models}
          onModelsRetry={hasLostChoices ? () => void loadChoices(page) : undefined}
          llmModelId={modelId}
          onModelChange={(llmModelId) => store.setState({ llmModelId })}
          workModeOptions={workModes}
          workModeValue={modes}
          onWorkModeChange={(selectedSkillValues) => store.setState({ selectedSkillValues })}
          templates={employee ? questions : templates}
          initialPrompt={initialPrompt}
          agentAvatar={employee && <EmployeeAvatar employee={employee} compact />}
          header={
            <PageHeader
              sidebarToggle={!isSidebarOpen && toggle}
              onStart={start}
              onNew={isSidebarOpen ? undefined : () => start()}
            />
          }
          greeting={<Greeting />}
          composerFooter={<ComposerFooter />}
        />
      </div>
    </div>
  );
}
