import { ClockCircleOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDuration } from '../../core/tools';

interface WaitingCardProps {
  icon: ReactNode;
  title: ReactNode;
  /** Of several that wait. */
  position?: number;
  total?: number;
  secondsLeft?: number;
  /** Why the last answer did not go through. */
  error?: string;
  actions: ReactNode;
  children?: ReactNode;
}

/** The frame of everything that waits for the user. */
export function WaitingCard({
  icon,
  title,
  position = 0,
  total = 1,
  secondsLeft,
  error,
  actions,
  children,
}: WaitingCardProps) {
  const { t } = useTranslation('components/agentChat');
  return (
    <section className="chat-sdk-waiting-card">
      <header>
        {icon}
        <strong role="alert">{title}</strong>
        {total > 1 && <span>{t('dijixiang', { position: position + 1, total })}</span>}
        {secondsLeft !== undefined && (
          <time className={secondsLeft <= 15 ? 'urgent' : undefined} title={t('daoqihouzidongjujue')}>
            <ClockCircleOutlined aria-hidden /> {formatDuration(secondsLeft) || '0s'}
          </time>
        )}
      </header>
      {children}
      {error && (
        <p className="chat-sdk-waiting-error" role="alert">
          {error}
        </p>
      )}
      <footer>{actions}</footer>
    </section>
  );
}
