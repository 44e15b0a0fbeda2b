/*
 * Shows the key figures of the server as cards, with the latest operations below them.
 * `readFigures` gathers everything in one go and turns each answer into a number or leaves it
 * undefined, and the component formats what it got. The visible routes decide separately which
 * cards appear and which of them are links, so a card can show without a figure, and a figure can
 * be read without its card showing.
 */
import { ApartmentOutlined, AppstoreOutlined, AuditOutlined, RobotOutlined, UserOutlined } from '@ant-design/icons';
import { Button, Empty } from 'antd';
import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { getServerOrganisations } from '../../services/admin_orgList';
import { getAccountList } from '../../services/admin_userManage';
import { getAgentConfigs, getOperations } from '../../services/serverConsole';
import { useVisibleRouters } from '../../shell/core/visibleRoutes';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { PageContainer } from '../../shell/ui/page/PageContainer';
import { readApps } from './apps';
import { CONSOLE } from './frame/consoleTabs';
import { inConsole } from './frame/inConsole';
import { actionText, operationTime, typeText } from './operations/operation';
import '../overview/overview.css';

/**
 * The operations listed under the cards: the first page, ten entries at most.
 */
const LATEST = { p: 1, count: 10 };

/** What could be read; a service that is down leaves its figure out. */
async function readFigures() {
  // Turns a failed request into undefined. Without it, one failure would reject the whole
  // `Promise.all` and no figure would show. The comma in `<Answer,>` tells the TSX parser that
  // this is a type parameter and not an element.
  const known = <Answer,>(request: Promise<Answer>) => request.catch(() => undefined);
  const [organisations, accounts, appList, logs, agents] = await Promise.all([
    known(getServerOrganisations()),
    known(getAccountList<{ count: number }>({ p: 1, count: 1 })),
    known(readApps()),
    known(getOperations(LATEST)),
    known(getAgentConfigs()),
  ]);
  // The optional chaining keeps "not read" apart from "none": a failed request stays undefined, an
  // empty list gives 0. An agent without `is_active` counts as active, the same as in the table of
  // agents.
  return {
    organizationsTotal: organisations?.length,
    accountsTotal: accounts?.count,
    installedApps: appList?.filter(({ installed }) => installed).length,
    appList,
    logs: logs?.results,
    activeAgents: agents?.filter(({ is_active = true }) => is_active).length,
  };
}

/**
 * One figure on the page. `value` is already text, since it can be a dash or a pair of numbers.
 */
interface Card {
  key: string;
  icon: ReactNode;
  title: string;
  value: string;
  desc: string;
  path: string;
  /** Without its page the card is left out. */
  requiresRoute?: boolean;
}

/**
 * Only a figure that is missing becomes a dash. Zero shows as "0", and larger numbers are grouped
 * as the locale does it, such as 1234 as "1,234" in American English.
 */
const numberText = (value: number | undefined) => value?.toLocaleString() ?? '-';

/** The first page of the server's console: its figures, and what was done there last. */
function AdministeredManage() {
  const { t } = useTranslation(['pages/administeredManage', 'common']);
  const { visibleRouters } = useVisibleRouters();
  const { value: figures, loading, reload } = useLoaded('server', readFigures);
  const pages = visibleRouters.find(({ path }) => path === CONSOLE)?.children ?? [];
  // Compares full paths: a route with the path `user-manage` matches `/admin/user-manage`. The
  // index route has no path of its own and so matches none of the cards.
  const hasRoute = (path: string) => pages.some((page) => `${CONSOLE}/${page.path}` === path);
  // Before the first answer there are no figures, and the empty object leaves all of them
  // undefined: the cards show dashes, and the list below shows neither entries nor the sign for an
  // empty one.
  const { organizationsTotal, accountsTotal, installedApps, appList, logs, activeAgents } = figures ?? {};
  const agentPage = `${CONSOLE}/agent-manage`;

  // Built on every render, so titles follow the language and figures follow a refresh.
  // `requiresRoute` is set for organisations, applications and agents; the cards for users and the
  // audit log show even when their pages aren't visible.
  const cards: Card[] = [
    {
      ...{ key: 'organizations', icon: <ApartmentOutlined />, requiresRoute: true },
      title: t('dashboard.organizations'),
      value: numberText(organizationsTotal),
      desc: t('dashboard.organizationsDesc'),
      path: `${CONSOLE}/organization-manage`,
    },
    {
      ...{ key: 'users', icon: <UserOutlined /> },
      title: t('dashboard.users'),
      value: numberText(accountsTotal),
      desc: t('dashboard.usersTotalDesc'),
      path: `${CONSOLE}/user-manage`,
    },
    {
      ...{ key: 'apps', icon: <AppstoreOutlined />, requiresRoute: true },
      title: t('dashboard.integrations'),
      value: `${numberText(installedApps)} / ${numberText(appList?.length)}`,
      desc: t('dashboard.integrationsDesc'),
      path: `${CONSOLE}/integration-app`,
    },
    {
      ...{ key: 'audit', icon: <AuditOutlined /> },
      title: t('dashboard.audit'),
      value: numberText(logs?.length),
      desc: t('dashboard.auditDesc'),
      path: `${CONSOLE}/audit-log`,
    },
    {
      ...{ key: 'ai', icon: <RobotOutlined />, requiresRoute: true },
      title: t('dashboard.aiCapability'),
      value: numberText(activeAgents),
      desc: t(hasRoute(agentPage) ? 'dashboard.aiDescReady' : 'dashboard.aiDescBasic'),
      path: agentPage,
    },
  ];
  return (
    <PageContainer
      title={t('dashboard.title')}
      actions={
        <Button loading={loading} onClick={() => void reload()}>
          {t('common:shuaxin')}
        </Button>
      }
    >
      <div className="yqt-overview">
        <div className="yqt-overview-cards">
          {cards
            .filter(({ requiresRoute, path }) => !requiresRoute || hasRoute(path))
            .map(({ key, icon, title, value, desc, path }) => {
              // Shared by both forms of the card below, so that a link and a plain box look the
              // same inside.
              const content = (
                <>
                  {icon}
                  <span>{title}</span>
                  <b>{value}</b>
                  <small>{desc}</small>
                </>
              );
              // A card whose page isn't among the visible routes still shows its figure, but leads
              // nowhere.
              return hasRoute(path) ? (
                <Link key={key} to={path} className="yqt-overview-card">
                  {content}
                </Link>
              ) : (
                <div key={key} className="yqt-overview-card">
                  {content}
                </div>
              );
            })}
        </div>
        <section>
          <h2>{t('dashboard.latest')}</h2>
          {logs?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} />}
          {logs?.map(({ id, username, action, type, note, create_time }) => (
            <p key={id} className="yqt-overview-audit">
              <span>{username}</span>
              <span>
                {actionText(t, action)} · {typeText(t, type)}
              </span>
              <span>{note}</span>
              <time>{operationTime(create_time)}</time>
            </p>
          ))}
        </section>
      </div>
    </PageContainer>
  );
}
/**
 * Wrapped once at module level, so the component type stays the same between renders and the page
 * keeps its state.
 */
export default memo(inConsole(AdministeredManage));
