/*
 * Shows the phone client as a set of tabs, one in front, chosen by the address. Rights decide
 * first which tabs exist; an address that names none of them leads to the first one, or to a
 * notice if there are none. The query of each visited tab is remembered, so that its link leads
 * back to where the user was. Pages receive that query as their place and change it through the
 * same object, whether they are in front or hidden.
 */
import { AppstoreOutlined, ClockCircleOutlined, HistoryOutlined, MessageOutlined } from '@ant-design/icons';
import { type ComponentType, lazy, type ReactNode, Suspense, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, Navigate, useLocation, useNavigate, useParams } from 'react-router';
import type texts from '../../locales/zh/pages/mobile.json';
import { loginRouteFrom, selectIsAuthenticated } from '../../shell/core/auth';
import { desktopBridge } from '../../shell/core/bridge';
import { useOrganisationChange } from '../../shell/core/organisation';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { PageBoundary } from '../../shell/core/pages/PageBoundary';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { SummaryFailed } from '../../shell/core/pages/SummaryFailed';
import { needPermissionSummary, usePermissionSummaryStatus } from '../../shell/core/permissionSummary';
import { useAppStore } from '../../shell/core/store';
import { useDataPortalVisibility, useMayOpen } from '../../shell/core/visibleRoutes';
import { PortalPage } from './portal/PortalPage';
import './mobile.css';

/**
 * These three are fetched when first rendered; the portal page is part of this bundle.
 */
const ChatPage = lazy(() => import('./chat/ChatPage'));
const HistoryPage = lazy(() => import('./history/HistoryPage'));
const AutomationPage = lazy(() => import('./automation/AutomationPage'));

const AGENTS = '/workspace/agent';

type Page = keyof typeof texts.pages;

interface Tab {
  page: Page;
  icon: ReactNode;
  /** Asks for the rights of the page that it is elsewhere; without one for those of the portal. */
  like?: string;
  Content: ComponentType<{ place: Place }>;
  /** What takes long to come stays behind the other pages. */
  stays?: boolean;
}

/**
 * The order matters beyond the bar: the first tab that the user may open is where "/mobile" leads.
 */
const TABS: readonly Tab[] = [
  { page: 'portal', icon: <AppstoreOutlined />, Content: PortalPage, stays: true },
  { page: 'chat', icon: <MessageOutlined />, like: AGENTS, Content: ChatPage, stays: true },
  { page: 'history', icon: <HistoryOutlined />, like: AGENTS, Content: HistoryPage },
  { page: 'automation', icon: <ClockCircleOutlined />, like: `${AGENTS}/automation`, Content: AutomationPage },
];

/** The client on a phone: what the organisation has published, and its agents. */
export default function MobileApp() {
  const isAuthenticated = useAppStore(selectIsAuthenticated);
  const { pathname, search } = useLocation();
  const { page } = useParams();
  const isChangingOrganisation = useOrganisationChange();
  const { visible: hasPortal, checked } = useDataPortalVisibility();
  const rights = usePermissionSummaryStatus();
  const mayOpen = useMayOpen();
  useEffect(() => {
    if (isAuthenticated) needPermissionSummary();
  }, [isAuthenticated]);
  // The returns stand below all hooks, since React needs the same hooks in each render. With a
  // desktop bridge nobody is sent to the login page from here.
  if (!isAuthenticated && !desktopBridge()) return <Navigate to={loginRouteFrom(pathname + search)} replace />;
  if (!checked || isChangingOrganisation) return <LoadingPage />;

  const tabs = TABS.filter(({ like }) => (like ? mayOpen(like) : hasPortal));
  // Undefined for a misspelt page and also for one that the user may not open.
  const shown = tabs.find((tab) => tab.page === page)?.page;
  if (shown) return <Pages shown={shown} tabs={tabs} />;
  // A tab may be missing only because the rights are not known yet. Without this wait, opening
  // "/mobile/history" could be redirected to the portal before they arrive. With no page in the
  // address, the first tab at hand is good enough.
  if (rights === 'unknown' && (page || !tabs.length)) return <LoadingPage />;
  if (tabs[0]) return <Navigate to={`/mobile/${tabs[0].page}`} replace />;
  // Rights that could not be read are told apart from rights that were read and allow nothing.
  return rights === 'failed' ? <SummaryFailed /> : <ResultPage status={403} showHome={false} />;
}

function Pages({ shown, tabs }: { shown: Page; tabs: readonly Tab[] }) {
  const { t } = useTranslation('pages/mobile');
  const { places, placeOf } = usePlaces(shown);
  return (
    <div className="yqt-phone">
      <main>
        {tabs.map(({ page, Content, stays }) => {
          // A page that stays is first mounted when it is visited, as it has no place before that.
          // The others are unmounted on leaving and lose their state, but not their query.
          const place = stays || page === shown ? placeOf(page) : undefined;
          return (
            place && (
              <Kept key={page} isShown={page === shown}>
                <Content place={place} />
              </Kept>
            )
          );
        })}
      </main>
      <nav aria-label={t('daohang')}>
        {tabs.map(({ page, icon }) => (
          <Link
            key={page}
            to={`/mobile/${page}${places[page] ?? ''}`}
            aria-current={page === shown ? 'page' : undefined}
          >
            {icon}
            {t(`pages.${page}`)}
          </Link>
        ))}
      </nav>
    </div>
  );
}

/**
 * A hidden page stays mounted but takes no focus or clicks. Each has its own boundary and
 * fallback, so one that loads or breaks leaves the others alone.
 */
function Kept({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  return (
    <div className="yqt-phone-page" inert={!isShown}>
      <PageBoundary>
        <Suspense fallback={<LoadingPage />}>{children}</Suspense>
      </PageBoundary>
    </div>
  );
}

/** Where a page is: what its address says, also while another page is in front. */
export interface Place {
  query: URLSearchParams;
  /** `step`: the way back leads to where the user is now. */
  go(query: Record<string, string>, options?: { step: boolean }): void;
}

function usePlaces(shown: Page) {
  const { search } = useLocation();
  const navigate = useNavigate();
  const [known, setKnown] = useState<Partial<Record<Page, string>>>({});
  // Setting state while rendering makes React render again at once; the comparison ends that, as
  // the two are equal the next time. An empty query is recorded too, and marks the page as
  // visited.
  if (known[shown] !== search) setKnown({ ...known, [shown]: search });
  const places = { ...known, [shown]: search };
  // A page may call "go" from an older render, after the user has switched tabs; the ref tells
  // which page is in front at that moment.
  const inFront = useRef(shown);
  inFront.current = shown;

  function placeOf(page: Page): Place | undefined {
    const own = places[page];
    if (own === undefined) return undefined;
    return {
      query: new URLSearchParams(own),
      // The given query replaces the old one as a whole, so values to be kept must be passed
      // again. An empty object clears it.
      go(query, { step } = { step: false }) {
        const next = Object.keys(query).length ? `?${new URLSearchParams(query)}` : '';
        // Only the page in front may change the address. A hidden one just updates its remembered
        // query, and "step" has no effect there.
        if (inFront.current === page) void navigate(`/mobile/${page}${next}`, { replace: !step });
        else setKnown((before) => ({ ...before, [page]: next }));
      },
    };
  }
  return { places, placeOf };
}
