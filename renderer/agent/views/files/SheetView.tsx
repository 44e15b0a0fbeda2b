/*
 * Shows a workbook as one table at a time, with a tab for each sheet. readSheets turns the blob
 * into ready HTML and counts what it left out; those counts become the notes under the table. The
 * open tab is an index into that list, set by a click or by the sheet name in `place`.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { innerHtml } from '../../../kernel/html/markup';
import type { FilePlace } from './FileContent';
import { FileFailure, FileLoading } from './FileNotices';
import { readSheets, type SheetTable } from './readSheets';

export function SheetView({ file, place }: { file: Blob; place?: FilePlace }) {
  const { t } = useTranslation('components/agentChat');
  const [sheets, setSheets] = useState<SheetTable[]>();
  const [failure, setFailure] = useState('');
  const [active, setActive] = useState(0);

  useEffect(() => {
    const left = new AbortController();
    readSheets(file, left.signal).then(
      (read) => !left.signal.aborted && setSheets(read),
      (error: unknown) => !left.signal.aborted && setFailure(error instanceof Error ? error.message : String(error)),
    );
    return () => left.abort();
  }, [file]);

  useEffect(() => {
    // Gives -1 while the sheets are still being read or when no sheet has that name, and the open
    // tab then stays. It runs again once the sheets arrive.
    const wanted = sheets?.findIndex(({ name }) => name === place?.sheet) ?? -1;
    if (wanted >= 0) setActive(wanted);
  }, [sheets, place]);

  // The error's own text is not shown. A workbook without sheets counts as unreadable.
  if (failure || sheets?.length === 0) return <FileFailure reason={t('wenjianwufaduqu')} />;
  if (!sheets) return <FileLoading />;
  // Undefined when the index lies beyond the list, hence the checks below.
  const sheet = sheets[active];
  return (
    <div className="chat-sdk-sheets">
      <div className="chat-sdk-sheet">
        {sheet && <div dangerouslySetInnerHTML={innerHtml(sheet.html)} />}
        {sheet?.hiddenRows ? <p>{t('weixianshihangshu', { count: sheet.hiddenRows })}</p> : null}
        {sheet?.hiddenColumns ? <p>{t('weixianshilieshu', { count: sheet.hiddenColumns })}</p> : null}
      </div>
      <div className="chat-sdk-sheet-tabs" role="tablist">
        {sheets.map(({ name }, index) => (
          <button key={name} type="button" role="tab" aria-selected={index === active} onClick={() => setActive(index)}>
            {name}
          </button>
        ))}
      </div>
    </div>
  );
}
