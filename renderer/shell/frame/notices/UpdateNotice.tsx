/*
 * Shows the latest update message as a notice, with a download button when the message has an
 * address for it. Dismissing clears the local state but leaves the subscription in place, so a
 * later message fills it again.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UpdateInfo } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';
import { updates } from './updates';
import './notices.css';

/** Offers a newer client until the user puts the notice away. The next message shows it again. */
export function UpdateNotice() {
  const { t } = useTranslation('components/layout');
  const [update, setUpdate] = useState<UpdateInfo>();
  // The function that subscribe returns serves as the effect's cleanup and ends the subscription
  // on unmount. The empty list keeps one subscription for the life of the component.
  useEffect(() => updates.subscribe(setUpdate), []);
  if (!update) return null;
  // The notes appear in the text and again as its tooltip, which helps where the line is cut
  // short.
  const { latestVersion, currentVersion, releaseNotes, downloadUrl } = update;
  return (
    <div role="status" className="yqt-update-notice">
      <span className="yqt-update-notice-text" title={releaseNotes}>
        {t('faxianxinbanben', { latestVersion, currentVersion })}
        {releaseNotes && ` — ${releaseNotes}`}
      </span>
      {downloadUrl && (
        <button
          type="button"
          className="yqt-update-notice-btn"
          onClick={() => void desktopBridge()?.shell.openExternal(downloadUrl)}
        >
          {t('xiazaigengxin')}
        </button>
      )}
      <button
        type="button"
        className="yqt-update-notice-dismiss"
        aria-label={t('guanbi')}
        onClick={() => setUpdate(undefined)}
      >
        ✕
      </button>
    </div>
  );
}
