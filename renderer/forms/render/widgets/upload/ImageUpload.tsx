/*
 * Draws the picture field of a form as tiles: the stored pictures, the ones being sent, and one
 * for adding more. A whole pick goes to start from useUploads, which drops what is too large or
 * too many and then has each photo prepared by the callback given to the hook, with watermark and
 * compression, before it is sent. Stored pictures come from the field's value, and a click on one
 * opens the preview at its place.
 */
import { CloseOutlined, LoadingOutlined, PlusOutlined } from '@ant-design/icons';
import { Upload } from 'antd';
import { useState } from 'react';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { normalizeFileItems } from '../../../../shell/ui/files/fileEntries';
import { ImagePreview } from '../../../../shell/ui/files/ImagePreview';
import { useFormText } from '../../context';
import { escapeHtml } from '../../displayValue';
import { registerWidget, type WidgetProps } from '../../registry';
import { type PhotoSettings, preparePhoto } from './photo';
import { SentPart } from './SentPart';
import { type UploadProps, useUploads } from './useUploads';

interface ImageUploadProps extends UploadProps, PhotoSettings {}

function ImageUpload(props: ImageUploadProps) {
  const { addons, disabled, readOnly, id, maxCount } = props;
  const t = useFormText();
  const message = useMessage();
  // An index into shown, not into files; undefined means that the preview is closed.
  const [previewed, setPreviewed] = useState<number>();
  // Runs after the size check, so maxSize applies to the photo as picked and not to the compressed
  // one. An error thrown here counts as a failed upload.
  const { files, running, start, remove } = useUploads(props, async (picked) => {
    const { file, compressed } = await preparePhoto(picked, props, addons.globalProps.userProfile);
    if (compressed) message.info(t('setting.image_compressed'));
    return file;
  });
  const shown = files.flatMap((entry) => normalizeFileItems([entry]).map((image) => ({ entry, image })));
  // With a maxCount of 1 the tile stays, because a new picture replaces the old one. With 3, two
  // stored and one running hide it. Without a maxCount, Number gives NaN and the field is never
  // full.
  const isFull = Number(maxCount) > 1 && files.length + running.length >= Number(maxCount);
  return (
    <div className="fr-images">
      {shown.map(({ entry, image }, place) => (
        <div key={image.url} className="fr-image">
          <button type="button" title={image.name} aria-label={image.name} onClick={() => setPreviewed(place)}>
            <img src={image.url} alt="" />
          </button>
          {!disabled && !readOnly && (
            <button
              type="button"
              className="fr-image-remove"
              aria-label={t('remove_file', { name: image.name })}
              onClick={() => remove(entry)}
            >
              <CloseOutlined />
            </button>
          )}
        </div>
      ))}
      {running.map(({ id: upload, name, percent, cancel }) => (
        <div key={upload} className="fr-image" title={name}>
          <LoadingOutlined />
          <SentPart name={name} percent={percent} />
          <button type="button" className="fr-image-remove" aria-label={t('remove_file', { name })} onClick={cancel}>
            <CloseOutlined />
          </button>
        </div>
      ))}
      {!readOnly && !isFull && (
        <Upload
          id={id}
          accept={props.accept || 'image/*'}
          multiple={maxCount !== 1}
          showUploadList={false}
          disabled={disabled}
          beforeUpload={(file, picked) => {
            // antd calls this for each file with the same whole pick. Waiting for the last one
            // starts the pick once, so that the warning about too many files comes once too.
            if (file === picked.at(-1)) start(picked, 'image_size_exceed_tip');
            return false;
          }}
        >
          <button type="button" className="fr-image fr-image-add" disabled={disabled} aria-label={t('upload_image')}>
            <PlusOutlined />
            {t('upload_image')}
          </button>
        </Upload>
      )}
      {readOnly && !shown.length && '-'}
      {previewed !== undefined && (
        <ImagePreview images={shown.map(({ image }) => image)} current={previewed} onChange={setPreviewed} />
      )}
    </div>
  );
}

registerWidget({
  widget: 'imageUpload',
  component: ImageUpload,
  readOnlyComponent: (props: WidgetProps & ImageUploadProps) => <ImageUpload {...props} readOnly />,
  // The address goes into an attribute, so it is escaped there.
  display: (value) => {
    const images = normalizeFileItems(value);
    return {
      text: images.map(({ name }) => name).join('、'),
      html: images.map(({ url }) => `<img class="img-thumb" src="${escapeHtml(url)}" alt="">`).join(' '),
    };
  },
});
