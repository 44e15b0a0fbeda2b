/*
 * Lists users page by page beside the columns of the chosen sheet, with a filter by name. Typed
 * text becomes the filter after a short pause and goes with both ids and the save count into
 * useTableData, which calls request for a page. The answer is normalised there: its rows go back
 * to the table data, its columns into state, from which the table's column list is built. Two refs
 * outlive the renders, one numbering the requests and one holding the save count last read for.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getUserExtensionPreview } from '../../../services/userExtension';
import { failureText } from '../../../shell/core/failures';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { type Query, useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { type ExtensionConfig, type ExtensionPreview, normalizeExtensionPreview } from './extension';

interface PreviewProps extends Omit<ExtensionConfig, 'enabled'> {
  /** Another number has the server read the sheet anew. */
  savedCount: number;
}

type Row = Record<string, unknown>;
/**
 * How long typing must rest before the filter text is taken over, in milliseconds.
 */
const TYPING_MS = 300;

/** The users with what the chosen sheet says of them. */
export function Preview({ sheet_id, username_field_id, savedCount }: PreviewProps) {
  const { t } = useTranslation('pages/userProperties');
  const message = useMessage();
  const [text, setText] = useState('');
  const [system_username, setUsername] = useState('');
  const [extension, setExtension] = useState<ExtensionPreview['columns']>([]);
  // Number of the newest request. An older one that answers late sees a higher number here and
  // leaves columns and messages alone.
  const turn = useRef(0);
  // Starts with the count at mounting, so the first request does not force a fresh read.
  const readFor = useRef(savedCount);
  // Each keystroke clears the timer of the one before, so a name typed quickly changes the filter
  // once.
  useEffect(() => {
    const timer = setTimeout(() => setUsername(text.trim()), TYPING_MS);
    return () => clearTimeout(timer);
  }, [text]);

  // The count is taken out under another name to keep it from the query; savedCount in the body is
  // therefore the prop.
  async function request({ p, count, savedCount: _saved, ...asked }: Query & { p: number; count: number }) {
    turn.current += 1;
    const own = turn.current;
    // Must be compared before the ref is overwritten. When the count goes from 0 to 1, the next
    // request sends true and the later pages send false.
    const force_refresh = readFor.current !== savedCount;
    readFor.current = savedCount;
    try {
      const query = { ...asked, page: p, page_size: count, force_refresh };
      const { columns, rows, total } = normalizeExtensionPreview(await getUserExtensionPreview(query));
      if (own === turn.current) setExtension(columns);
      return { results: rows, total };
    } catch (error) {
      if (own === turn.current) message.error(await failureText(error, t('previewLoadFailed')));
      // Thrown on after the message, so that the caller learns of the failure too.
      throw error;
    }
  }
  // The two ids count only as a pair: while one is missing, both are sent blank.
  const isChosen = Boolean(sheet_id && username_field_id);
  const { dataLayer } = useTableData<Row>({
    request,
    fixedParams: {
      sheet_id: isChosen ? sheet_id : '',
      username_field_id: isChosen ? username_field_id : '',
      ...{ system_username, savedCount },
    },
  });
  // The prefix keeps an extension column named username from sharing a key with the first fixed
  // column, while dataIndex still reads the bare name.
  const columns = useMemo<DynamicColumn<Row>[]>(
    () => [
      { key: 'username', title: t('username'), dataIndex: 'username', width: 160 },
      { key: 'realname', title: t('realname'), dataIndex: 'realname', width: 130 },
      ...extension.map(
        ({ key, title }): DynamicColumn<Row> => ({ key: `extension ${key}`, title, dataIndex: [key], width: 150 }),
      ),
    ],
    [t, extension],
  );
  const { dataSource, loading, hasFailed, pagination, refresh, handlePageChange } = dataLayer;
  return (
    <div className="yqt-extension-preview">
      <SearchFilter placeholder={t('filter')} onSearch={setText} />
      <DynamicTable<Row>
        columns={columns}
        dataSource={dataSource}
        rowKey="username"
        loading={loading}
        onRetry={hasFailed ? refresh : undefined}
        pagination={{ ...pagination, onChange: handlePageChange }}
      />
    </div>
  );
}
