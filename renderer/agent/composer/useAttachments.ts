import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { feedback } from '../../shell/core/feedback';
import { releaseThumbnails, type UploadEntry } from './uploads';

export type FileSource = 'picked' | 'pasted';

/** The files of the message being written. `upload` takes one batch, and fails as a whole. */
export function useAttachments(upload: (files: File[], source: FileSource) => Promise<UploadEntry[]>) {
  const { t } = useTranslation('pages/dataApplication');
  const [files, setFiles] = useState<UploadEntry[]>([]);
  const [batches, setBatches] = useState(0);
  const current = useRef({ files, upload });
  current.current = { files, upload };
  const queue = useRef(Promise.resolve());
  const isGone = useRef(false);

  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      releaseThumbnails(current.current.files);
    };
  }, []);

  /** The batches go one after the other: the first may begin the conversation that the next one joins. */
  const add = useCallback(
    (chosen: File[], source: FileSource) => {
      if (!chosen.length) return;
      setBatches((count) => count + 1);
      queue.current = queue.current.then(async () => {
        try {
          const entries = await current.current.upload(chosen, source);
          if (isGone.current) releaseThumbnails(entries);
          else setFiles((before) => [...before, ...entries]);
        } catch (error) {
          console.error(source === 'pasted' ? '粘贴图片上传失败:' : '文件上传失败:', error);
          if (!isGone.current) feedback?.message.error(t(`aiAgent.uploadFailed.${source}`));
        }
        setBatches((count) => count - 1);
      });
    },
    [t],
  );
  const remove = useCallback((entry: UploadEntry) => {
    releaseThumbnails([entry]);
    setFiles((before) => before.filter((file) => file !== entry));
  }, []);
  const clear = useCallback(() => {
    releaseThumbnails(current.current.files);
    setFiles([]);
  }, []);

  const isUploading = batches > 0;
  return useMemo(() => ({ files, isUploading, add, remove, clear }), [files, isUploading, add, remove, clear]);
}

export type Attachments = ReturnType<typeof useAttachments>;
