/*
 * Builds the side navigation: a search, the groups, the automation tasks, the ungrouped
 * conversations and links to other pages. A search text that isn't blank replaces the sections
 * with matches from all conversations. Lists come from the page store under a key, 'all', 'none'
 * or a group's id, so places that show the same key share what was loaded. When the page has a
 * scope, groups, automation tasks and links are left out. Opening and starting conversations is
 * left to the caller.
 */
import { BulbOutlined, EditOutlined, FolderAddOutlined, ScheduleOutlined, ToolOutlined } from '@ant-design/icons';
import { Button, Empty, Input } from 'antd';
import { type ReactNode, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { AuthWrapper } from '../../../shell/core/guards';
import { useMayOpen } from '../../../shell/core/visibleRoutes';
import { LoadMore } from '../../../shell/ui/list/LoadMore';
import type { ConversationItem } from '../../core/userEvents';
import { PanelButton } from '../../views/SidePanel';
import { loadConversations, loadMoreConversations, loadRemainingConversations } from '../state/conversations';
import { NO_PAGES, useAgentPage, usePageState } from '../state/pageStore';
import { walkRows } from '../walkRows';
import { AutomationList } from './AutomationList';
import { ConversationRow } from './ConversationRow';
import { GroupList } from './GroupList';
import { SearchIcon } from './icons';
import { usePageDialogs } from './pageDialogs';
import { SidebarSection } from './SidebarSection';
import { useFirstPart } from './useFirstPart';
import './sidebar.css';

interface SidebarProps {
  onOpen(conversationId: string): void;
  onNew(): void;
  toggle: ReactNode;
}

/** The pages on which users decide what their agents can do, know, and do by themselves. */
const LINKS = [
  { path: 'automation', icon: <ScheduleOutlined aria-hidden />, label: 'pages/dataApplication:aiAgent.automation' },
  { path: 'skills', icon: <ToolOutlined aria-hidden />, label: 'pages/dataApplication:aiAgent.skillsAndConnectors' },
  { path: 'memories', icon: <BulbOutlined aria-hidden />, label: 'pages/dataApplication:aiAgent.memories' },
] as const;

/** The user's conversations, with their groups, and the automation tasks. */
export function Sidebar({ onOpen, onNew, toggle }: SidebarProps) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const dialogs = usePageDialogs();
  const navigate = useNavigate();
  const mayOpen = useMayOpen();
  const searchButton = useRef<HTMLButtonElement>(null);
  // Undefined means that the search field is closed, '' that it is open and empty. The sections
  // stay in view in both cases, and also while only spaces are typed.
  const [search, setSearch] = useState<string>();
  // A new conversation is the chat view with nothing selected; it has no id yet.
  const isNew = usePageState((state) => state.view === 'chat' && !state.selectedConversationId);
  return (
    <nav
      className="chat-sdk-sidebar"
      aria-label={t('aiAgent.conversations')}
      onKeyDown={(event) => {
        // A row held by keyboard is marked as pressed by the drag library. The arrow keys then
        // move the group, so they must not also walk the focus to another row.
        const isDragging = (event.target as Element).ariaPressed === 'true';
        if (!isDragging) walkRows(event, '.chat-sdk-row-main');
      }}
    >
      <header className="chat-sdk-sidebar-head">
        {toggle}
        <h2>{t('aiAgent.conversations')}</h2>
        <button
          ref={searchButton}
          type="button"
          className="chat-sdk-icon-button"
          title={t('aiAgent.searchConversations')}
          aria-label={t('aiAgent.searchConversations')}
          aria-expanded={search !== undefined}
          onClick={() => setSearch(search === undefined ? '' : undefined)}
        >
          <SearchIcon />
        </button>
        <button
          type="button"
          className="chat-sdk-icon-button"
          title={t('aiAgent.newConversation')}
          aria-label={t('aiAgent.newConversation')}
          aria-current={isNew || undefined}
          onClick={onNew}
        >
          <EditOutlined />
        </button>
      </header>
      {search !== undefined && (
        <Input
          allowClear
          autoFocus
          className="chat-sdk-sidebar-search"
          value={search}
          placeholder={t('aiAgent.searchConversations')}
          onChange={({ target }) => setSearch(target.value)}
          onKeyDown={({ key, nativeEvent }) => {
            // During input with an IME, Escape cancels the composition and must not close the
            // search too.
            if (key !== 'Escape' || nativeEvent.isComposing) return;
            setSearch(undefined);
            // The focused field is about to vanish, which would leave the keyboard user without a
            // place, so focus goes back to the button that opened it.
            searchButton.current?.focus();
          }}
        />
      )}
      <div className="chat-sdk-sidebar-lists">
        {search?.trim() ? (
          <FoundConversations search={search.trim()} onOpen={onOpen} />
        ) : (
          <>
            {!page.scope && (
              <SidebarSection
                name="groups"
                title={t('aiAgent.groups')}
                action={
                  <PanelButton
                    label={t('aiAgent.createGroup')}
                    icon={<FolderAddOutlined />}
                    onClick={() => dialogs.createGroup()}
                  />
                }
              >
                <GroupList />
              </SidebarSection>
            )}
            {!page.scope && (
              <AuthWrapper permission="m_ai_task">
                <AutomationList onOpen={onOpen} />
              </AuthWrapper>
            )}
            <SidebarSection name="recent" title={t('aiAgent.recent')}>
              <ConversationList list="none" onOpen={onOpen} />
            </SidebarSection>
          </>
        )}
      </div>
      {!page.scope && (
        <footer className="chat-sdk-sidebar-foot">
          {LINKS.filter(({ path }) => mayOpen(`/workspace/agent/${path}`)).map(({ path, icon, label }) => (
            <button key={path} type="button" onClick={() => void navigate(`/workspace/agent/${path}`)}>
              {icon}
              {t(label)}
            </button>
          ))}
        </footer>
      )}
    </nav>
  );
}

interface ConversationListProps {
  /** "none" for the ungrouped ones, or the id of a group. */
  list: string;
  showsTime?: boolean;
  onOpen(conversationId: string): void;
}

/**
 * Shows one list of the store. When it is empty and idle, the number of pages read tells two cases
 * apart: from 1 up the server answered with nothing, while 0 means that the reading failed, so a
 * button for another try appears.
 */
export function ConversationList({ list, showsTime, onOpen }: ConversationListProps) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  // The list's page number is renamed to read, because page is already the page object here.
  const { items, hasMore, isLoading, load, page: read } = usePageState((state) => state.lists[list] ?? NO_PAGES);
  return (
    <>
      <ConversationRows conversations={items} onOpen={onOpen} showsTime={showsTime} />
      {load && !isLoading && !items.length && (
        <p className="chat-sdk-sidebar-note">
          {read > 0 ? (
            t('aiAgent.noConversations')
          ) : (
            <>
              {t('common:jiazaishibai')}{' '}
              <Button type="link" size="small" onClick={() => void loadConversations(page, list)}>
                {t('common:chongshi')}
              </Button>
            </>
          )}
        </p>
      )}
      <LoadMore
        loaded={items.length}
        hasMore={hasMore}
        isLoading={isLoading}
        onLoad={() => loadMoreConversations(page, list)}
      />
    </>
  );
}

/**
 * All but the conversations is handed on to the rows unchanged.
 */
interface ConversationRowsProps extends Omit<ConversationListProps, 'list'> {
  conversations: readonly ConversationItem[];
}

function ConversationRows({ conversations, ...row }: ConversationRowsProps) {
  // Null outside the chat view, so no conversation is marked while a group is open. Read once here
  // rather than in each row, which then gets a plain boolean.
  const activeId = usePageState((state) => (state.view === 'chat' ? state.selectedConversationId : null));
  return (
    <ul className="chat-sdk-rows">
      {conversations.map((conversation) => (
        <ConversationRow
          key={conversation.id}
          conversation={conversation}
          isActive={String(conversation.id) === activeId}
          {...row}
        />
      ))}
    </ul>
  );
}

/** Among all conversations, also those in groups. */
function FoundConversations({ search, onOpen }: { search: string; onOpen(conversationId: string): void }) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  // The same list as in the drawer for several conversations, so what is read here is there as
  // well.
  const { items, hasMore, page: read } = usePageState((state) => state.lists.all ?? NO_PAGES);
  // Filtering a long list may lag behind the typing; the field itself stays responsive.
  const wanted = useDeferredValue(search.toLowerCase());
  // Raising it runs the effect below again, which is how the user asks for another try.
  const [attempt, setAttempt] = useState(1);
  // True from the start, as the effect runs after the first render, which would otherwise claim
  // that nothing was found.
  const [isReading, setReading] = useState(true);
  // The server has no search: what isn't read yet is read while the user looks at what was found.
  useEffect(() => {
    // Ends the reading when the search is closed or another attempt begins, so pages aren't
    // fetched for nobody.
    const left = new AbortController();
    const readAll = async () => {
      setReading(true);
      // The first attempt starts anew to get a fresh list. Later ones keep what they have: if the
      // fourth page failed, attempt 2 goes on after the third. Only when no page was read at all
      // do they start from the beginning.
      if (attempt === 1 || !page.store.getState().lists.all?.page) await loadConversations(page, 'all');
      await loadRemainingConversations(page, 'all', left.signal);
      // A run that was ended must not report the end of reading, since its successor may have just
      // begun.
      if (!left.signal.aborted) setReading(false);
    };
    void readAll();
    return () => left.abort();
  }, [page, attempt]);

  // Matches anywhere in the title, whatever the case: "q3" finds "Report Q3". The search text was
  // put in lower case above.
  const found = useMemo(() => items.filter(({ title }) => title.toLowerCase().includes(wanted)), [items, wanted]);
  const { part, hasMore: isCut, showMore } = useFirstPart(found, wanted);
  // Reading may stop early through a failure. Then hasMore is still set, or no page was read at
  // all, and in both cases the absence of matches proves nothing yet.
  const isIncomplete = isReading || hasMore || !read;
  if (!found.length && !isIncomplete) {
    return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('aiAgent.nothingFound')} />;
  }
  // Loading more first reveals matches that are held back. When there are none, it starts another
  // attempt at reading the rest, which matters after a failure.
  return (
    <>
      <ConversationRows conversations={part} onOpen={onOpen} />
      <LoadMore
        loaded={part.length}
        hasMore={isCut || isIncomplete}
        isLoading={!isCut && isReading}
        onLoad={() => (isCut ? showMore() : setAttempt(attempt + 1))}
      />
    </>
  );
}
