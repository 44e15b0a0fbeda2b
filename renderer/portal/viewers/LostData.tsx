import { Alert, Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { listText } from '../../shell/core/translations';
import type { SheetAnswer } from './sheetData';

interface LostDataProps {
  /** The latest of each dataset. */
  answers: SheetAnswer[];
  onRetry(): unknown;
}

/** Stays above a report whose rows did not come: what is left of it looks like an answer. */
export function LostData({ answers, onRetry }: LostDataProps) {
  const { t } = useTranslation(['components/viewer', 'common']);
  const lost = answers.filter(({ isFailed }) => isFailed);
  const denied = lost.filter(({ isDenied }) => isDenied);
  if (lost.length === 0) return null;
  const isDenied = denied.length > 0;
  const names = listText([...new Set((isDenied ? denied : lost).map(({ name }) => name))]);
  return (
    <Alert
      banner
      type="warning"
      role="alert"
      title={t(isDenied ? 'wuquanshuju' : 'shujuweijiazai', { names })}
      action={
        denied.length < lost.length && (
          <Button size="small" onClick={() => void onRetry()}>
            {t('common:chongshi')}
          </Button>
        )
      }
    />
  );
}
