import { WarningOutlined } from '@ant-design/icons';
import { Button, Empty } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import './loadFailed.css';

interface LoadFailedProps {
  /** What could not be read, in a sentence. */
  title?: ReactNode;
  hint?: ReactNode;
  /** Nothing where another try brings the same. */
  onRetry?(): unknown;
  retryLabel?: ReactNode;
}

/** In place of what could not be read, be it a page, a list, a tree or cards: says so, and offers another try. */
export function LoadFailed({ title, hint, onRetry, retryLabel }: LoadFailedProps) {
  const { t } = useTranslation('common');
  return (
    <Empty
      className="yqt-load-failed"
      // The usual picture is called "no data".
      image={<WarningOutlined aria-hidden />}
      description={
        <>
          {title ?? t('jiazaishibai')}
          {hint && <small>{hint}</small>}
        </>
      }
    >
      {onRetry && <Button onClick={() => void onRetry()}>{retryLabel ?? t('chongshi')}</Button>}
    </Empty>
  );
}
