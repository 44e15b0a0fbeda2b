/*
 * Shows its children until one of them throws while rendering, then a failure page with a button
 * that tries again. The button lets the owner renew what failed through `onRetry` and clears the
 * flag, so the children render anew.
 */
import { Button, Result } from 'antd';
import { Component, type PropsWithChildren } from 'react';
import { useTranslation } from 'react-i18next';
import { StatusPage } from './StatusPage';

type Props = PropsWithChildren<{ onRetry?: () => void }>;

/** Keeps a failing page, or one whose code couldn't be loaded, from taking the window with it. */
export class PageBoundary extends Component<Props, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  retry = () => {
    // Clearing the flag alone wouldn't help a page whose code failed to load: its lazy component
    // throws the remembered failure again until `lazyPage` replaces it here.
    this.props.onRetry?.();
    this.setState({ failed: false });
  };

  override render() {
    return this.state.failed ? <FailedPage onRetry={this.retry} /> : this.props.children;
  }
}

function FailedPage({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation('common');
  return (
    <StatusPage fill>
      <Result
        status="500"
        title={t('yemianchucuo')}
        subTitle={t('yemianchucuoshuoming')}
        extra={
          <Button type="primary" onClick={onRetry}>
            {t('chongshi')}
          </Button>
        }
      />
    </StatusPage>
  );
}
