/*
 * Uploads a file and keeps its address together with a name that can be edited. UploadButton does
 * the sending and hands the file and its address to its parent, so other fields can use it too.
 * FileField stores both as one JSON text, or "" once the file is removed.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Input, Upload } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { uploadFileAPI } from '../../../../services/flowNode';
import { type FileValue, readFileValue } from '../../form/fileValue';
import type { FieldProps } from '../../form/types';

/** Button that keeps a file on the server. After a failure, of which the client has told, all is as before. */
export function UploadButton({
  accept,
  disabled,
  onUpload,
}: {
  accept?: string;
  disabled?: boolean;
  /**
   * Called only once the server has answered with the address.
   */
  onUpload(file: File, url: string): void;
}) {
  const { t } = useTranslation('pages/flowForm');
  const [isBusy, setBusy] = useState(false);
  async function upload(file: File) {
    // Blocks the button while a file is on its way, so uploads from it can't overlap.
    setBusy(true);
    try {
      const { url } = await uploadFileAPI(file);
      onUpload(file, url);
    } catch {
      // the HTTP client has told the user
    } finally {
      // Also runs after a failure, so the user can try again.
      setBusy(false);
    }
  }
  return (
    <Upload
      accept={accept}
      showUploadList={false}
      disabled={disabled || isBusy}
      beforeUpload={(file) => {
        // Returning false stops Upload from sending its own request, as upload already does that.
        void upload(file);
        return false;
      }}
    >
      <Button type="primary" icon={<UploadOutlined />} loading={isBusy} disabled={disabled}>
        {t('upload')}
      </Button>
    </Upload>
  );
}

/** A file, under a name that the user may change. */
export function FileField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const { filename, url } = readFileValue(value);
  // Always writes name and address together; renaming passes the present address along, and a new
  // upload replaces both.
  const change = (file: FileValue) => onChange(JSON.stringify(file));
  return (
    <div className="yqt-flow-file">
      {url && (
        <Input
          value={filename}
          aria-label={t('nameOf', { name: schema.label || schema.key })}
          disabled={disabled}
          onChange={({ target }) => change({ filename: target.value, url })}
        />
      )}
      <UploadButton disabled={disabled} onUpload={(file, address) => change({ filename: file.name, url: address })} />
      {url && (
        <Button type="text" disabled={disabled} onClick={() => onChange('')}>
          {t('remove')}
        </Button>
      )}
    </div>
  );
}
