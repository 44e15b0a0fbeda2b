import { useEffect, useRef, useState } from 'react';
import type { FileEntry } from '../../../../contracts/form';
import { isRecord } from '../../../../kernel/records';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { parseRawValue } from '../../../../shell/ui/files/fileEntries';
import { useRenderContext } from '../../context';
import type { WidgetProps } from '../../registry';
import { isTooLarge, type SendSettings, sendFile } from './sendFile';

export type StoredFiles = FileEntry | FileEntry[];

export interface UploadProps extends WidgetProps<StoredFiles>, Omit<SendSettings, 'signal'> {
  /** In MB. */
  maxSize?: number;
  accept?: string;
}

const entriesOf = (value: unknown): FileEntry[] =>
  parseRawValue(value).flatMap((entry) => {
    if (isRecord(entry)) return entry as unknown as FileEntry;
    return typeof entry === 'string' ? { url: entry, name: '', type: '' } : [];
  });

interface Running {
  id: number;
  name: string;
}

let lastId = 0;

type Prepare = (file: File) => Promise<File>;

/** Sends files and keeps their entries. All of them add to one list, so that two that end together don't overwrite each other. */
export function useStoredFiles(props: UploadProps, prepare: Prepare = async (file) => file) {
  const { value, onChange, action, name, data, path, maxCount } = props;
  const { globalConfig, t } = useRenderContext();
  const message = useMessage();
  const [running, setRunning] = useState<Running[]>([]);
  const isSingle = maxCount === 1;
  const files = entriesOf(value);
  const kept = useRef(files);
  const shown = useRef(value);
  if (shown.current !== value) {
    shown.current = value;
    kept.current = files;
  }
  /** Also those that the next drawing will show. */
  const underway = useRef(0);
  const latest = useRef(onChange);
  latest.current = onChange;
  const leaving = useRef(new AbortController());
  useEffect(() => {
    const left = new AbortController();
    leaving.current = left;
    return () => left.abort();
  }, []);

  const store = (entries: FileEntry[]) => {
    kept.current = entries;
    latest.current?.(isSingle ? entries[0] : entries);
  };

  async function upload(file: File): Promise<void> {
    lastId += 1;
    const id = lastId;
    underway.current += 1;
    setRunning((list) => [...list, { id, name: file.name || t('uploading') }]);
    const { signal } = leaving.current;
    try {
      const ready = await prepare(file);
      const entry = await sendFile(ready, file, {
        action,
        uploadAction: globalConfig.uploadAction,
        name,
        data,
        path,
        signal,
      });
      // The field is gone, and its place may belong to another row.
      signal.throwIfAborted();
      if (isSingle) store([entry]);
      else if (!kept.current.some(({ url }) => url === entry.url)) store([...kept.current, entry]);
      message.success(`${file.name} ${t('upload_success')}`);
    } catch (error) {
      if (signal.aborted) throw error; // the user has gone on, and it was no failure
      console.error('Failed to process image:', error);
      message.error(`${file.name} ${t('upload_fail')}`);
      throw error;
    } finally {
      underway.current -= 1;
      setRunning((list) => list.filter((entry) => entry.id !== id));
    }
  }

  return {
    files,
    /** As they are now, also before the next drawing shows them. */
    kept,
    running,
    underway,
    upload,
    remove: (entry: FileEntry) => store(kept.current.filter(({ url }) => url !== entry.url)),
  };
}

/** Sends the files of a pick side by side; the form waits for them with its submit. */
export function useUploads(props: UploadProps, prepare?: Prepare) {
  const { addons, maxSize, maxCount = 0 } = props;
  const { t } = useRenderContext();
  const message = useMessage();
  const { kept, underway, upload, ...stored } = useStoredFiles(props, prepare);
  const isSingle = maxCount === 1;

  /** Files that are too large, or one too many, don't set out. */
  function start(picked: readonly File[], tooLarge: string): void {
    const room = isSingle || !maxCount ? Number.POSITIVE_INFINITY : maxCount - kept.current.length - underway.current;
    const fitting = picked.filter((file) => {
      const isRefused = isTooLarge(file, maxSize);
      if (isRefused) message.error(t(tooLarge, { size: maxSize }));
      return !isRefused;
    });
    const taken = fitting.slice(isSingle ? -1 : 0).slice(0, Math.max(0, room));
    if (!isSingle && taken.length < fitting.length) message.warning(t('most_files', { count: maxCount }));
    for (const file of taken) addons.waitFor(upload(file));
  }

  return { ...stored, start };
}
