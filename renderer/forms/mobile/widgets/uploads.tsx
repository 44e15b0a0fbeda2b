import { DeleteOutlined, DownloadOutlined, LoadingOutlined, PlusOutlined, UploadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { FileEntry } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { downloadItem, formatFileSize, normalizeFileItems, parseRawValue } from '../../../shell/ui/files/fileEntries';
import { ImagePreview } from '../../../shell/ui/files/ImagePreview';
import { getUserDisplayName } from '../../../shell/ui/userName';
import { useRenderContext } from '../../render/context';
import type { WidgetProps } from '../../render/registry';
import { compressImage, stampPhotoWatermark, type WatermarkItem } from '../../render/widgets/upload/photo';
import { isAccepted, isTooLarge, type SendSettings, sendFile } from '../../render/widgets/upload/sendFile';
import { usePhoneText } from '../usePhoneText';

interface UploadProps extends WidgetProps<FileEntry | FileEntry[]>, Omit<SendSettings, 'signal'> {
  accept?: string;
  /** In MB. */
  maxSize?: number;
}

interface ImageUploadProps extends UploadProps {
  watermark?: boolean;
  watermarkItems?: WatermarkItem[];
  submitter?: string;
  compress?: boolean;
  quality?: number;
}

const USUAL_QUALITY = 80;
const LONGEST_NAME = 20;

const entriesOf = (value: unknown): FileEntry[] =>
  parseRawValue(value).filter(
    (entry): entry is FileEntry & Record<string, unknown> => isRecord(entry) && Boolean(entry.url),
  );

interface UploadKind {
  /** Keys of its messages. */
  tooLarge: string;
  tooMany: string;
  prepare?(file: File): Promise<File>;
}

/**
 * Sends the files of a pick one after another, so that their entries keep its order. A phone's connection is slow, and
 * the user may pick more meanwhile: each entry joins the list as it is then.
 */
function usePhoneUploads(props: UploadProps, { tooLarge, tooMany, prepare = async (file) => file }: UploadKind) {
  const { value, onChange, addons, accept = '', maxSize, maxCount = 0, action, name, data, path } = props;
  const { globalConfig } = useRenderContext();
  const { t } = usePhoneText();
  const message = useMessage();
  const [running, setRunning] = useState<{ uid: string; name: string }[]>([]);
  const entries = entriesOf(value);
  const kept = useRef(entries);
  const shown = useRef(value);
  if (shown.current !== value) {
    shown.current = value;
    kept.current = entries;
  }
  const latest = useRef(onChange);
  latest.current = onChange;
  const leaving = useRef(new AbortController());
  useEffect(() => {
    const left = new AbortController();
    leaving.current = left;
    return () => left.abort();
  }, []);

  const store = (next: FileEntry[]) => {
    kept.current = next;
    latest.current?.(maxCount === 1 ? (next[0] ?? null) : next);
  };

  async function send(file: File, uid: string): Promise<void> {
    setRunning((list) => [...list, { uid, name: file.name }]);
    const { signal } = leaving.current;
    try {
      const settings = { action: action ?? globalConfig.uploadAction, name, data, path, signal };
      const entry = await sendFile(await prepare(file), file, settings);
      signal.throwIfAborted();
      if (!kept.current.some(({ url }) => url === entry.url)) store([...kept.current, entry]);
      message.success(t('uploaded', { name: file.name }));
    } catch (error) {
      console.error('Upload failed:', error);
      message.error(t('uploadFailed', { name: file.name }));
      throw error;
    } finally {
      setRunning((list) => list.filter((one) => one.uid !== uid));
    }
  }

  async function sendAll(files: readonly File[]): Promise<void> {
    let failure: unknown;
    for (const [place, file] of files.entries()) {
      if (!isAccepted(file, accept)) message.error(t('wrongType', { accept }));
      else if (isTooLarge(file, maxSize)) message.error(t(tooLarge, { size: maxSize }));
      else if (maxCount > 0 && kept.current.length >= maxCount)
        return void message.error(t(tooMany, { count: maxCount }));
      else
        await send(file, `${Date.now()}-${place}-${Math.random().toString(36).slice(2)}`).catch(
          (error) => (failure = error),
        );
    }
    if (failure) throw failure;
  }

  function remove(place: number, shownName: string): void {
    const short = shownName.length > LONGEST_NAME ? `${shownName.slice(0, LONGEST_NAME)}…` : shownName;
    showConfirm({
      title: t('removeTitle'),
      content: t('removeQuestion', { name: short }),
      okText: t('delete'),
      cancelText: t('cancel'),
      type: 'error',
      onOk: () => store(kept.current.toSpliced(place, 1)),
    });
  }
  return { entries, running, remove, pick: (files: readonly File[]) => addons.waitFor(sendAll(files)) };
}

interface FileInputProps {
  id?: string;
  accept?: string;
  multiple: boolean;
  disabled?: boolean;
  className: string;
  onPick(files: File[]): void;
  children: ReactNode;
}

function FileInput({ onPick, className, children, ...input }: FileInputProps) {
  return (
    <label className={className}>
      {children}
      <input
        {...input}
        type="file"
        onChange={({ target }) => {
          onPick([...(target.files ?? [])]);
          target.value = ''; // so that the same file can be picked again
        }}
      />
    </label>
  );
}

export function MobileFileUpload(props: UploadProps) {
  const { t } = usePhoneText();
  const { entries, running, remove, pick } = usePhoneUploads(props, {
    tooLarge: 'fileTooLarge',
    tooMany: 'tooManyFiles',
  });
  const isFixed = props.disabled || props.readOnly;
  return (
    <div className="fm-files">
      {normalizeFileItems(entries).map((item, place) => (
        <div key={item.url} className="fm-file">
          <span>{item.name}</span>
          <small>{formatFileSize(item.size)}</small>
          <Button
            type="text"
            icon={<DownloadOutlined />}
            aria-label={t('download', { name: item.name })}
            onClick={() => void downloadItem(item)}
          />
          {!isFixed && (
            <Button
              type="text"
              danger
              icon={<DeleteOutlined />}
              aria-label={t('remove', { name: item.name })}
              onClick={() => remove(place, item.name)}
            />
          )}
        </div>
      ))}
      {running.map(({ uid, name }) => (
        <div key={uid} className="fm-file">
          <LoadingOutlined />
          <span>{name}</span>
        </div>
      ))}
      {!isFixed && (
        <FileInput
          id={props.id}
          className="fm-pick"
          accept={props.accept}
          multiple={props.maxCount !== 1}
          onPick={pick}
        >
          <UploadOutlined /> {t('pickFiles')}
        </FileInput>
      )}
    </div>
  );
}

export function MobileImageUpload(props: ImageUploadProps) {
  const { t } = usePhoneText();
  const { watermark, watermarkItems = [], submitter, compress, quality, addons } = props;
  const [previewed, setPreviewed] = useState<number>();
  const { entries, running, remove, pick } = usePhoneUploads(props, {
    tooLarge: 'imageTooLarge',
    tooMany: 'tooManyImages',
    async prepare(picked) {
      const user = addons.globalProps.userProfile;
      const name = submitter || (isRecord(user) ? getUserDisplayName(user) : undefined);
      const file =
        watermark && watermarkItems.length ? await stampPhotoWatermark(picked, watermarkItems, name) : picked;
      return compress ? (await compressImage(file, Number(quality) || USUAL_QUALITY)).file : file;
    },
  });
  const images = normalizeFileItems(entries);
  const isFixed = props.disabled || props.readOnly;
  return (
    <div className="fm-images">
      {images.map((image, place) => (
        <div key={image.url} className="fm-image">
          <button type="button" aria-label={image.name} onClick={() => setPreviewed(place)}>
            <img src={image.url} alt="" />
          </button>
          {!isFixed && (
            <button
              type="button"
              className="fm-image-remove"
              aria-label={t('remove', { name: image.name })}
              onClick={() => remove(place, image.name)}
            >
              <DeleteOutlined />
            </button>
          )}
        </div>
      ))}
      {running.map(({ uid, name }) => (
        <div key={uid} className="fm-image" title={name}>
          <LoadingOutlined />
        </div>
      ))}
      {!isFixed && (
        <FileInput
          id={props.id}
          className="fm-image fm-image-add"
          accept={props.accept || 'image/*'}
          multiple={props.maxCount !== 1}
          onPick={pick}
        >
          <PlusOutlined />
          {t('pickImages')}
        </FileInput>
      )}
      <ImagePreview images={images} current={previewed} onChange={setPreviewed} />
    </div>
  );
}

/** For fields that keep the address of a picture alone. */
export function MobileImageAddress({
  value,
  onChange,
  ...props
}: Omit<ImageUploadProps, 'value' | 'onChange'> & WidgetProps<string>) {
  return (
    <MobileImageUpload
      {...props}
      maxCount={1}
      value={value ? { url: value, name: value.split('/').at(-1) ?? value, type: '' } : undefined}
      onChange={(entry) => onChange?.([entry].flat()[0]?.url)}
    />
  );
}
