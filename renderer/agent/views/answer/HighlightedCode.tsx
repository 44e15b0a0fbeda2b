import { CopyOutlined } from '@ant-design/icons';
import { startTransition, useContext, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type CleanHtml, innerHtml } from '../../../kernel/html/markup';
import { GrowingBlock } from './growing';
import { hasGrammar, highlight, isSlow } from './highlight';
import { useCopy } from './useCopy';
import './code.css';

/** Longer code gets its colours when it is complete, and so does code whose language has to be guessed. */
const LONGEST_GROWING = 4000;
const LONG = 10_000;

export function HighlightedCode({ code, language }: { code: string; language?: string }) {
  const { t } = useTranslation('components/agentChat');
  const copy = useCopy();
  const isPlain =
    useContext(GrowingBlock) && (code.length > LONGEST_GROWING || !hasGrammar(language) || isSlow(language));
  const markup = useMarkup(isPlain ? '' : code, language);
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

/** What takes long is highlighted beside the page, and shows plain until then. */
function useMarkup(code: string, language: string | undefined): CleanHtml | null {
  const takesLong = code.length > LONG || (code !== '' && isSlow(language));
  const markup = useMemo(() => (code && !takesLong ? highlight(code, language) : null), [code, language, takesLong]);
  const [later, setLater] = useState<{ code: string; markup: CleanHtml | null }>({ code: '', markup: null });
  useEffect(() => {
    if (!takesLong) return;
    const worker = new Worker(new URL('./highlight.worker.ts', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }: MessageEvent<CleanHtml>) => {
      startTransition(() => setLater({ code, markup: data }));
      worker.terminate();
    };
    worker.postMessage({ code, language });
    return () => worker.terminate();
  }, [code, language, takesLong]);
  return later.code === code && takesLong ? later.markup : markup;
}

/** `markup` is the code as the highlighter wrote it. */
export function CodeText({ code, markup }: { code: string; markup: CleanHtml | null }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: long lines are scrolled with the keyboard
    <pre className="code-block" tabIndex={0}>
      {markup ? <code className="hljs" dangerouslySetInnerHTML={innerHtml(markup)} /> : <code>{code}</code>}
    </pre>
  );
}
