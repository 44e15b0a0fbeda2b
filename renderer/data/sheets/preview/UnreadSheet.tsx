import { Button, Result } from 'antd';
import { useTranslation } from 'react-i18next';

/** In place of a sheet whose record could not be read. */
export function UnreadSheet({ onRetry }: { onRetry(): unknown }) {
  const { t } = useTranslation(['pages/dataAsset', 'common']);
  const retry = <Button onClick={() => void onRetry()}>{t('common:chongshi')}</Button>;
  return <Result status="warning" title={t('huoqushujubiaoxiangqingshibai')} extra={retry} />;
}
