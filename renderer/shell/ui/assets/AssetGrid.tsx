/*
 * Shows one of four states of an asset list. Loading wins over an error, an error over emptiness,
 * and the cards come last, so a caller may leave several flags set at once, as during a retry
 * after a failure.
 */
import { Empty, Spin } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadFailed } from '../feedback/LoadFailed';
import './assets.css';

interface AssetGridProps {
  loading?: boolean;
  loadingDescription?: ReactNode;
  error?: boolean;
  errorDescription?: ReactNode;
  onRetry?(): void;
  retryLabel?: ReactNode;
  empty?: boolean;
  emptyDescription?: ReactNode;
  ariaLabel?: string;
  /** The cards. */
  children?: ReactNode;
}

/** The card view of an asset page, or what stands in for it. */
export function AssetGrid(props: AssetGridProps) {
  const { loading, loadingDescription, error, errorDescription, onRetry, retryLabel, empty, emptyDescription } = props;
  const { t } = useTranslation('common');
  if (loading) {
    // The fallback text stands in for null and undefined only; an empty string passed by the
    // caller is shown as it is.
    return (
      <div className="yqt-asset-state" role="status">
        <Spin />
        {loadingDescription ?? t('zhengzaijiazai')}
      </div>
    );
  }
  if (error) {
    return (
      <div className="yqt-asset-state" role="alert">
        <LoadFailed title={errorDescription ?? t('qingqiushibai')} {...{ onRetry, retryLabel }} />
      </div>
    );
  }
  // The caller must say that the list is empty; the children are not counted, so without this flag
  // an empty list element appears.
  if (empty) {
    return (
      <div className="yqt-asset-state">
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={emptyDescription} />
      </div>
    );
  }
  return (
    <ul className="yqt-asset-grid" aria-label={props.ariaLabel}>
      {props.children}
    </ul>
  );
}
