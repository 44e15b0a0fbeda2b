import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { HighlightedCode } from '../answer/HighlightedCode';
import { MarkdownRenderer } from '../answer/MarkdownRenderer';
import { SandboxedHtml } from '../answer/SandboxedHtml';
import { FileFailure } from './FileFailure';
import { getLanguage } from './fileKinds';
import { prepareHtmlPreview } from './htmlPreview';
import type { LoadedFile } from './loadFile';
import { PdfView } from './PdfView';
import { SheetView } from './SheetView';

/** Where a file is opened. Another object leads there again. */
export interface FilePlace {
  page?: number | null;
  sheet?: string | null;
}

export function FileContent({ file, place }: { file: LoadedFile; place?: FilePlace }) {
  const { t } = useTranslation('components/agentChat');
  const { view, blob, text = '', filename, mimeType } = file;
  if (view === 'picture' && blob) return <Picture blob={blob} name={filename} />;
  if (view === 'html') return <SandboxedHtml html={prepareHtmlPreview(text)} title={filename} height="fill" />;
  if (view === 'markdown') {
    return (
      <div className="chat-sdk-file-text">
        <MarkdownRenderer text={text} />
      </div>
    );
  }
  if (view === 'text') {
    return (
      <div className="chat-sdk-file-code">
        <HighlightedCode code={text} language={getLanguage(mimeType, filename)} />
      </div>
    );
  }
  if (view === 'pdf' && blob) return <PdfView file={blob} place={place} />;
  if (view === 'sheet' && blob) return <SheetView file={blob} place={place} />;
  return <FileFailure reason={t('wufayulan')} />;
}

function Picture({ blob, name }: { blob: Blob; name: string }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const created = URL.createObjectURL(blob);
    setAddress(created);
    return () => URL.revokeObjectURL(created);
  }, [blob]);
  return <div className="chat-sdk-file-picture">{address && <img src={address} alt={name} />}</div>;
}
