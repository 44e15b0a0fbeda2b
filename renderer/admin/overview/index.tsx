/*
 * Draws the console's landing page from a single loaded value. The granted modules become access
 * flags, loadOverview fetches what those flags allow, and a skeleton stands in until the value is
 * there. A part that could not be read shows within the page, as a dash on its card or as a retry
 * block, and both retry blocks reload the whole overview. Things to do become links only where the
 * tree of visible routes has their page.
 */
import {
  ApiOutlined,
  BookOutlined,
  CheckCircleOutlined,
  RightOutlined,
  TeamOutlined,
  UserOutlined,
} from '@ant-design/icons';
import { Button, Empty, Skeleton } from 'antd';
import { memo, type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import type { AppRoute } from '../../shell/core/routes';
import { useVisibleRouters } from '../../shell/core/visibleRoutes';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../shell/ui/list/formatTime';
import { StatusDot } from '../../shell/ui/list/StatusTag';
import { PageContainer } from '../../shell/ui/page/PageContainer';
import { auditText } from '../records/audit-log/definitions';
import { loadOverview, type Overview, type OverviewAccess } from './loadOverview';
import './overview.css';

/**
 * The type is taken from the card keys of Overview, so a new card without an icon here does not
 * compile.
 */
const ICONS: Record<Overview['cards'][number]['key'], ReactNode> = {
  people: <UserOutlined />,
  roles: <TeamOutlined />,
  knowledge: <BookOutlined />,
  models: <ApiOutlined />,
};

/** The first page of the organisation's console: figures, what is to be done, and what was done last. */
function SystemOverview() {
  // Keys without a prefix, such as 'title', are read from the first namespace; the others have to
  // be named, as in 'common:jiazaishibai'.
  const { t } = useTranslation(['pages/systemOverview', 'pages/auditLog', 'common']);
  const { hasModule, moduleIds } = useFeaturePermission();
  const { visibleRouters } = useVisibleRouters();
  const access = useMemo<OverviewAccess>(() => {
    const flags = {
      users: hasModule('m_user'),
      roles: hasModule('m_role'),
      knowledge: hasModule('m_ai_knowledge'),
      models: hasModule('m_ai_llm'),
      publish: hasModule('m_publish'),
      audit: hasModule('m_log'),
    };
    // The flags are gathered first, so this one is computed from them alone. A single granted
    // module makes it true; with none, loadOverview answers with empty lists and sends no request.
    return { ...flags, canViewOverview: Object.values(flags).some(Boolean) };
  }, [hasModule]);
  // The module ids are joined into one string, so equal ids give an equal first argument on each
  // render, which a new array would not.
  const { value: overview, reload } = useLoaded(moduleIds.join(), () => loadOverview(access));
  // The query is cut off because hasPage compares whole addresses: '/settings/users?yqt_type=0' is
  // looked up as '/settings/users'.
  const isThere = (path: string) => hasPage(visibleRouters, path.split('?')[0] ?? '');

  return (
    <PageContainer title={t('title')}>
      {overview ? (
        <div className="yqt-overview">
          <div className="yqt-overview-cards">
            {overview.cards.map(({ key, value, path }) => (
              <Link key={key} to={path} className="yqt-overview-card">
                {ICONS[key]}
                <span>{t(`cards.${key}`)}</span>
                <b>{value?.toLocaleString() ?? '-'}</b>
              </Link>
            ))}
          </div>
          <section>
            <h2>{t('todo')}</h2>
            {overview.todos.length === 0 && (
              <p className="yqt-overview-done">
                <CheckCircleOutlined /> {t('nothingToDo')}
              </p>
            )}
            {overview.todos.some(({ value }) => value === undefined) && (
              <LoadFailed title={t('common:jiazaishibai')} onRetry={reload} />
            )}
            {overview.todos.map(({ key, value, path }) => {
              // The retry block above already stands for figures that were not read, and a
              // sentence without its number would say nothing.
              if (value === undefined) return null;
              const text = t(`todos.${key}`, { count: value });
              // The right to a module does not prove that the user has the page, so without one
              // the text stays and only the link goes.
              return isThere(path) ? (
                <Link key={key} to={path} className="yqt-overview-todo">
                  {text} <RightOutlined />
                </Link>
              ) : (
                <p key={key} className="yqt-overview-todo">
                  {text}
                </p>
              );
            })}
          </section>
          {access.audit && (
            <section>
              <h2>
                {t('latest')}
                <Link to="/settings/audit-log">
                  <Button type="link" size="small" tabIndex={-1}>
                    {t('all')}
                  </Button>
                </Link>
              </h2>
              {overview.audits?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} />}
              {!overview.audits && <LoadFailed title={t('common:jiazaishibai')} onRetry={reload} />}
              {overview.audits?.map((entry) => (
                <p key={`${entry.create_time} ${entry.username}`} className="yqt-overview-audit">
                  <StatusDot type={entry.result === 'success' ? 'success' : 'error'}>{entry.username}</StatusDot>
                  <span>
                    {auditText(t, 'actions', entry.action)} · {auditText(t, 'modules', entry.module_path)}
                  </span>
                  <span>{entry.note}</span>
                  <time>{formatTime(entry.create_time)}</time>
                </p>
              ))}
            </section>
          )}
        </div>
      ) : (
        <Skeleton active />
      )}
    </PageContainer>
  );
}
export default memo(SystemOverview);

/** Whether the user has a page at this address. */
function hasPage(routes: readonly AppRoute[], address: string, parent = ''): boolean {
  // Children are searched even where the route's own address is no beginning of the wanted one,
  // since a child may carry an absolute path. A missing path or child list counts as empty.
  return routes.some(({ path = '', children = [] }) => {
    // An absolute path stands as it is, an empty one takes the parent's address, and a relative
    // one is appended: 'users' below '/settings' gives '/settings/users'. At the top the parent is
    // empty, so 'users' gives '/users'.
    const own = path.startsWith('/') || !path ? path || parent : `${parent}/${path}`;
    return own === address || hasPage(children, address, own);
  });
}
