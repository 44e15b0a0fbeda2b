/*
 * Draws one HTML artifact as a button in a message and hands that artifact to `onExpand` on a
 * click. The card keeps no state: its icon, its created or updated label and its status line are
 * derived from the artifact at each render. Whether the page is open is decided by the parent and
 * comes in as `isExpanded`.
 */
import {
  EditOutlined,
  FundProjectionScreenOutlined,
  PlusOutlined,
  RightOutlined,
  WarningOutlined,
} from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import type { TextKey } from '../../locales/texts';
import { getHtmlBiArtifactId } from '../core/artifacts';
import type { HtmlBiArtifact } from '../core/types';
import { formatTime } from './message/time';
import './HtmlBiCard.css';

type Text = TextKey<'components/agentArtifacts'>;

interface HtmlBiCardProps {
  artifact: HtmlBiArtifact;
  onExpand?: (artifact: HtmlBiArtifact) => void;
  /** Its page is open beside the conversation. */
  isExpanded?: boolean;
}

/** An HTML page that an agent built, as a card in the message. */
export function HtmlBiCard({ artifact, onExpand, isExpanded = false }: HtmlBiCardProps) {
  const { t, i18n } = useTranslation('components/agentArtifacts');
  // An artifact without an id draws nothing. The translation hook has to stay above this return,
  // as hooks must run in the same order at each render.
  if (!getHtmlBiArtifactId(artifact)) return null;
  const title = artifact.name || t('weimingming');
  const isChanged = wasChanged(artifact);
  const isWarning = Boolean(artifact.needs_regeneration);
  // When this comes out empty, the status stands alone, without the dot.
  const createdAt = formatTime(artifact.created_at, i18n.language);
  const status = t(getArtifactStatus(artifact));
  return (
    <button
      type="button"
      className={`chat-sdk-artifact-event${isExpanded ? ' expanded' : ''}`}
      aria-label={t('dakaihuihuachanwu', { title })}
      aria-expanded={isExpanded}
      disabled={artifact.status === 'discarded'}
      onClick={() => onExpand?.(artifact)}
    >
      <span className={`chat-sdk-artifact-icon${isWarning ? ' warning' : ''}`}>
        {isWarning ? <WarningOutlined /> : <FundProjectionScreenOutlined />}
      </span>
      <span className="chat-sdk-artifact-text">
        <span className="chat-sdk-artifact-action">
          {isChanged ? <EditOutlined /> : <PlusOutlined />}
          {t(isChanged ? 'yigengxin' : 'yichuangjian')}
          <span>{t('huihuachanwu')}</span>
        </span>
        <span className="chat-sdk-artifact-title">{title}</span>
        <span className={`chat-sdk-artifact-status${isWarning ? ' warning' : ''}`}>
          {createdAt ? `${status} · ${createdAt}` : status}
        </span>
      </span>
      <RightOutlined className="chat-sdk-artifact-arrow" />
    </button>
  );
}

/**
 * Updated means more than a second later than created: a gap of 1000 ms still reads as created,
 * one of 1001 ms as updated. A time that cannot be parsed gives NaN, which is not greater than
 * anything, so the card then says created.
 */
function wasChanged({ created_at, updated_at }: HtmlBiArtifact): boolean {
  // The server stores a new artifact in two steps.
  return Date.parse(updated_at ?? '') - Date.parse(created_at ?? '') > 1000;
}

const STATUS_KEYS: Record<string, Text | undefined> = {
  draft: 'caogao',
  discarded: 'yidiuqi',
  saved: 'yibaocun',
  frozen: 'yibaocun',
  published: 'yifabu',
};

/** The key of the text that tells the state of the working copy. */
function getArtifactStatus({ status, needs_regeneration }: HtmlBiArtifact): Text {
  // The need to regenerate outranks every status but `discarded`: a published artifact that needs
  // it shows that text instead of its own.
  if (status !== 'discarded' && needs_regeneration) return 'xuyaochongxinshengcheng';
  // A status that the table does not know gets this general text.
  return STATUS_KEYS[status ?? ''] ?? 'kechakan';
}
