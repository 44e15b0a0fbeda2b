/*
 * Frames a section of routes with tabs taken from the menu around the current address. Choosing a
 * tab navigates to its key, and the matching child route draws in the outlet below. The chosen tab
 * is not kept in state: it follows from the pathname.
 */
import { useTranslation } from 'react-i18next';
import { Outlet, useLocation, useNavigate, useParams } from 'react-router';
import type { TextKey } from '../../../locales/texts';
import { PageContainer } from './PageContainer';
import { PageTabs } from './PageTabs';
import { usePublishPendingCount } from './PublishPendingCount';
import { useSectionMenu } from './useSectionMenu';

/** A page whose child routes are its tabs. */
export function TabLayout({ title }: { title?: TextKey<'router'> }) {
  const { t } = useTranslation('router');
  const { tabMenus, selectedMenuLabel } = useSectionMenu();
  const { count } = usePublishPendingCount();
  const { pathname } = useLocation();
  const navigate = useNavigate();
  // The joined values key the page below: when a parameter goes from 5 to 6, it mounts anew and
  // keeps no state.
  const parameters = Object.values(useParams()).filter(Boolean).join('-');
  const heading = title ? t(title) : selectedMenuLabel;
  const items = tabMenus.map((item) => {
    // With a count of 0 labels stay plain; with 3 the pending tab gets "(3)".
    if (count <= 0 || !item.key.includes('pending')) return item;
    const label = (
      <>
        {item.label} <span className="yqt-tab-count">({count})</span>
      </>
    );
    return { ...item, label };
  });
  return (
    <PageContainer title={heading} contentStyle={{ background: 'none' }}>
      <div className="yqt-tab-layout">
        <PageTabs
          items={items}
          activeKey={pathname}
          onChange={(key) => void navigate(key)}
          ariaLabel={typeof heading === 'string' ? heading : undefined}
        />
        <div className="yqt-tab-page" key={parameters}>
          <Outlet />
        </div>
      </div>
    </PageContainer>
  );
}
