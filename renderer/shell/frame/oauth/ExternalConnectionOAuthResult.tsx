/*
 * Turns the query string into a result page. Only an ok of exactly '1' is a success; a missing one
 * counts as failure, with the reason from the query or a default text if that is empty. The button
 * replaces the history entry, so that going back does not lead here again.
 */
import { Button, Result } from 'antd';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import { PageContainer } from '../../ui/page/PageContainer';

/** Where the authorisation of an external connection ends. */
export default function ExternalConnectionOAuthResult() {
  const { t } = useTranslation('pages/externalConnections');
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const isSuccess = query.get('ok') === '1';
  return (
    <PageContainer title={t('oauth.resultTitle')}>
      <Result
        status={isSuccess ? 'success' : 'error'}
        title={t(isSuccess ? 'oauth.resultSuccessTitle' : 'oauth.resultFailedTitle')}
        subTitle={isSuccess ? undefined : query.get('reason') || t('oauth.resultFailedDefault')}
        extra={
          <Button type="primary" onClick={() => navigate('/settings/external-connections', { replace: true })}>
            {t('oauth.backToList')}
          </Button>
        }
      />
    </PageContainer>
  );
}
