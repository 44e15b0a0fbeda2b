import { useTranslation } from 'react-i18next';
import type { TokenWords } from '../../../kernel/valueTokens';

/** What dates and columns in texts are called in the language of the page. */
export function useTokenWords(): TokenWords {
  const { t } = useTranslation(['components/penetration', 'common']);
  return {
    dates: t('dates', { returnObjects: true }) as unknown as TokenWords['dates'],
    data: t('common:job.dataValue'),
  };
}
