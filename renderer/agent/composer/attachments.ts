import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { refusalOf } from '../../services/agent/quietApi';
import { feedback } from '../../shell/core/feedback';
import { listText } from '../../shell/core/translations';
import { releaseThumbnails, type UploadEntry } from './uploads';

export type FileSource = 'picked' | 'pasted';

type Upload = (file: File) => Promise<UploadEntry>;

interface FailedUpload {
  name: string;
  error: unknown;
}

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
   * Adds each file as soon as the server has it, and settles with those that could not be sent. One goes after the other:
   * the first may begin the conversation that the next one joins.
   */
  async add(files: readonly File[], upload: Upload): Promise<FailedUpload[]> {
    const failed: FailedUpload[] = [];
    const batch = this.#queue.then(async () => {
      for (const file of files) {
        try {
          const entry = await upload(file);
          this.#show([...this.#state.files, entry]);
        } catch (error) {
          failed.push({ name: file.name, error });
        }
      }
    });
    this.#queue = batch;
    this.#batches += 1;
    this.#show(this.#state.files);
    await batch;
    this.#batches -= 1;
    this.#show(this.#state.files);
    return failed;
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

/** The user hears which files could not be sent, and why when the server says so. */
export function useAttachments(attachments: Attachments, upload: Upload): ComposerFiles {
  const { t } = useTranslation('pages/dataApplication');
  const state = useSyncExternalStore(attachments.subscribe, attachments.getSnapshot);

  async function add(files: File[], source: FileSource) {
    if (!files.length) return;
    const failed = await attachments.add(files, upload);
    if (!failed.length) return;
    const [{ error }] = failed as [FailedUpload];
    console.error(source === 'pasted' ? '粘贴图片上传失败:' : '文件上传失败:', error);
    const names = listText(failed.map(({ name }) => name));
    const reason = refusalOf(error).error;
    feedback?.message.error(t(reason ? 'aiAgent.uploadRefused' : 'aiAgent.uploadFailed', { names, reason }));
  }
  return {
    ...state,
    add: (files, source) => void add(files, source),
    remove: (entry) => attachments.remove(entry),
  };
}
