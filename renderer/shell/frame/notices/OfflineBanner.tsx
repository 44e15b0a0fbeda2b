/*
 * Shows a warning while the network status says offline, with a button that forces a new check.
 * The banner goes away through the status subscription, not through the result of the check.
 */
import { useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { networkStatus } from '../../core/networkStatus';
import './notices.css';

export function OfflineBanner() {
  const { t } = useTranslation('components/layout');
  // The method is handed over unbound, so subscribe must work without its this.
  const online = useSyncExternalStore(networkStatus.subscribe, () => networkStatus.isOnline);
  const [checking, setChecking] = useState(false);

  async function check() {
    // Disables the button, so checks started here do not overlap.
    setChecking(true);
    try {
      await networkStatus.forceCheck();
    } catch {
      // Still offline: the button can be pressed again.
    } finally {
      setChecking(false);
    }
  }

  if (online) return null;
  return (
    <div role="alert" className="yqt-offline-banner">
      <span className="yqt-offline-banner-icon" aria-hidden="true">
        ⚠
      </span>
      <span className="yqt-offline-banner-text">{t('lixianmoshi')}</span>
      <button type="button" className="yqt-offline-banner-retry" disabled={checking} onClick={check}>
        {t(checking ? 'jiancezhong' : 'chongxinjiance')}
      </button>
    </div>
  );
}
