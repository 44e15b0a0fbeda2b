/*
 * Puts the scripts and the markup of a page together again and runs them in SandboxedHtml, under
 * an optional bar for copying and downloading. Both buttons take the HTML as the answer gave it,
 * not the rearranged page that the frame gets.
 */
import { CopyOutlined, DownloadOutlined } from '@ant-design/icons';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { downloadHtmlFile } from './downloads';
import { SandboxedHtml } from './SandboxedHtml';
import { extractScripts } from './scripts';
import { useCopy } from './useCopy';
import './code.css';

/** A page that an answer holds, with its scripts running in a frame of its own. */
export function ResultRenderer({ html, showToolbar = true }: { html: string; showToolbar?: boolean }) {
  const { t } = useTranslation('components/agentChat');
  const copy = useCopy();
  // Scripts of the body go last, so that the elements they look for exist when they run; those of
  // the head go first, so that libraries are there before what uses them. The memo keeps the
  // string the same until the HTML changes.
  const page = useMemo(() => {
    const { cleanHtml, headScripts, bodyScripts } = extractScripts(html);
    return [...headScripts, cleanHtml, ...bodyScripts].join('\n');
  }, [html]);
  return (
    <div className="chat-sdk-result">
      {showToolbar && (
        <div className="html-toggle-toolbar">
          <span>HTML</span>
          <button
            type="button"
            className="html-toggle-btn"
            title={t('fuzhidaima')}
            aria-label={t('fuzhidaima')}
            onClick={() => void copy(html)}
          >
            <CopyOutlined />
          </button>
          <button
            type="button"
            className="html-toggle-btn"
            title={t('xiazaiyemian')}
            aria-label={t('xiazaiyemian')}
            onClick={() => void downloadHtmlFile(html)}
          >
            <DownloadOutlined />
          </button>
        </div>
      )}
      <SandboxedHtml html={page} title={t('yemianneirong')} />
    </div>
  );
}
