import { useTranslation } from 'react-i18next';
import { copyText } from '../../../platform/clipboard';
import { feedback } from '../../../shell/core/feedback';

/** Copies a text and tells the user how it went. */
export function useCopy(): (text: string) => Promise<void> {
  const { t } = useTranslation('components/agentChat');
  return (text) =>
    copyText(text).then(
      () => void feedback?.message.success(t('yifuzhi')),
      () => void feedback?.message.error(t('fuzhishibai')),
    );
}
