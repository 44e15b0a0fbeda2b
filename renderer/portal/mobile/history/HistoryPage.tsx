/*
 * Lists the conversations page by page, each row a link that opens the chat with that
 * conversation's id in the address. The hook does the reading and holds list, page number and
 * flags, and the component only chooses what to show from them. `list` stays undefined until a
 * first page has arrived, which tells loading and failure apart from an empty history. The same
 * `load` serves the first read, the next page and another try.
 */
import { Empty } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { ConversationRecord } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { DigitalEmployeeAvatar } from '../../../shell/ui/DigitalEmployeeAvatar';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { LoadMore } from '../../../shell/ui/list/LoadMore';
import { PhoneHeader } from '../PhoneHeader';
import { formatTime } from './formatTime';

const PAGE_SIZE = 20;

/** The user's conversations, the latest first. One that is chosen goes on in the chat. */
export default function HistoryPage() {
  const { t } = useTranslation('pages/mobile');
  const { list, hasMore, isLoading, load } = useConversations();
  return (
    <>
      <PhoneHeader title={t('pages.history')} />
      <div className="yqt-phone-body">
        <ul className="yqt-phone-list">
          {list?.map(({ id, title, update_time, create_time, digital_employee_info: employee }) => (
            <li key={id}>
              <Link to={`/mobile/chat?${new URLSearchParams({ conversation: String(id) })}`}>
                {employee && <DigitalEmployeeAvatar employee={employee} size="small" />}
                <span>{title || t('weimingming')}</span>
                <time>{formatTime(update_time ?? create_time, t)}</time>
              </Link>
            </li>
          ))}
        </ul>
        {!list && isLoading && <LoadingPage />}
        {list?.length === 0 && !hasMore && <Empty className="yqt-phone-empty" description={t('meiyouduihua')} />}
        {list && <LoadMore loaded={list.length} hasMore={hasMore} isLoading={isLoading} onLoad={load} />}
        {!list && !isLoading && <LoadFailed onRetry={load} />}
      </div>
    </>
  );
}

function useConversations() {
  const [list, setList] = useState<ConversationRecord[]>();
  const [hasMore, setMore] = useState(false);
  const [isLoading, setLoading] = useState(true);
  // Number of the last page that was read. It rises only after an answer, so a try after a failure
  // asks for the same page again.
  const page = useRef(0);
  const isLeft = useRef(false);

  async function load() {
    setLoading(true);
    try {
      const answer = await quietAgentApi.getConversations({ count: PAGE_SIZE, page: page.current + 1 });
      if (isLeft.current) return;
      // An answer that is a plain array has no `next_page`, so it counts as the last page.
      const { results = [], next_page } = Array.isArray(answer) ? { results: answer } : answer;
      page.current += 1;
      setMore(Boolean(next_page));
      // A conversation that has moved up meanwhile comes again.
      setList((before = []) => [...before, ...results.filter(({ id }) => !before.some((known) => known.id === id))]);
    } catch {
      // the button for the next page, or for another try, stays
    }
    // Reached after a failure too: with no list yet, the page then changes from loading to
    // LoadFailed.
    setLoading(false);
  }
  useEffect(() => {
    // In development React's StrictMode runs the effect, its cleanup and the effect again. Without
    // this line the flag would stay true and later answers would be dropped.
    isLeft.current = false;
    void load();
    return () => {
      isLeft.current = true;
    };
  }, []);
  return { list, hasMore, isLoading, load: () => void load() };
}
