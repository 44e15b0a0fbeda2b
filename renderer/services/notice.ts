/** Announcements to the people of an organisation. */
import type { Id } from '../contracts/widget';
import { http, pathOf, type Query, searchedAt, service, YBI_BASE } from '../shell/core/service';

export interface Notice {
  id: Id;
  title: string;
  /** A text, or rich text of older servers. */
  content: string;
  create_time: string;
  creator?: string;
  /** Two empty lists mean everybody. */
  departments: Id[];
  users: Id[];
}

/**
 * The addressees are left out here and `is_read` is added, so a reader's copy can't stand in for a
 * `Notice` where the departments or users are needed.
 */
export interface ReceivedNotice extends Pick<Notice, 'id' | 'title' | 'content' | 'create_time'> {
  is_read: boolean;
}

interface Page<Row> {
  results: Row[];
  count: number;
}
type PageQuery = { p: number; count: number } & Query;

const NOTICES = `${YBI_BASE}/notice/`;

/**
 * Turns a null or absent `departments` or `users` into an empty list, so pages can loop over both
 * unchecked. A notice that comes with neither therefore reads as one for everybody.
 */
const readNotice = (notice: Notice): Notice => ({
  ...notice,
  departments: notice.departments ?? [],
  users: notice.users ?? [],
});

/**
 * Spreading the page first keeps `count` as the server gave it; just the rows are replaced by
 * their filled-in copies.
 */
export async function getNotices(query: PageQuery): Promise<Page<Notice>> {
  const page = await http.records<Page<Notice>>(NOTICES, query);
  return { ...page, results: page.results?.map(readNotice) };
}
export const publishNotice = (notice: Pick<Notice, 'title' | 'content' | 'departments' | 'users'>) =>
  http.post<Notice>(NOTICES, notice, { listedAt: searchedAt(NOTICES) });
export const deleteNotice = (id: Id) => service.delete(pathOf`${YBI_BASE}/notice/${id}/`);

/** Those that were published to the user. */
export const getMyNotices = (query: PageQuery) => http.records<Page<ReceivedNotice>>(`${NOTICES}mine/`, query);
export const markNoticesRead = (ids: Id[]) => http.post(`${NOTICES}read/`, { ids });
