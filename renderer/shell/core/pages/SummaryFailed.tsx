import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { refreshPermissionSummary } from '../permissionSummary';
import { ResultPage } from './ResultPage';

/** Nobody knows what the user may see: no refusal, but a failure that can be tried again. */
export function SummaryFailed() {
  const { t } = useTranslation('common');
  return (
    <ResultPage
      extra={
        <Button type="primary" onClick={() => void refreshPermissionSummary()}>
          {t('chongshi')}
        </Button>
      }
    />
  );
}
