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
  const namesOf = (isOne: (answer: SheetAnswer) => boolean) => [
    ...new Set(answers.filter((answer) => answer.isFailed && isOne(answer)).map(({ name }) => name)),
  ];
  const denied = namesOf(({ isDenied }) => isDenied === true);
  const lost = namesOf(({ isDenied }) => !isDenied);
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
