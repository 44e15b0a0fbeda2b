import { Spin } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { StatusPage } from './StatusPage';

export function LoadingPage({ description, fill = true }: { description?: ReactNode; fill?: boolean }) {
  // This page is what others show while their texts load, so it never waits for its own.
  const { t, ready } = useTranslation('common', { useSuspense: false });
  return (
    <StatusPage fill={fill}>
      <div className="yqt-loading">
        <Spin size="large" />
        <span>{description ?? (ready && t('zhengzaijiazai'))}</span>
      </div>
    </StatusPage>
  );
}
