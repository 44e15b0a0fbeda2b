/*
 * Wraps the routed page in Ant Design's configuration, its App context and the feedback holder,
 * which must stay outside the outlet for pages to reach them. The content area scrolls by itself,
 * and LoadingPage stands in while a page suspends.
 */
import { App, ConfigProvider, Layout } from 'antd';
import { Suspense } from 'react';
import { Outlet } from 'react-router';
import { LoadingPage } from '../core/pages/LoadingPage';
import { ContextHolderProvier } from '../ui/feedback/ContextHolderProvier';
import { usePermissionSummaryRefresh } from './usePermissionSummaryRefresh';

/** Around the pages that are shown without the frame: no header, no sidebar, no menus. */
export function StandaloneLayout() {
  usePermissionSummaryRefresh();
  return (
    <ConfigProvider>
      <App>
        <ContextHolderProvier>
          <Layout style={{ height: '100%' }}>
            <Layout.Content style={{ minHeight: 0, overflow: 'auto' }}>
              <Suspense fallback={<LoadingPage />}>
                <Outlet />
              </Suspense>
            </Layout.Content>
          </Layout>
        </ContextHolderProvier>
      </App>
    </ConfigProvider>
  );
}
