/*
 * Lets an author upload a picture from their machine into a picture widget. The caller must render
 * the returned hidden input; choosing notes the widget's id and opens the file dialog, and the
 * input's change event then checks, stores and sets the picture.
 */
import { type ChangeEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { storePicture } from '../../../../../services/sheet';
import { feedback } from '../../../../../shell/core/feedback';
import type { Board } from '../Board';

export interface Pictures {
  /** Asks for the picture of a widget. */
  choose(id: string): void;
  /** The file chooser, which the page holds. */
  field: React.ReactNode;
}

/** Pictures of the author's machine on the dashboard. */
export function usePictures(board: Board | undefined): Pictures {
  const { t } = useTranslation('pages/adHocDashboard');
  const field = useRef<HTMLInputElement>(null);
  const chosen = useRef<string>(undefined);

  async function take({ target }: ChangeEvent<HTMLInputElement>): Promise<void> {
    // File and id are read before both are reset, as clearing the input also empties its list of
    // files.
    const file = target.files?.[0];
    const id = chosen.current;
    target.value = ''; // the same file can be chosen again
    chosen.current = undefined;
    if (!file) return;
    if (!file.type.startsWith('image/')) return void feedback?.message.error(t('notAPicture'));
    // A function rather than a value, because the answer can change during the upload.
    const isThere = () => board?.canvas.getControl(id ?? '')?.type === 'ImageData';
    if (!isThere()) return void feedback?.message.warning(t('pictureGone'));
    // A duration of 0 keeps the message open until it is closed in the finally block.
    const done = feedback?.message.loading(t('pictureUploading'), 0);
    try {
      const src = await storePicture(file);
      // The widget may be gone after the wait. The result is then dropped without a message, and
      // the loading message still closes.
      if (!isThere() || !board?.canvas.reportInstance) return;
      board.canvas.updateControl(id!, { chartConfig: { image: { src, srcList: [] } } });
      board.canvas.select(id!);
      feedback?.message.success(t('pictureUploaded'));
    } catch (error) {
      console.error('上传图片失败:', error);
      feedback?.message.error(t('pictureNotUploaded'));
    } finally {
      done?.();
    }
  }
  return {
    choose(id) {
      chosen.current = id;
      field.current?.click();
    },
    field: <input ref={field} type="file" accept="image/*" hidden aria-hidden onChange={(event) => void take(event)} />,
  };
}
