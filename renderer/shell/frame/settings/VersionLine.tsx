/*
 * Fetches the running version once on mounting and looks for a newer one on a click. A found
 * update gives no message here, because updates.check has already passed it to the subscribers.
 */
import { App, Button } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { desktopBridge } from '../../core/bridge';
import { updates } from '../notices/updates';

/** Which version runs, and a check for a newer one, which the window's update notice then offers. */
export function VersionLine() {
  const { t } = useTranslation('pages/clientSettings');
  const { message } = App.useApp();
  // Stays empty if the host cannot tell the version; the line then shows only the button.
  const [version, setVersion] = useState('');
  const [checking, setChecking] = useState(false);

  useEffect(() => {
    desktopBridge()
      ?.platform.getVersion()
      .then(setVersion, () => {});
  }, []);

  async function check() {
    setChecking(true);
    try {
      const update = await updates.check();
      if (!update?.hasUpdate) message.success(t('yishizuixinbanben'));
    } catch (error) {
      message.error((error as Error).message);
    } finally {
      // Runs after a failure too, or the button would go on loading.
      setChecking(false);
    }
  }

  return (
    <footer className="yqt-settings-version">
      {version && t('banben', { version })}
      <Button type="link" size="small" loading={checking} onClick={check}>
        {t('jianchagengxin')}
      </Button>
    </footer>
  );
}
