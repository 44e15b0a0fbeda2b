/*
 * Sorts the datasets without rows into those the reader was denied and those that failed to load,
 * and shows a banner for each group that has names to list. Only the second banner offers a retry,
 * as asking again doesn't change a right.
 */
import { Alert, Button } from 'antd';
import { useTranslation } from 'react-i18next';
import type { ReportDataset } from '../../contracts/sheet';
import { listText } from '../../shell/core/translations';

interface LostDataProps {
  /** Those whose rows are missing. */
  datasets: readonly ReportDataset[];
  onRetry(): unknown;
}

/** Stays above a report whose rows did not come: what is left of it looks like an answer. */
export function LostData({ datasets, onRetry }: LostDataProps) {
  const { t } = useTranslation(['components/viewer', 'common']);
  // Unnamed datasets add nothing and repeated names merge: A, undefined, A gives just A.
  const namesOf = (some: readonly ReportDataset[]) => [...new Set(some.flatMap(({ name }) => name ?? []))];
  const denied = namesOf(datasets.filter(({ isDenied }) => isDenied));
  const lost = namesOf(datasets.filter(({ isDenied }) => !isDenied));
  const retry = (
    <Button size="small" onClick={() => void onRetry()}>
      {t('common:chongshi')}
    </Button>
  );
  return (
    <>
      {denied.length > 0 && (
        <Alert banner type="warning" role="alert" title={t('wuquanshuju', { names: listText(denied) })} />
      )}
      {lost.length > 0 && (
        <Alert
          banner
          type="warning"
          role="alert"
          title={t('shujuweijiazai', { names: listText(lost) })}
          action={retry}
        />
      )}
    </>
  );
}
