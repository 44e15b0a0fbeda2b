/*
 * Draws the file field of a form: an upload button, the files it holds and those still on their
 * way. A picked file passes through take, which checks its type and asks the page's own check, and
 * then through start from useUploads, which checks size and room and sends it. The finished list
 * is read from the field's value and the running one from the hook's state, so a file changes
 * lists when its upload ends. The registration below adds a read-only view and a text and HTML
 * form of the value.
 */
import { CloseOutlined, LoadingOutlined, UploadOutlined } from '@ant-design/icons';
import { Button, Upload } from 'antd';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { FileRow } from '../../../../shell/ui/files/FileRow';
import { normalizeFileItems } from '../../../../shell/ui/files/fileEntries';
import { useFormText } from '../../context';
import { escapeHtml } from '../../displayValue';
import { registerWidget, type WidgetProps } from '../../registry';
import { fixedText } from '../fixedTexts';
import { SentPart } from './SentPart';
import { isAccepted } from './sendFile';
import { type UploadProps, useUploads } from './useUploads';

interface FileUploadProps extends UploadProps {
  /** The page's own check: false keeps a file back. */
  beforeUpload?(file: File, picked: File[]): unknown;
}

function FileUpload(props: FileUploadProps) {
  const { accept = '', beforeUpload, disabled, readOnly, id, maxCount } = props;
  const t = useFormText();
  const message = useMessage();
  const { files, running, start, remove } = useUploads(props);

  async function take(file: File, picked: File[]): Promise<void> {
    // A browser treats accept only as a hint for its dialog, so the type is checked again here. An
    // empty accept lets any file through.
    if (!isAccepted(file, accept)) return void message.error(t('file_format_not_allowed', { formats: accept }));
    // Only a strict false keeps the file back; a check that returns nothing lets it go on.
    if (typeof beforeUpload === 'function' && (await beforeUpload(file, picked)) === false) return;
    // Files arrive here one by one, and start counts those underway at once, so with a maxCount of
    // 2 the third of a pick finds no room.
    start([file], 'file_size_exceed_tip');
  }
  return (
    <div className="fr-upload">
      {!readOnly && (
        <Upload
          id={id}
          multiple={maxCount !== 1}
          accept={accept || undefined}
          showUploadList={false}
          disabled={disabled}
          beforeUpload={(file, picked) => {
            // Returning false keeps antd from sending the file itself; take does that on its own
            // time.
            void take(file, picked);
            return false;
          }}
        >
          <Button icon={<UploadOutlined />} disabled={disabled}>
            {t('upload')}
          </Button>
        </Upload>
      )}
      {files.length + running.length > 0 && (
        <ul className="yqt-file-list">
          {files.map((entry) => {
            // Entries are normalized singly so that remove gets the stored entry that belongs to
            // the row.
            const [item] = normalizeFileItems([entry]);
            return (
              item && (
                <FileRow key={entry.url} item={item} saveText={t('download_file', { name: item.name })}>
                  {!disabled && !readOnly && (
                    <Button
                      type="text"
                      size="small"
                      icon={<CloseOutlined />}
                      aria-label={t('remove_file', { name: item.name })}
                      onClick={() => remove(entry)}
                    />
                  )}
                </FileRow>
              )
            );
          })}
          {running.map(({ id: upload, name, percent, cancel }) => (
            <li key={upload}>
              <LoadingOutlined />
              <span>{name}</span>
              <SentPart name={name} percent={percent} />
              <Button
                type="text"
                size="small"
                icon={<CloseOutlined />}
                aria-label={t('remove_file', { name })}
                onClick={cancel}
              />
            </li>
          ))}
        </ul>
      )}
      {readOnly && !files.length && '-'}
    </div>
  );
}

registerWidget({
  widget: 'upload',
  component: FileUpload,
  readOnlyComponent: (props: WidgetProps & UploadProps) => <FileUpload {...props} readOnly />,
  display: (value, _field, { locale }) => {
    const names = normalizeFileItems(value).map(({ name }) => name || fixedText('print_file_fallback', locale));
    // File names are free text, so they are escaped for the HTML but not for the plain text.
    const items = names.map((name) => `<li>${escapeHtml(name)}</li>`).join('');
    return { text: names.join(locale === 'en-US' ? ', ' : '、'), html: `<ul class="file-list">${items}</ul>` };
  },
});
