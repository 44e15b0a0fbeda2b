/*
 * Shows the stored files or pictures of a field on a phone and lets the user add, cancel and
 * remove them. Both upload widgets share usePhoneUploads, which checks the picked files, sends
 * them in turn through useStoredFiles and asks before a removal; the widgets differ in their
 * texts, in their looks and in the preparation of photos. FileInput supplies the picked files, and
 * MobileImageAddress wraps the image widget for fields that store a plain address.
 */
import {
  CloseOutlined,
  DeleteOutlined,
  DownloadOutlined,
  LoadingOutlined,
  PlusOutlined,
  UploadOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import type { FileEntry } from '../../../contracts/form';
import type { TextKey } from '../../../locales/texts';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { downloadItem, formatFileSize, normalizeFileItems } from '../../../shell/ui/files/fileEntries';
import { ImagePreview } from '../../../shell/ui/files/ImagePreview';
import type { WidgetProps } from '../../render/registry';
import { type PhotoSettings, preparePhoto } from '../../render/widgets/upload/photo';
import { SentPart } from '../../render/widgets/upload/SentPart';
import { isAccepted, isTooLarge } from '../../render/widgets/upload/sendFile';
import { type UploadProps, useStoredFiles } from '../../render/widgets/upload/useUploads';
import { usePhoneText } from '../usePhoneText';

interface ImageUploadProps extends UploadProps, PhotoSettings {}

const LONGEST_NAME = 20;

/**
 * What sets files apart from images: the texts for refused picks, and an optional step that turns
 * a picked file into the one to be sent.
 */
interface UploadKind {
  tooLarge: TextKey<'components/phoneForm'>;
  tooMany: TextKey<'components/phoneForm'>;
  prepare?(file: File): Promise<File>;
}

/** Sends the files of a pick one after another, so that their entries keep its order; a phone's connection is slow. */
function usePhoneUploads(props: UploadProps, { tooLarge, tooMany, prepare }: UploadKind) {
  const { addons, accept = '', maxSize, maxCount = 0 } = props;
  const { t } = usePhoneText();
  const message = useMessage();
  // The preparation is handed on to useStoredFiles, so the checks in sendAll see each file as it
  // was picked.
  const { files, kept, running, upload, remove } = useStoredFiles(props, prepare);

  async function sendAll(picked: readonly File[]): Promise<void> {
    // One failed file doesn't hold up the others; the last error is kept and thrown after the
    // loop.
    let failure: unknown;
    for (const file of picked) {
      // A file of the wrong type or size is reported and skipped, and the loop goes on with the
      // next.
      if (!isAccepted(file, accept)) message.error(t('wrongType', { accept }));
      else if (isTooLarge(file, maxSize)) message.error(t(tooLarge, { size: maxSize }));
      else if (maxCount > 0 && kept().length >= maxCount) {
        // The count is asked for again before each file, because files holds the state of a past
        // render and misses what this loop has just sent. With a limit of 3, two kept and three
        // picked, the first is sent, the second brings the message, and the loop ends there so
        // that the third doesn't repeat it.
        message.error(t(tooMany, { count: maxCount }));
        break;
      } else {
        // Waiting here is what keeps the order of the pick; started together, a small file could
        // overtake a large one.
        await upload(file).catch((error) => {
          failure = error;
        });
      }
    }
    // Makes the promise given to waitFor fail, so that whoever waits learns that not everything
    // was sent.
    if (failure) throw failure;
  }

  function askToRemove(entry: FileEntry, name: string): void {
    // Shortened for the question alone: a name of 25 characters shows its first 20 and an
    // ellipsis.
    const short = name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME)}…` : name;
    showConfirm({
      title: t('removeTitle'),
      content: t('removeQuestion', { name: short }),
      okText: t('delete'),
      cancelText: t('cancel'),
      type: 'error',
      // Nothing is removed before the user confirms.
      onOk: () => remove(entry),
    });
  }
  // Each shown item keeps the entry it came from, since the widgets draw items while removal works
  // on entries.
  return {
    shown: files.flatMap((entry) => normalizeFileItems([entry]).map((item) => ({ entry, item }))),
    running,
    askToRemove,
    // The page's addons get the promise of the whole pick, not one for each file.
    pick: (picked: readonly File[]) => addons.waitFor(sendAll(picked)),
  };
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

/**
 * The input sits inside its label, so a tap on the children opens the file dialog.
 */
function FileInput({ onPick, className, children, ...input }: FileInputProps) {
  return (
    <label className={className}>
      {children}
      <input
        {...input}
        type="file"
        onChange={({ target }) => {
          // Copied into an array before the input is emptied, because emptying it can also empty
          // its FileList while the files are still being sent.
          onPick([...(target.files ?? [])]);
          target.value = ''; // so that the same file can be picked again
        }}
      />
    </label>
  );
}

export function MobileFileUpload(props: UploadProps) {
  const { t } = usePhoneText();
  const { shown, running, askToRemove, pick } = usePhoneUploads(props, {
    tooLarge: 'fileTooLarge',
    tooMany: 'tooManyFiles',
  });
  // A disabled or read-only field loses its pick and remove buttons, but stored files can still be
  // downloaded.
  const isFixed = props.disabled || props.readOnly;
  return (
    <div className="fm-files">
      {shown.map(({ entry, item }) => (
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
              onClick={() => askToRemove(entry, item.name)}
            />
          )}
        </div>
      ))}
      {running.map(({ id, name, percent, cancel }) => (
        <div key={id} className="fm-file">
          <LoadingOutlined />
          <span>{name}</span>
          <SentPart name={name} percent={percent} />
          <Button type="text" icon={<CloseOutlined />} aria-label={t('remove', { name })} onClick={cancel} />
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
  // The place of the previewed picture in shown; undefined while no preview is open.
  const [previewed, setPreviewed] = useState<number>();
  const { shown, running, askToRemove, pick } = usePhoneUploads(props, {
    tooLarge: 'imageTooLarge',
    tooMany: 'tooManyImages',
    // Prepares the photo with the widget's own settings and the user's profile, and passes on just
    // the resulting file.
    prepare: async (picked) => (await preparePhoto(picked, props, props.addons.globalProps.userProfile)).file,
  });
  const isFixed = props.disabled || props.readOnly;
  return (
    <div className="fm-images">
      {shown.map(({ entry, item }, place) => (
        <div key={item.url} className="fm-image">
          <button type="button" aria-label={item.name} onClick={() => setPreviewed(place)}>
            <img src={item.url} alt="" />
          </button>
          {!isFixed && (
            <button
              type="button"
              className="fm-image-remove"
              aria-label={t('remove', { name: item.name })}
              onClick={() => askToRemove(entry, item.name)}
            >
              <DeleteOutlined />
            </button>
          )}
        </div>
      ))}
      {running.map(({ id, name, percent, cancel }) => (
        <div key={id} className="fm-image" title={name}>
          <LoadingOutlined />
          <SentPart name={name} percent={percent} />
          <button type="button" className="fm-image-remove" aria-label={t('remove', { name })} onClick={cancel}>
            <CloseOutlined />
          </button>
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
      <ImagePreview images={shown.map(({ item }) => item)} current={previewed} onChange={setPreviewed} />
    </div>
  );
}

/** For fields that keep the address of a picture alone. */
export function MobileImageAddress({
  value,
  onChange,
  ...props
}: Omit<ImageUploadProps, 'value' | 'onChange'> & WidgetProps<string>) {
  // Wraps the address in a file entry and unwraps it again. '/img/cat.png' gets the name
  // 'cat.png', and an empty value gives no entry. The change may arrive as one entry or a list, so
  // it is flattened and the first address taken; with no entry left, onChange gets undefined.
  return (
    <MobileImageUpload
      {...props}
      maxCount={1}
      value={value ? { url: value, name: value.split('/').at(-1) ?? value, type: '' } : undefined}
      onChange={(entry) => onChange?.([entry].flat()[0]?.url)}
    />
  );
}
