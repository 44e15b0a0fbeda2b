import { CopyOutlined } from '@ant-design/icons';
import { useContext, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { GrowingBlock } from './growing';
import { highlight } from './highlight';
import { useCopy } from './useCopy';
import './code.css';

/** Longer code gets its colours when it is complete. */
const LONGEST_GROWING = 4000;

export function HighlightedCode({ code, language }: { code: string; language?: string }) {
  const { t } = useTranslation('components/agentChat');
  const copy = useCopy();
  const isPlain = useContext(GrowingBlock) && code.length > LONGEST_GROWING;
  const markup = useMemo(() => (isPlain ? '' : highlight(code, language)), [code, language, isPlain]);
  return (
    <div className="code-block-wrapper">
      <div className="code-block-header">
        <span>{language}</span>
        <button type="button" className="code-copy-btn" title={t('fuzhidaima')} onClick={() => void copy(code)}>
          <CopyOutlined />
          <span className="chat-sdk-hidden">{t('fuzhidaima')}</span>
        </button>
      </div>
      <CodeText code={code} markup={markup} />
    </div>
  );
}

/** `markup` is the code as the highlighter wrote it, or empty. */
export function CodeText({ code, markup }: { code: string; markup: string }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: long lines are scrolled with the keyboard
    <pre className="code-block" tabIndex={0}>
      {markup ? <code className="hljs" dangerouslySetInnerHTML={{ __html: markup }} /> : <code>{code}</code>}
    </pre>
  );
}
