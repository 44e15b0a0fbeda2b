import { useTranslation } from 'react-i18next';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';

/** In place of a sheet whose record could not be read. */
export function UnreadSheet({ onRetry }: { onRetry(): unknown }) {
  const { t } = useTranslation('pages/dataAsset');
  return <LoadFailed title={t('huoqushujubiaoxiangqingshibai')} onRetry={onRetry} />;
}
