/*
 * Picks the way a loaded file is shown from the `view` that came with it. Markdown and plain text
 * pass through TextStart, which cuts a long text, hands the beginning to a renderer and says how
 * many rows are left out. Pictures, PDFs, sheets and Word files are drawn from the blob, and
 * without one they end in the same failure notice as a file of kind 'none'.
 */
import { type ReactElement, type ReactNode, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { HighlightedCode } from '../answer/HighlightedCode';
import { MarkdownRenderer } from '../answer/MarkdownRenderer';
import { SandboxedHtml } from '../answer/SandboxedHtml';
import { FileFailure } from './FileNotices';
import { getFileExt, getLanguage } from './fileKinds';
import { prepareHtmlPreview } from './htmlPreview';
import type { LoadedFile } from './loadFile';
import { PdfView } from './PdfView';
import { SheetView } from './SheetView';
import { WordView } from './WordView';

/** Where a file is opened. Another object leads there again. */
export interface FilePlace {
  /**
   * Counts from 1. PdfView takes 1 off to find the page, and null or 0 leaves the scroll position
   * alone.
   */
  page?: number | null;
  sheet?: string | null;
}

export function FileContent({ file, place }: { file: LoadedFile; place?: FilePlace }): ReactElement {
  const { t } = useTranslation('components/agentChat');
  const { view, blob, text = '', filename, mimeType } = file;
  const failure = <FileFailure reason={t('wufayulan')} />;
  switch (view) {
    case 'html':
      // HTML goes in whole: it does not pass through TextStart, so no length limit applies here.
      return <SandboxedHtml html={prepareHtmlPreview(text)} title={filename} height="fill" />;
    case 'markdown':
      return (
        <div className="chat-sdk-file-text">
          <TextStart text={text} longest={LONGEST_MARKDOWN}>
            {(start) => <MarkdownRenderer text={start} />}
          </TextStart>
        </div>
      );
    case 'text':
      return <Code text={text} language={getLanguage(mimeType, filename)} />;
    case 'picture':
      return blob ? <Picture blob={blob} name={filename} /> : failure;
    case 'pdf':
      return blob ? <PdfView file={blob} place={place} /> : failure;
    case 'sheet':
      return blob ? <SheetView file={blob} place={place} /> : failure;
    case 'word':
      return blob ? <WordView file={blob} /> : failure;
    case 'none':
      return failure;
  }
}

// More than a page can lay out in a moment is left out.
const LONGEST_TEXT = 500_000;
/**
 * Lower than LONGEST_TEXT, so code of 300,000 characters is still shown whole, only without
 * colours.
 */
const LONGEST_COLOURED = 100_000;
const LONGEST_MARKDOWN = 100_000;

function Code({ text, language }: { text: string; language: string }) {
  // JSON that already has a line break counts as laid out and is left untouched.
  const code = useMemo(() => (language === 'json' && !text.includes('\n') ? breakLines(text) : text), [text, language]);
  return (
    <div className="chat-sdk-file-code">
      <TextStart text={code} longest={LONGEST_TEXT}>
        {(start) => <HighlightedCode code={start} language={text.length > LONGEST_COLOURED ? 'text' : language} />}
      </TextStart>
    </div>
  );
}

/** Programs write JSON in a single line. Here each record gets its own; the rest stays as it is, long numbers too. */
const breakLines = (json: string) =>
  json.replace(/"[^"\\]*(?:\\.[^"\\]*)*"|[}\]],/g, (part) => (part.startsWith('"') ? part : `${part}\n`));

interface TextStartProps {
  text: string;
  longest: number;
  children(start: string): ReactNode;
}

function TextStart({ text, longest, children }: TextStartProps) {
  const { t } = useTranslation('components/agentChat');
  if (text.length <= longest) return children(text);
  // The search runs backwards from `longest`, so the cut falls on a line end. A single line longer
  // than the limit has none, and is cut in its middle.
  const end = text.lastIndexOf('\n', longest);
  const start = text.slice(0, end > 0 ? end : longest);
  // The rest begins with the line break it was cut at, and trim() keeps that from counting as a
  // row. "a\nb\nc" with a limit of 2 shows "a" and counts 2.
  const rows = text.slice(start.length).trim().split('\n').length;
  return (
    <>
      {children(start)}
      <p className="chat-sdk-file-rest">{t('weixianshihangshu', { count: rows })}</p>
    </>
  );
}

function Picture({ blob, name }: { blob: Blob; name: string }) {
  const { t } = useTranslation('components/agentChat');
  const [address, setAddress] = useState<string>();
  const [isBroken, setBroken] = useState(false);
  useEffect(() => {
    // Of all pictures only this kind needs its type to be drawn.
    const picture = getFileExt(name) === 'svg' ? new Blob([blob], { type: 'image/svg+xml' }) : blob;
    // An object URL keeps its blob in memory until it is revoked, so the cleanup gives it back
    // when the picture changes or goes away.
    const created = URL.createObjectURL(picture);
    setAddress(created);
    return () => URL.revokeObjectURL(created);
  }, [blob, name]);
  if (isBroken) return <FileFailure reason={t('wenjianwufaduqu')} />;
  return (
    <div className="chat-sdk-file-picture">
      {address && <img src={address} alt={name} onError={() => setBroken(true)} />}
    </div>
  );
}
