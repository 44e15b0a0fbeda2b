import { LoadingOutlined } from '@ant-design/icons';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import './list.css';

interface LoadMoreProps {
  /** How long the list is. */
  loaded: number;
  hasMore: boolean;
  isLoading: boolean;
  onLoad(): void;
}

/** The end of a list that goes on: it loads the next page as soon as it comes into view, and after a failure on request. */
export function LoadMore({ loaded, hasMore, isLoading, onLoad }: LoadMoreProps) {
  const { t } = useTranslation('common');
  const button = useRef<HTMLButtonElement>(null);
  const latest = useRef(onLoad);
  latest.current = onLoad;
  const asked = useRef(-1);

  useEffect(() => {
    if (!hasMore || isLoading || !button.current) return;
    const observer = new IntersectionObserver((seen) => {
      if (!seen.at(-1)?.isIntersecting || asked.current === loaded) return;
      asked.current = loaded;
      latest.current();
    });
    observer.observe(button.current);
    return () => observer.disconnect();
  }, [loaded, hasMore, isLoading]);

  if (!hasMore) return null;
  return (
    <button ref={button} type="button" className="yqt-load-more" disabled={isLoading} onClick={onLoad}>
      {isLoading ? <LoadingOutlined /> : t('jiazaigengduo')}
    </button>
  );
}
