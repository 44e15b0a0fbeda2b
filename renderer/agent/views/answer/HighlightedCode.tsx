import { CopyOutlined } from '@ant-design/icons';
import { startTransition, useContext, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type CleanHtml, innerHtml } from '../../../kernel/html/markup';
import { GrowingBlock } from './growing';
import { hasGrammar, highlight, isSlow } from './highlight';
import { highlightLater } from './highlightLater';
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

/** So long the page may be busy with it before it answers again; an answer may hold any number of codes. */
const MOST_MS = 100;
let spent = 0;

/** Nothing for what may take long. */
function highlightNow(code: string, language: string | undefined): CleanHtml | undefined {
  if (code.length > LONG || isSlow(language) || spent > MOST_MS) return undefined;
  if (spent === 0) {
    setTimeout(() => {
      spent = 0;
    });
  }
  const start = performance.now();
  const markup = highlight(code, language);
  spent += performance.now() - start;
  return markup;
}

/** What takes long is highlighted beside the page, and shows plain until then. */
function useMarkup(code: string, language: string | undefined): CleanHtml | null {
  const markup = useMemo(() => (code ? highlightNow(code, language) : null), [code, language]);
  const [later, setLater] = useState<{ code: string; markup: CleanHtml }>();
  useEffect(() => {
    if (markup !== undefined) return;
    return highlightLater({ code, language, done: (made) => startTransition(() => setLater({ code, markup: made })) });
  }, [code, language, markup]);
  return markup ?? (later?.code === code ? later.markup : null);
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
