/*
 * Holds the notices of organisations in memory: administrators' routes list, add and delete them,
 * while `mine/` gives a reader those meant for him and `read/` marks them as read. Read marks live
 * apart from the notices, in a set that `mine/` consults when it builds its answer. Each route
 * starts from the notices of the request's organisation, except `read/`, which just stores marks.
 */
import { reply, type SampleRequest } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';

interface Notice {
  id: number;
  title: string;
  content: string;
  /** Two empty lists mean everybody. */
  departments: number[];
  users: number[];
  create_time: string;
  creator: string;
  organisation: number;
}

/** Announcements of an organisation's administrators, and who has read them. */
export function noticeRoutes(server: SampleServer): void {
  // Entries join account and notice, so `103/2` says that account 103 has read notice 2.
  const isRead = new Set<string>();
  const hoursAgo = (hours: number) => new Date(server.now.getTime() - hours * 3_600_000).toISOString();
  const first: Omit<Notice, 'organisation'>[] = [
    {
      id: 2,
      title: '销售中心月度会议改到周四',
      content: '本月的经营分析会改到周四 14:00，请各大区在周三下班前提交数据。',
      departments: [14],
      users: [],
      create_time: hoursAgo(5),
      creator: '林清',
    },
    {
      id: 1,
      title: '数据平台使用规范',
      content: '<p>导出的数据只用于工作。<strong>请勿转发给外部人员。</strong></p><p>有疑问请联系信息技术部。</p>',
      departments: [],
      users: [],
      create_time: hoursAgo(72),
      creator: '林清',
    },
  ];
  let notices: Notice[] = server.seed === 'demo' ? first.map((notice) => ({ ...notice, organisation: 1 })) : [];

  const base = '/api/yqt/notice/';
  const of = ({ organisationId }: SampleRequest) =>
    notices.filter(({ organisation }) => organisation === organisationId);

  server.get(base, (request) => {
    const { search = '' } = request.query;
    return page(
      of(request).filter(({ title }) => title.includes(search)),
      request.query,
    );
  });
  server.post(base, (request) => {
    const { title, content, departments = [], users = [] } = request.body as unknown as Notice;
    if (!title?.trim() || !content?.trim()) return reply(400, { detail: '标题和内容不能为空' });
    // The 0 covers an empty list, where the first id becomes 1.
    const notice: Notice = {
      ...{ id: 1 + Math.max(0, ...notices.map(({ id }) => id)), title, content },
      ...{ departments: departments.map(Number), users: users.map(Number) },
      ...{ create_time: new Date().toISOString(), creator: request.account.name },
      organisation: request.organisationId,
    };
    // Newest first, the order that the sample notices have too.
    notices.unshift(notice);
    return notice;
  });
  server.route('DELETE', `${base}:id/`, (request) => {
    // A notice goes only if both its id and its organisation fit. The answer is 204 even if none
    // did.
    notices = notices.filter((notice) => String(notice.id) !== request.params.id || !of(request).includes(notice));
    return reply(204);
  });

  /** Those for everybody, for the reader, and for a department at or above one of the reader's. */
  const isFor = ({ account }: SampleRequest, { departments, users }: Notice): boolean => {
    if (departments.length + users.length === 0 || users.includes(account.id)) return true;
    const { memberOf, departments: known } = server.areas.organisation;
    let level: (number | null)[] = memberOf(account).departments;
    // Climbs one level per turn. With 5 below 2 and 2 below 1, `level` is [5], then [2], then [1],
    // then empty, because a top department has no parent to go on with.
    while (level.length > 0) {
      if (level.some((id) => id !== null && departments.includes(id))) return true;
      level = known.filter(({ id, parent }) => level.includes(id) && parent !== null).map(({ parent }) => parent);
    }
    return false;
  };
  server.get(`${base}mine/`, (request) => {
    // The sort is stable: unread notices come first, and within both groups the newest stays on
    // top.
    const own = of(request)
      .filter((notice) => isFor(request, notice))
      .map(({ id, title, content, create_time }) => {
        return { id, title, content, create_time, is_read: isRead.has(`${request.account.id}/${id}`) };
      })
      .sort((one, other) => Number(one.is_read) - Number(other.is_read));
    return page(own, request.query);
  });
  server.post(`${base}read/`, ({ account, body }) => {
    // It is a set, so marking a notice twice changes nothing.
    for (const id of body.ids as unknown[]) isRead.add(`${account.id}/${id}`);
    return { status: 'ok' };
  });
}
