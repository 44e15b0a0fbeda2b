/*
 * Shows a block of HTML from an answer either as a page or as coloured source, with buttons to
 * switch and to copy. While GrowingBlock says that more code is coming, the source shows whatever
 * was chosen. For the page there are two ways: code with a script tag goes whole to
 * ResultRenderer, and other code is sanitised first and then given to SandboxedHtml.
 */
import { CodeOutlined, CopyOutlined, EyeOutlined } from '@ant-design/icons';
import DOMPurify from 'dompurify';
import { type ReactNode, useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { GrowingBlock } from './growing';
import { CodeText } from './HighlightedCode';
import { highlight } from './highlight';
import { ResultRenderer } from './ResultRenderer';
import { SandboxedHtml } from './SandboxedHtml';
import { useCopy } from './useCopy';
import './code.css';

/**
 * WHOLE_DOCUMENT keeps the head: the parser moves a leading style there, and DOMPurify would
 * otherwise return only what is in the body.
 */
const ALLOWED = {
  ADD_TAGS: ['style'],
  ADD_ATTR: ['target', 'rel', 'colspan', 'rowspan', 'scope', 'cellpadding', 'cellspacing'],
  WHOLE_DOCUMENT: true,
};

/** HTML that an answer holds as code: as it looks, or its source. */
export function HtmlToggleBlock({ code }: { code: string }) {
  const { t } = useTranslation('components/agentChat');
  const isGrowing = useContext(GrowingBlock);
  const [chosen, setChosen] = useState<'page' | 'source'>('page');
  const copy = useCopy();
  // The choice is kept apart from what shows, so a block turns from source to page by itself when
  // it is complete, unless the user has pressed the source button.
  const view = isGrowing ? 'source' : chosen;
  // Left out for the copy button, isActive gives no aria-pressed at all, so that one isn't
  // announced as a switch.
  const button = (title: string, icon: ReactNode, onClick: () => void, isActive?: boolean) => (
    <button
      type="button"
      className={isActive ? 'html-toggle-btn active' : 'html-toggle-btn'}
      title={title}
      aria-label={title}
      aria-pressed={isActive}
      onClick={onClick}
    >
      {icon}
    </button>
  );
  return (
    <div className="html-toggle-block">
      <div className="html-toggle-toolbar">
        <span>HTML</span>
        {button(t('chakanxuanranxiaoguo'), <EyeOutlined />, () => setChosen('page'), view === 'page')}
        {button(t('chakanyuanma'), <CodeOutlined />, () => setChosen('source'), view === 'source')}
        {button(t('fuzhidaima'), <CopyOutlined />, () => void copy(code))}
      </div>
      {view === 'page' ? <RenderedHtml html={code} /> : <HtmlSource code={code} />}
    </div>
  );
}

function HtmlSource({ code }: { code: string }) {
  const markup = useMemo(() => highlight(code, 'html'), [code]);
  return <CodeText code={code} markup={markup} />;
}

function RenderedHtml({ html }: { html: string }) {
  // A mere mention in a comment or a string counts too; that only picks the other way into a
  // frame.
  const hasScript = /<script\b/i.test(html);
  return hasScript ? <ResultRenderer html={html} showToolbar={false} /> : <CleanHtml html={html} />;
}

/** Cleaned markup with its styles. Outside a frame, these could still open a layer over the whole client. */
function CleanHtml({ html }: { html: string }) {
  const { t } = useTranslation('components/agentChat');
  const clean = useMemo(() => DOMPurify.sanitize(html, ALLOWED), [html]);
  return (
    <div className="html-rendered-content">
      <SandboxedHtml html={clean} title={t('yemianneirong')} />
    </div>
  );
}
