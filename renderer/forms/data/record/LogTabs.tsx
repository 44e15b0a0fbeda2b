/*
 * Loads a record's entries through a `read` function given by the caller and draws them either as
 * a timeline of changes or as lists of source details. Both views share useEntries, which narrows
 * the untyped answer to a list of objects, so each cell only has to cope with missing properties.
 * Field names and values in the timeline are resolved against the fields in the table's store.
 */
import { Empty, Skeleton, Timeline } from 'antd';
import { useTranslation } from 'react-i18next';
import type { FormRecord } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord, listOf } from '../../../kernel/records';
import { listText } from '../../../shell/core/translations';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { displayValue } from '../../render/displayValue';
import { useTable } from '../table/RecordsTable';
import { useNames } from '../table/useNames';

interface LogListProps {
  read(record: Id): Promise<unknown>;
  record: FormRecord;
}

function useEntries({ read, record }: LogListProps) {
  // A record that has changed has a longer history.
  const version = `${record.id}:${record.update_time}:${JSON.stringify(record.approval_progress)}`;
  // The version is the key of the load: the same record with a new update_time or another approval
  // state gives another string, and the entries are read again.
  const { value, loading } = useLoaded(version, () => read(record.id));
  // Undefined stays undefined here, so that callers can tell "nothing has arrived" from an empty
  // list. Members that aren't objects are dropped.
  return { entries: value === undefined ? undefined : listOf(value).filter(isRecord), loading };
}

/**
 * The actions that have a translation under `log.`; nameOf shows others as they came.
 */
const ACTIONS = ['create', 'update', 'approve', 'unapprove'] as const;

/** Who has done what to the record, the newest first. */
export function LogList(props: LogListProps) {
  const { t } = useTranslation('pages/formRecords');
  const { entries, loading } = useEntries(props);
  if (!entries && loading) return <Skeleton active />;
  // Also reached when loading has ended without a value, not only for an empty list.
  if (!entries?.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('log.none')} />;
  const nameOf = (action: unknown) => {
    // The lookup narrows an unknown value to a key that exists: 'approve' becomes the text of
    // `log.approve`, 'archive' would appear as 'archive', and null as nothing.
    const known = ACTIONS.find((one) => one === action);
    return known ? t(`log.${known}`) : String(action ?? '');
  };
  return (
    <Timeline
      className="yqt-record-log"
      items={entries.map((entry, place) => ({
        key: String(entry.id ?? place),
        content: (
          <>
            <strong>{String(entry.operator ?? entry.creator ?? '')}</strong> {nameOf(entry.action)}
            <small>{formatTime(String(entry.create_time ?? ''))}</small>
            <Changes changes={listOf(entry.changes).filter(isRecord)} />
          </>
        ),
      }))}
    />
  );
}

function Changes({ changes }: { changes: Json[] }) {
  const { t } = useTranslation('pages/formRecords');
  const fields = useTable((state) => state.fields);
  const names = useNames();
  if (!changes.length) return null;
  return (
    <ul>
      {changes.map((change, place) => {
        // Undefined when the form no longer has a field at that path; the raw value is then shown
        // as a string.
        const field = fields.find(({ path }) => path === change.field);
        // The dash replaces an empty text, not a falsy value: for an unknown field null gives ''
        // and so '-', while 0 gives '0' and stays.
        const text = (value: unknown) =>
          (field ? displayValue(field.field, value, names).text : String(value ?? '')) || '-';
        return (
          <li key={place}>
            {t('log.changed', {
              field: change.title ?? change.field,
              old: text(change.old),
              now: text(change.new),
            })}
          </li>
        );
      })}
    </ul>
  );
}

/** From what an assistant has made the record. */
export function AiSource(props: LogListProps) {
  const { t } = useTranslation('pages/formRecords');
  const { entries, loading } = useEntries(props);
  if (!entries && loading) return <Skeleton active />;
  // Pairs of label and value in display order. Those with a falsy value are filtered out below, so
  // an entry shows only what it has.
  const rowsOf = (entry: Json) => [
    [t('source.agent'), entry.agent],
    [t('source.time'), formatTime(String(entry.create_time ?? ''))],
    [t('source.conversation'), entry.conversation_id],
    [t('source.files'), listText(listOf(entry.files).map(nameOfFile))],
    [t('source.text'), entry.text ?? entry.content],
  ];
  return (entries ?? []).map((entry, place) => (
    <dl key={place} className="yqt-record-source">
      {rowsOf(entry)
        .filter(([, value]) => value)
        .map(([label, value]) => (
          <div key={String(label)}>
            <dt>{String(label)}</dt>
            <dd>{String(value)}</dd>
          </div>
        ))}
    </dl>
  ));
}

/**
 * Takes a file given as an object, by its name or else its url, or as a plain value.
 */
const nameOfFile = (file: unknown): string => String(isRecord(file) ? (file.name ?? file.url ?? '') : file);
