import { useTranslation } from 'react-i18next';
import { recordOf } from '../../kernel/records';
import { getReport } from '../../services/bi';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import type { PublishableItem } from './item';

/**
 * A report asks web services by itself, so that whoever opens it has their key, and with it all of their rows. Its author
 * hears of it before it goes out.
 */
export function useKeyWarning({ id, kind }: PublishableItem): SettingsField<object>[] {
  const { t } = useTranslation('pages/publishManage');
  const { value: hasKey } = useLoaded(kind === 'spreadsheet' ? id : undefined, async (report) => {
    const { setting } = await getReport(report);
    const { config } = recordOf(typeof setting === 'string' ? JSON.parse(setting) : setting);
    return Boolean(recordOf(recordOf(config).apiConfig).secret);
  });
  const warning = () => <span role="alert">{t('miyaotishi')}</span>;
  return hasKey ? [{ label: t('zhuyi'), type: 'custom', customRender: warning }] : [];
}
