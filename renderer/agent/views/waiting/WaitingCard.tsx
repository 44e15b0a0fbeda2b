import { ClockCircleOutlined } from '@ant-design/icons';
import {
  createContext,
  type MouseEvent,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useTranslation } from 'react-i18next';
import { formatDuration } from '../../core/tools';
import { ownText } from '../message/ownText';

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

/** Changes whenever a card comes, goes or moves: another one may stand under the pointer since. */
export const CardsMoved = createContext(0);

/** As long as a click may be on its way that was meant for what stood in this place before. */
const NEW_MS = 500;

const drop = (event: SyntheticEvent) => {
  event.preventDefault();
  event.stopPropagation();
};

/**
 * The buttons that decide. A card comes while the user is busy with something else, and the next one takes the place of the
 * last: neither the second half of a double click nor a key held down answers it.
 */
function Decisions({ children }: { children: ReactNode }) {
  const moved = useContext(CardsMoved);
  const [settled, setSettled] = useState<number>();
  const isNew = settled !== moved;
  /** A double click can have begun on the card before. */
  const hasBegun = useRef(false);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(moved), NEW_MS);
    return () => clearTimeout(timer);
  }, [moved]);
  function takeClick(event: MouseEvent) {
    hasBegun.current ||= event.detail < 2;
    if (isNew || !hasBegun.current) drop(event);
  }
  return (
    <footer
      aria-disabled={isNew}
      onClickCapture={takeClick}
      onKeyDownCapture={(event) => event.repeat && event.key === 'Enter' && drop(event)}
    >
      {children}
    </footer>
  );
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
          {ownText(error, t)}
        </p>
      )}
      <Decisions>{actions}</Decisions>
    </section>
  );
}
