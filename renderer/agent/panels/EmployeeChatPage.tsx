/*
 * Exchanges the `link` query parameter and a session id for access to a digital employee, then
 * shows the chat with it. `openLink` separates a link that does not exist from other failures, and
 * the page picks its view from that: chat, notice, retry or loading. Access once obtained is kept
 * for as long as the page is mounted.
 */
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { Id } from '../../contracts/widget';
import type { EmployeeAccess } from '../../services/agent/people';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureStatus } from '../../shell/core/failures';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { EmbedChat } from './EmbedChat';

const SESSION = 'employee_chat_session';
const NO_SUCH_LINK = 404;

/** Whoever comes back in the same window goes on with his conversation. */
function sessionOfVisitor(): string {
  // Session storage outlives a reload of the tab, so the id made on the first visit is found
  // again.
  const session = sessionStorage.getItem(SESSION) ?? crypto.randomUUID();
  sessionStorage.setItem(SESSION, session);
  return session;
}

async function openLink(link: Id): Promise<{ access?: EmployeeAccess }> {
  try {
    return { access: await quietAgentApi.openPublicLink(link, sessionOfVisitor()) };
  } catch (failure) {
    // A 404 counts as an answer without access, which leads to the notice. Other failures are
    // thrown on and lead to the retry view.
    if (failureStatus(failure) === NO_SUCH_LINK) return {};
    throw failure;
  }
}

/** What the public link of a digital employee opens, for anybody. */
export default function EmployeeChatPage() {
  const { t } = useTranslation('pages/dataApplication');
  const [query] = useSearchParams();
  const { value, hasFailed, reload } = useLoaded(query.get('link') ?? '', openLink);
  const access = useRef<EmployeeAccess>(undefined);
  access.current ??= value?.access; // another one would begin the chat anew
  if (access.current) {
    return <EmbedChat accessToken={access.current.access_token} employee={access.current.employee} />;
  }
  if (hasFailed) return <LoadFailed onRetry={reload} />;
  return value ? (
    <ResultPage status="info" title={t('aiAgent.linkIsOff')} subTitle="" showHome={false} />
  ) : (
    <LoadingPage />
  );
}
