import { useLayoutEffect, useRef, useState } from 'react';
import type { FileEntry } from '../../../../contracts/form';
import { isRecord } from '../../../../kernel/records';
import type { TextKey } from '../../../../locales/texts';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { parseRawValue } from '../../../../shell/ui/files/fileEntries';
import { useRenderContext } from '../../context';
import type { WidgetProps } from '../../registry';
import { namedWidget } from '../../schema/widgetName';
import { isTooLarge, type SendSettings, sendFile } from './sendFile';

export type StoredFiles = FileEntry | FileEntry[];

export interface UploadProps extends WidgetProps<StoredFiles>, Omit<SendSettings, 'signal' | 'onSent'> {
  /** In MB. */
  maxSize?: number;
  accept?: string;
}

const entriesOf = (value: unknown): FileEntry[] =>
  parseRawValue(value).flatMap((entry) => {
    if (isRecord(entry)) return entry as unknown as FileEntry;
    return typeof entry === 'string' ? { url: entry, name: '', type: '' } : [];
  });

export interface Running {
  id: number;
  name: string;
  /** How much of it has gone, once that is known. */
  percent?: number;
  cancel(): void;
}

let lastId = 0;

type Prepare = (file: File) => Promise<File>;

/**
 * Sends files and keeps their entries. All of them add to what the form holds when they end, so that two that end together
 * don't overwrite each other. A field that leaves the view meanwhile, as with its row, gets its files too.
 */
export function useStoredFiles(props: UploadProps, prepare: Prepare = async (file) => file) {
  const { engine, globalConfig, t } = useRenderContext();
  const message = useMessage();
  const [running, setRunning] = useState<Running[]>([]);
  /** Also those that the next drawing will show. */
  const underway = useRef(0);
  const latest = useRef(props);
  latest.current = props;
  const isSingle = props.maxCount === 1;
  const kept = () => entriesOf(latest.current.addons.getValueByPath(latest.current.addons.dataPath));
  // A single picture is stored as it is, a single file as a list of one.
  const isPicture = namedWidget(props.schema) === 'imageUpload';
  const store = (entries: FileEntry[]) => latest.current.onChange?.(isSingle && isPicture ? entries[0] : entries);

  const isShown = useRef(false);
  const isSamePlace = useRef<() => boolean>(() => true);
  useLayoutEffect(() => {
    isSamePlace.current = engine.followPlace(props.addons.dataPath);
  });
  useLayoutEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function upload(file: File): Promise<void> {
    lastId += 1;
    const id = lastId;
    const own = new AbortController();
    const signal = AbortSignal.any([engine.recordSignal, own.signal]);
    underway.current += 1;
    setRunning((list) => [...list, { id, name: file.name || t('uploading'), cancel: () => own.abort() }]);
    try {
      const ready = await prepare(file);
      const { action, name, data, path } = latest.current;
      const { uploadAction } = globalConfig;
      const onSent = (percent: number) =>
        setRunning((list) => list.map((entry) => (entry.id === id ? { ...entry, percent } : entry)));
      const entry = await sendFile(ready, file, { action, uploadAction, name, data, path, signal, onSent });
      signal.throwIfAborted();
      if (!isShown.current && !isSamePlace.current()) return; // its row has gone, and another one may stand there
      if (isSingle) store([entry]);
      else if (!kept().some(({ url }) => url === entry.url)) store([...kept(), entry]);
      message.success(`${file.name} ${t('upload_success')}`);
    } catch (error) {
      if (own.signal.aborted) return; // as the user wanted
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
    files: entriesOf(props.value),
    /** As they are now, also before the next drawing shows them. */
    kept,
    running,
    underway,
    upload,
    remove: (entry: FileEntry) => store(kept().filter(({ url }) => url !== entry.url)),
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
  function start(picked: readonly File[], tooLarge: TextKey<'components/formRender'>): void {
    const room = isSingle || !maxCount ? Number.POSITIVE_INFINITY : maxCount - kept().length - underway.current;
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
