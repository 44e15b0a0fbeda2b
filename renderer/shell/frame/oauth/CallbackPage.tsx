/*
 * Reads the outcome of an authorisation from the query string, posts the token to the opening
 * window, shows a picture with a line of text, and closes after a delay. Posting and closing are
 * separate effects, so the message does not wait for the timer or for the lookup of an error.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { PAGE_ORIGIN } from '../../../../bridge/addresses';
import { getErrorAPI } from '../../../services/authorisation';
import { getPageServer } from '../../core/serverAddress';
import { closeWindow } from '../../core/windowOps';
import type { CallbackMessage } from '../../ui/oauth/callbackMessage';
import { OutcomePicture } from './OutcomePicture';
import './callback.css';

const CLOSE_AFTER_SUCCESS_MS = 2000;
const CLOSE_AFTER_FAILURE_MS = 4000;

/** Where a provider's authorisation ends. It reports to the window that opened it, and closes. */
export default function Window() {
  const { t } = useTranslation('components/layout');
  const [query] = useSearchParams();
  const [reason, setReason] = useState<string>();
  const success = query.get('success');
  const token = query.get('token') ?? undefined;
  const ek = query.get('ek') ?? '';

  // Depends on the token alone: a new translation function restarts the effect below but does not
  // post the message again.
  useEffect(() => report({ type: 'callback', res: { token } }), [token]);

  useEffect(() => {
    // Without a clear outcome no timer starts, and the window stays open.
    if (success !== 'true' && success !== 'false') return;
    Object.assign(window, { success: success === 'true' });
    if (success === 'false') {
      // An empty error text falls back to the general one. The closing timer does not wait for
      // this answer.
      getErrorAPI({ ek }).then(
        ({ error }) => setReason(error || t('weizhicuowu')),
        () => {}, // the shared client has said what went wrong
      );
    }
    // A failure stays for 4000 ms instead of 2000, which leaves time to read the reason.
    const timer = setTimeout(closeWindow, success === 'true' ? CLOSE_AFTER_SUCCESS_MS : CLOSE_AFTER_FAILURE_MS);
    return () => clearTimeout(timer);
  }, [success, ek, t]);

  return (
    <main className="yqt-oauth-callback">
      <OutcomePicture outcome={success === 'false' ? 'failure' : 'success'} />
      {t(success === 'false' ? 'shouquanshibai' : 'shouquanchenggongtiaozhuan')}
      {reason && <p>{reason}</p>}
    </main>
  );
}

/** The token reaches only pages of ours: a stranger could open this page as well. */
function report(message: CallbackMessage): void {
  const opener = window.opener as WindowProxy | null;
  if (!opener) return;
  const server = getPageServer()?.url;
  // The browser delivers a post only if the opener has the origin named with it, so one post goes
  // out for each possible origin. The set drops duplicates; without it an opener could get the
  // same token twice.
  const ours = new Set([location.origin, PAGE_ORIGIN, ...(server ? [new URL(server).origin] : [])]);
  for (const origin of ours) opener.postMessage(message, origin);
}
