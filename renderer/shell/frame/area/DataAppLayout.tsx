/*
 * Lays out a section: AreaMenu at the left, the routed page in the middle, the assistant beside
 * it. useMenus supplies both the entries of the menu and the list from which AreaPage picks the
 * page to lead on to. Pages inside can hide the assistant's button or set its scope through
 * AIAssistantContext. Nothing but a loading page shows until the state of the permissions is
 * known.
 */
import { lazy, memo, Suspense, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Outlet, useLocation } from 'react-router';
import { desktopBridge } from '../../core/bridge';
import { useEmbedLayoutOptions } from '../../core/embedLayout';
import { useFeaturePermission } from '../../core/featurePermissions';
import { getFirstNavigableMenuKey, getRoutePrefix } from '../../core/menus';
import { LoadingPage } from '../../core/pages/LoadingPage';
import { RedirectPage } from '../../core/pages/RedirectPage';
import { ResultPage } from '../../core/pages/ResultPage';
import { SummaryFailed } from '../../core/pages/SummaryFailed';
import { usePermissionSummaryStatus } from '../../core/permissionSummary';
import { AIAssistantContext } from '../../ui/AIAssistantContext';
import { useRoomForPage } from '../../ui/hooks/useRoomForPage';
import { AiNavIcon } from '../desktop/sidebar/navIcons';
import { AreaMenu } from './AreaMenu';
import { useMenus } from './useMenus';
import './area.css';

/**
 * The agent's code is fetched when this first renders, which is after the assistant has been
 * opened for the first time.
 */
const RightContent = lazy(async () => ({ default: (await import('../../../agent')).RightContent }));

/** Around the pages of a section that is one entry of the sidebar: its menu at the left, the assistant at the right. */
function DataAppLayout() {
  const { t } = useTranslation('components/layout');
  const { handleMenuClick, ...menu } = useMenus();
  const section = getRoutePrefix(useLocation().pathname);
  const { hasModule } = useFeaturePermission();
  const status = usePermissionSummaryStatus();
  const isBare = useEmbedLayoutOptions().hideSidebar && !desktopBridge(); // embedded in a page of others
  const [showAIButton, setShowAIButton] = useState(true);
  const [scope, setScope] = useState<string | null>(null);
  const [isAssistantOpen, setAssistantOpen] = useState<boolean>(); // undefined: nobody has needed its code yet
  useRoomForPage();
  // Memoised so that the pages reading the context render again only when one of the two values
  // changes.
  const assistant = useMemo(() => ({ showAIButton, setShowAIButton, scope, setScope }), [showAIButton, scope]);
  // Without this wait AreaPage could find no entry yet and show a 403 to a user who has rights. It
  // stands below the hooks, which must run on each render.
  if (status === 'unknown') return <LoadingPage />;
  const hasAssistant = showAIButton && hasModule('m_ai_agent');
  // isAssistantOpen is kept while a page hides the button, so an open assistant comes back once
  // the button does.
  const isVisible = Boolean(isAssistantOpen && hasAssistant);
  const button = hasAssistant && (
    <button type="button" aria-expanded={isVisible} onClick={() => setAssistantOpen(!isVisible)}>
      <span className="yqt-area-icon" aria-hidden="true">
        <AiNavIcon />
      </span>
      <span>{t('zhushou')}</span>
    </button>
  );
  // Once opened, RightContent stays mounted and is merely told to be invisible, so closing it
  // doesn't throw away its state.
  return (
    <AIAssistantContext value={assistant}>
      <div className="yqt-area">
        {!isBare && menu.menus.length > 0 && (
          <AreaMenu key={section} {...menu} section={section} onSelect={handleMenuClick} foot={button} />
        )}
        <div className="yqt-area-main">
          <div className="yqt-area-page">
            <AreaPage menus={menu.menus} hasOwnPage={Boolean(menu.subRouter?.children?.some(({ index }) => index))} />
          </div>
          {isAssistantOpen !== undefined && (
            <Suspense>
              <RightContent visible={isVisible} />
            </Suspense>
          )}
        </div>
      </div>
    </AIAssistantContext>
  );
}

interface AreaPageProps extends Pick<ReturnType<typeof useMenus>, 'menus'> {
  /**
   * True when the section has an index route, which then shows at the bare address instead of a
   * redirect.
   */
  hasOwnPage: boolean;
}

/** The address of the section itself leads on to the first page there that the user may see. */
function AreaPage({ menus, hasOwnPage }: AreaPageProps) {
  const { pathname } = useLocation();
  const status = usePermissionSummaryStatus();
  // "/data/" is treated like "/data". Deeper addresses go to the outlet unchanged, also when the
  // user may not see them.
  if (hasOwnPage || pathname.replace(/\/$/, '') !== getRoutePrefix(pathname)) return <Outlet />;
  const first = getFirstNavigableMenuKey(menus);
  if (first) return <RedirectPage to={first} />;
  // An empty menu is a refusal only if the rights could be read; after a failed read it proves
  // nothing.
  return status === 'failed' ? <SummaryFailed /> : <ResultPage status={403} />;
}

export default memo(DataAppLayout);
