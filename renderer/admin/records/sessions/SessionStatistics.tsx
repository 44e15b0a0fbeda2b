/*
 * Shows how many users are online by client kind, and a bar for each day's logins. The two figures
 * load independently. When the list passed as `subject` is replaced, the online counts are read
 * again.
 */
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { getLoginStats, getOnlineStats } from '../../../services/authSessions';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import './sessions.css';

const DAYS = 14;

/** How many are online, and how many logins there were each day. Read again with the list, which `subject` stands for. */
export function SessionStatistics({ subject }: { subject: unknown }) {
  const { t } = useTranslation('pages/authSessions');
  const { value: online, reload } = useLoaded('online', getOnlineStats);
  const { value: logins } = useLoaded('logins', () => getLoginStats({ days: DAYS }));
  const shown = useRef(subject);
  useEffect(() => {
    // The ref starts with the first `subject`, so mounting doesn't request the counts twice.
    if (shown.current !== subject) void reload();
    shown.current = subject;
  }, [subject, reload]);
  // The floor of 1 avoids 0 / 0 when no day has a login. Counts of 2, 5 and 10 give bars of 20%,
  // 50% and 100%.
  const most = Math.max(1, ...(logins ?? []).map(({ count }) => count));
  return (
    <section className="yqt-session-band" aria-label={t('statistics')}>
      {(['total', 'client', 'web', 'mobile'] as const).map((kind) => (
        <div key={kind}>
          <b>{online?.[kind] ?? '-'}</b>
          <span>{kind === 'total' ? t('online') : t(`kinds.${kind}`)}</span>
        </div>
      ))}
      <figure>
        <div>
          {logins?.map(({ date, count }) => (
            <i key={date} title={`${date}: ${count}`} style={{ height: `${(count / most) * 100}%` }} />
          ))}
        </div>
        <figcaption>
          {t('logins', { days: DAYS, total: logins?.reduce((sum, { count }) => sum + count, 0) ?? '-' })}
        </figcaption>
      </figure>
    </section>
  );
}
