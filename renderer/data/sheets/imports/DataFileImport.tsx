/*
 * Collects exported files, a connection and a folder in one form and hands them to the caller as a
 * single choice. The field definitions are rebuilt when the connections arrive or the folder tree
 * changes. The picked files live in the form's value, and the upload control sends nothing by
 * itself. The dialog's props are generic over the choice, so the template dialog uses the same
 * contract.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Upload, type UploadFile } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { getDatasource } from '../../../services/datasource';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { FolderSelect } from '../../../shell/ui/resource/FolderSelect';
import type { ResourceNode } from '../../../shell/ui/resource/resourceNode';

export interface ImportDialogProps<Choice> {
  open: boolean;
  tree: readonly ResourceNode[];
  /** The folder that is chosen at first. */
  folder?: Id;
  /** The dialog stays open when it gives false or fails. */
  onConfirm(choice: Choice): Promise<unknown>;
  onCancel(): void;
}

interface FileChoice {
  files: File[];
  datasource: Id;
  folder: Id;
}

/** Makes data sheets of files that an export has written. */
export function DataFileImport({ open, tree, folder, onConfirm, onCancel }: ImportDialogProps<FileChoice>) {
  const { t } = useTranslation('pages/dataAsset');
  // Until the list has arrived this is undefined, and the select simply has no options.
  const connections = useLoaded(open ? 'connections' : undefined, getDatasource).value;
  const fields = useMemo(
    (): SettingsField<FileChoice>[] => [
      {
        name: 'files',
        label: t('imports.files'),
        type: 'custom',
        rules: [{ required: true, type: 'array', min: 1, message: t('qingxuanzeDatawenjian') }],
        customRender: () => <FileInput accept=".data,.xlsx,.xls" />,
      },
      {
        name: 'datasource',
        label: t('imports.connection'),
        type: 'select',
        options: connections?.map(({ id, name }) => ({ value: id, label: name })),
        rules: [{ required: true, message: t('qingxuanzeshujukulianjie') }],
      },
      {
        name: 'folder',
        label: t('imports.folder'),
        type: 'custom',
        rules: [{ required: true, message: t('qingxuanzewenjianjia') }],
        customRender: () => <FolderSelect tree={tree} />,
      },
    ],
    [t, connections, tree],
  );
  return (
    <FormModal<FileChoice>
      open={open}
      title={t('new.files')}
      fields={fields}
      formData={{ folder }}
      onOk={async (choice) => {
        // Only a literal false keeps the dialog open. A handler that resolves to undefined counts
        // as successful and closes it.
        if ((await onConfirm(choice)) === false) return false;
        return onCancel();
      }}
      onCancel={onCancel}
    />
  );
}

interface FileInputProps {
  accept?: string;
  value?: File[];
  onChange?(files: File[]): void;
}

export function FileInput({ accept = '.data', value = [], onChange }: FileInputProps) {
  const { t } = useTranslation('pages/dataAsset');
  // The position is part of the uid, so two files of the same name stay apart, as `0 a.data` and
  // `1 a.data`. Removal compares with these same uids.
  const shown = value.map(
    (file, place): UploadFile => ({ uid: `${place} ${file.name}`, name: file.name, status: 'done' }),
  );
  return (
    <Upload
      multiple
      accept={accept}
      fileList={shown}
      beforeUpload={(_file, files) => {
        // antd calls this for each picked file, with the whole pick as second argument. `value` is
        // still that of the last render, so adding files one by one would keep just the last. Of
        // three files, the first call adds all three and the others add none.
        if (_file === files[0]) onChange?.([...value, ...files]); // once for all that were picked together
        // False stops antd's own upload, and the file stays in the form until it is confirmed.
        return false;
      }}
      onRemove={(file) => onChange?.(value.filter((_one, place) => shown[place]?.uid !== file.uid))}
    >
      <Button icon={<UploadOutlined />}>{t('imports.chooseFiles')}</Button>
    </Upload>
  );
}
