/*
 * Shows administrators the logins of their own organisation, gives figures about them, and ends
 * single ones. With the demo seed, logins of other accounts are made up first, so that the list is
 * not empty. The routes here go through `guarded`, which checks a permission code before anything
 * is computed. The sessions belong to the server: the list is read from it anew for each request,
 * and it does the signing out.
 */
import { notFound, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import { repeatable } from '../random';
import type { SampleServer, Session } from '../server';

const DAY_MS = 86_400_000;
const OTHERS: [username: string, kind: Session['kind'], device: string, address: string, minutes: number][] = [
  ['wangfang', 'client', 'WANGFANG-PC · Windows 11', '10.12.3.41', 4],
  ['wangfang', 'mobile', 'iPhone 15', '10.12.40.7', 190],
  ['chenhao', 'web', 'Chrome 138 · Windows 10', '10.12.5.18', 35],
  ['liuwei', 'client', 'MacBook Pro · macOS 15', '10.12.3.77', 12],
  ['visitor', 'web', 'Edge 137 · Windows 11', '203.0.113.24', 1440],
];

/** Who is logged in where, and the end of a login. */
export function authSessionRoutes(server: SampleServer): void {
  if (server.seed === 'demo') {
    for (const [username, kind, device, address, minutes] of OTHERS) {
      const session = server.session(server.loginByName(username));
      // Times count back from the server's clock. An entry of 190 minutes was last active 3 hours
      // and 10 minutes before it, and logged in 8 hours (DAY_MS / 3) earlier still.
      const last_activity = server.now.getTime() - minutes * 60_000;
      if (session)
        Object.assign(session, { kind, device, address, last_activity, login_time: last_activity - DAY_MS / 3 });
    }
  }
  const guarded = (method: string, path: string, code: string, answer: (request: SampleRequest) => unknown) =>
    server.route(method, `/api/admin/auth-sessions/${path}`, (request) => {
      const { productCodes, operationCodes } = server.areas.permissions.summary(
        request.account,
        request.organisationId,
      );
      // The code may be that of a product or of an operation; one list is enough. Reading asks for
      // `m_session`, ending a login for `f_session_end`.
      if (![...productCodes, ...operationCodes].includes(code)) return reply(403, { detail: '没有管理登录会话的权限' });
      return answer(request);
    });
  // Online means active within the last 30 minutes (DAY_MS / 48) by the real clock. If the
  // server's clock agrees with it, the sample entries of 4 and 12 minutes start online, and those
  // of 35, 190 and 1440 do not.
  const isOnline = ({ last_activity }: Session) => Date.now() - last_activity < DAY_MS / 48;
  const sessionsOf = ({ organisationId }: SampleRequest) =>
    server.sessions().filter(([, session]) => session.organisationId === organisationId);

  guarded('GET', '', 'm_session', (request) => {
    const { search = '', client_type, status } = request.query;
    // An empty filter lets everything through. A `status` other than `online` asks for those who
    // are offline, because both sides of the comparison are then false.
    const rows = sessionsOf(request)
      .filter(
        ([, session]) =>
          `${session.account.username} ${session.account.name}`.includes(search) &&
          (!client_type || session.kind === client_type) &&
          (!status || (status === 'online') === isOnline(session)),
      )
      .sort(([, one], [, other]) => other.last_activity - one.last_activity)
      .map(([token, session]) => ({
        id: session.id,
        username: session.account.username,
        realname: session.account.name,
        client_type: session.kind,
        device: session.device,
        ip: session.address,
        login_time: new Date(session.login_time).toISOString(),
        last_activity: new Date(session.last_activity).toISOString(),
        is_online: isOnline(session),
        is_current: token === request.token,
      }));
    return page(rows, request.query);
  });
  guarded('GET', 'login-stats/', 'm_session', ({ query }) => {
    // Made anew for each request with the same argument, so that the counts do not depend on
    // earlier requests.
    const next = repeatable(30);
    // Array.from passes two arguments, so `days` takes its default. The days run from oldest to
    // newest: with 7 of them and a clock at 15 June, place 0 is 9 June and place 6 is 15 June, in
    // UTC.
    return Array.from({ length: Number(query.days) || 7 }, (_, place, days = Number(query.days) || 7) => ({
      date: new Date(server.now.getTime() - (days - 1 - place) * DAY_MS).toISOString().slice(0, 10),
      count: 20 + Math.floor(next() * 60),
    }));
  });
  guarded('GET', 'online-stats/', 'm_session', (request) => {
    const online = sessionsOf(request).filter(([, session]) => isOnline(session));
    const count = (kind: Session['kind']) => online.filter(([, session]) => session.kind === kind).length;
    return { total: online.length, web: count('web'), client: count('client'), mobile: count('mobile') };
  });
  guarded('POST', ':id/revoke/', 'f_session_end', (request) => {
    // Searching only the organisation's own sessions makes the id of a login elsewhere look like
    // one that has ended.
    const found = sessionsOf(request).find(([, session]) => String(session.id) === request.params.id);
    if (!found) return notFound('该会话已结束');
    const [, ended] = found;
    // Compares the session object and not the account, so other logins of the same user go on.
    server.signOut((session) => session === ended);
    return { status: 'ok' };
  });
}
