/*
 * Fills a status page with the picture, texts and button for one outcome. The status picks a kind,
 * the kind picks the default texts, and what the caller passes replaces each default.
 */
import { Button, Result } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { StatusPage } from './StatusPage';

const KINDS = ['403', '404', '500', 'success', 'error', 'info', 'warning'] as const;
type Kind = (typeof KINDS)[number];

export interface ResultPageProps {
  status?: string | number;
  title?: ReactNode;
  subTitle?: ReactNode;
  /**
   * Takes the place of the home button, so `showHome` and `homePath` count only while this is null
   * or undefined.
   */
  extra?: ReactNode;
  showHome?: boolean;
  homePath?: string;
  fill?: boolean;
}

/** A full view of an outcome, by default a failure of the server. */
export function ResultPage({
  status = 500,
  title,
  subTitle,
  extra,
  showHome = true,
  homePath = '/',
  fill = true,
}: ResultPageProps) {
  const { t } = useTranslation('common');
  // Compared as text, so 404 and '404' both match. A status outside the list, such as 418, gets
  // the picture and the texts of '500'.
  const kind: Kind = KINDS.find((one) => one === String(status)) ?? '500';
  return (
    <StatusPage fill={fill}>
      <Result
        status={kind}
        title={title ?? t(`result.${kind}.title`)}
        subTitle={subTitle ?? t(`result.${kind}.subTitle`)}
        extra={extra ?? (showHome && <HomeButton path={homePath} />)}
      />
    </StatusPage>
  );
}

function HomeButton({ path }: { path: string }) {
  const { t } = useTranslation('common');
  const navigate = useNavigate();
  return (
    <Button type="primary" onClick={() => navigate(path)}>
      {t('fanhuishouye')}
    </Button>
  );
}
