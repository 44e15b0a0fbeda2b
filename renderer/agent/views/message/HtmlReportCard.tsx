/*
 * Shows an HTML page within an answer as a card with a title, a note, a download button and, where
 * a handler is given, a button for the side view. The parent holds the expanded state; while it is
 * set, the card keeps its header but does not draw the page a second time.
 */
import { DownloadOutlined, ExpandOutlined, FileTextOutlined, ShrinkOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import { downloadHtmlFile } from '../answer/downloads';
import { SandboxedHtml } from '../answer/SandboxedHtml';
import { PanelButton } from '../SidePanel';
import { extractReportTitle } from './messageInfo';
import { formatTime } from './time';

interface HtmlReportCardProps {
  html: string;
  agentName?: string;
  createdAt?: string;
  /** Shown beside the conversation. */
  isExpanded?: boolean;
  /**
   * Serves both directions: the same handler is called to expand and to fold, and isExpanded
   * changes the label and icon.
   */
  onExpand?(): void;
}

/** A page that is a part of an answer. */
export function HtmlReportCard({ html, agentName, createdAt, isExpanded = false, onExpand }: HtmlReportCardProps) {
  const { t, i18n } = useTranslation('components/agentChat');
  // The title is heading, label, frame title and file name at once, so the translated fallback
  // covers a page without one in all these places.
  const title = extractReportTitle(html) || t('baogao');
  // Empty parts are dropped before joining, so a card without an agent name shows the time alone,
  // with no stray dot before it.
  const note = [agentName, formatTime(createdAt, i18n.language)].filter(Boolean).join(' · ');
  return (
    <section className={`chat-sdk-report${isExpanded ? ' expanded' : ''}`} aria-label={title}>
      <header>
        <FileTextOutlined aria-hidden />
        <strong title={title}>{title}</strong>
        <span>{note}</span>
        <PanelButton
          label={t('xiazaiyemian')}
          icon={<DownloadOutlined />}
          onClick={() => void downloadHtmlFile(html, `${title}.html`)}
        />
        {onExpand && (
          <PanelButton
            label={t(isExpanded ? 'shouqi' : 'zaicebianchakan')}
            icon={isExpanded ? <ShrinkOutlined /> : <ExpandOutlined />}
            onClick={onExpand}
          />
        )}
      </header>
      {!isExpanded && (
        <div className="chat-sdk-report-page">
          <SandboxedHtml html={html} title={title} />
        </div>
      )}
    </section>
  );
}
