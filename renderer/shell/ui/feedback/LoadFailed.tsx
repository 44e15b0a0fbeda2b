import { Button, Result } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';

interface LoadFailedProps {
  /** What could not be read, in a sentence. */
  title?: ReactNode;
  hint?: ReactNode;
  onRetry(): unknown;
}

/** In place of what could not be read: says so, and offers another try. */
export function LoadFailed({ title, hint, onRetry }: LoadFailedProps) {
  const { t } = useTranslation('common');
  return (
    <Result
      status="warning"
      title={title ?? t('jiazaishibai')}
      subTitle={hint}
      extra={<Button onClick={() => void onRetry()}>{t('chongshi')}</Button>}
    />
  );
}
