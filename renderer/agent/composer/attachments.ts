import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { refusalOf } from '../../services/agent/quietApi';
import { feedback } from '../../shell/core/feedback';
import { releaseThumbnails, type UploadEntry } from './uploads';

export type FileSource = 'picked' | 'pasted';

interface AttachmentState {
  files: readonly UploadEntry[];
  isUploading: boolean;
}

/** Their addresses are released, or end with the window. */
const withoutThumbnails = (files: readonly UploadEntry[]): UploadEntry[] =>
  files.map(({ thumbUrl: _ended, ...file }) => file);

/** The files of one message. Uploads go on while nobody shows them. */
export class Attachments {
  #state: AttachmentState;
  #batches = 0;
  #queue: Promise<unknown> = Promise.resolve();
  readonly #listeners = new Set<() => void>();

  constructor(files: readonly UploadEntry[] = []) {
    this.#state = { files, isUploading: false };
  }

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  readonly getSnapshot = () => this.#state;

  /**
   * Adds the files of one batch, or none of them when `upload` fails. The batches go one after the other: the first may
   * begin the conversation that the next one joins.
   */
  async add(upload: () => Promise<UploadEntry[]>): Promise<void> {
    const batch = this.#queue.then(upload);
    this.#queue = batch.catch(() => {});
    this.#batches += 1;
    this.#show(this.#state.files);
    let entries: UploadEntry[] = [];
    try {
      entries = await batch;
    } finally {
      this.#batches -= 1;
      this.#show([...this.#state.files, ...entries]);
    }
  }

  remove(entry: UploadEntry): void {
    releaseThumbnails([entry]);
    this.#show(this.#state.files.filter((file) => file !== entry));
  }

  /** Takes files that were sent in vain. */
  giveBack(files: readonly UploadEntry[]): void {
    this.#show([...withoutThumbnails(files), ...this.#state.files]);
  }

  toJSON(): UploadEntry[] {
    return withoutThumbnails(this.#state.files);
  }

  clear(): void {
    releaseThumbnails(this.#state.files);
    this.#show([]);
  }

  #show(files: readonly UploadEntry[]): void {
    this.#state = { files, isUploading: this.#batches > 0 };
    for (const listener of this.#listeners) listener();
  }
}

export interface ComposerFiles extends AttachmentState {
  add(files: File[], source: FileSource): void;
  remove(entry: UploadEntry): void;
}

/** `upload` takes one batch, and fails as a whole; the user then hears the server's words, else `failure`. */
export function useAttachments(
  attachments: Attachments,
  upload: (files: File[]) => Promise<UploadEntry[]>,
  failure?: string,
): ComposerFiles {
  const { t } = useTranslation('pages/dataApplication');
  const state = useSyncExternalStore(attachments.subscribe, attachments.getSnapshot);

  async function add(files: File[], source: FileSource) {
    if (!files.length) return;
    try {
      await attachments.add(() => upload(files));
    } catch (error) {
      console.error(source === 'pasted' ? '粘贴图片上传失败:' : '文件上传失败:', error);
      feedback?.message.error(refusalOf(error).error || failure || t(`aiAgent.uploadFailed.${source}`));
    }
  }
  return {
    ...state,
    add: (files, source) => void add(files, source),
    remove: (entry) => attachments.remove(entry),
  };
}
