/*
 * Shows a group of pictures in antd's preview and adds a download button to its action bar. The
 * owner holds the state: `current` says which picture is open, and stepping or closing only
 * reports back through `onChange`.
 */
import { DownloadOutlined } from '@ant-design/icons';
import { Image } from 'antd';
import { Children, cloneElement, type ReactElement, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { type AttachmentItem, downloadItem } from './fileEntries';

interface ImagePreviewProps {
  images: readonly AttachmentItem[];
  /** The picture shown; nothing while the preview is closed. */
  current: number | undefined;
  onChange(current: number | undefined): void;
}

const DOWNLOAD = 'download';

/** Pictures over the whole window, to step through, turn, enlarge and save. */
export function ImagePreview({ images, current, onChange }: ImagePreviewProps) {
  const { t } = useTranslation('components/files');
  const withDownload = (bar: ReactElement<{ children?: ReactNode }>, shown: number) => {
    // `toArray` rewrites keys, so "download" comes back with a prefix; that is why the check below
    // compares the end of the key.
    const actions = Children.toArray(bar.props.children) as ReactElement[];
    const image = images[shown];
    if (!image || actions.some(({ key }) => String(key).endsWith(DOWNLOAD))) return bar;
    const download = (
      <button
        key={DOWNLOAD}
        type="button"
        className="ant-image-preview-actions-action"
        aria-label={t('download')}
        title={t('download')}
        onClick={(event) => {
          // Keeps the click from reaching the handlers of the elements around the button.
          event.stopPropagation();
          void downloadItem(image);
        }}
      >
        <DownloadOutlined />
      </button>
    );
    // The button becomes the third action, or the last where there are fewer than two others.
    return cloneElement(bar, {}, ...actions.slice(0, 2), download, ...actions.slice(2));
  };
  return (
    <Image.PreviewGroup
      items={images.map(({ url, name }) => ({ src: url, alt: name }))}
      preview={{
        open: current !== undefined,
        current: current ?? 0,
        // Only closing is passed on, as opening follows from `current`.
        onOpenChange: (isOpen) => {
          if (!isOpen) onChange(undefined);
        },
        onChange,
        actionsRender: (bar, info) => withDownload(bar as ReactElement<{ children?: ReactNode }>, info.current),
      }}
    />
  );
}
