/*
 * Shows the builder store's schema as formatted JSON for download, and replaces it with JSON that
 * was pasted in. The export side only reads. On the import side `take` checks the text step by
 * step and touches the store last, so a refused text changes nothing in the form. Cancelling and a
 * successful import both go through `close`, which resets the dialog's own state.
 */
import { DownloadOutlined } from '@ant-design/icons';
import { Button, Segmented } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { feedback } from '../../../shell/core/feedback';
import { unwrapFormSchema } from '../../settings/proposals';
import { LazyCodeEditor } from '../LazyCodeEditor';
import { useBuilderContext } from '../store';
import { BasicDialog } from './BasicDialog';

interface SchemaJsonDialogProps {
  open: boolean;
  title?: string;
  onClose(): void;
}

/** The form as JSON: to keep in a file, and to take from one. */
export function SchemaJsonDialog({ open, title, onClose }: SchemaJsonDialogProps) {
  const { t } = useTranslation('pages/formDesigner');
  const store = useBuilderContext();
  const [view, setView] = useState<'export' | 'import'>('export');
  const [pasted, setPasted] = useState('');
  // Nothing is serialised while the dialog is closed. The store is read without subscribing, so
  // the text is as fresh as the last render of the dialog.
  const text = open ? JSON.stringify(store.getState().schema, null, 2) : '';
  // The dialog component can stay mounted while it is closed, so its state has to be reset here;
  // otherwise the next opening would show the old text and the import side.
  const close = () => {
    setPasted('');
    setView('export');
    onClose();
  };
  function download() {
    try {
      downloadBlob(new Blob([text], { type: 'application/json' }), `${sanitizeFileName(title, 'schema')}.json`);
      feedback?.message.success(t('header.download_success'));
    } catch (error) {
      console.error('Download failed:', error);
      feedback?.message.error(t('header.download_error'));
    }
  }
  // Each refusal returns before `close`, so the pasted text stays and can be corrected. `void`
  // turns the message call into the empty return value.
  function take() {
    if (!pasted.trim()) return void feedback?.message.warning(t('header.import_json_warning'));
    let parsed: unknown;
    try {
      // Kept as `unknown`: text that parses is JSON, but not yet a form.
      parsed = JSON.parse(pasted);
    } catch (error) {
      console.error('Import failed:', error);
      return void feedback?.message.error(t('header.json_format_error'));
    }
    // Being valid JSON isn't enough; if no schema comes out of it, the import stops here.
    const schema = unwrapFormSchema(parsed);
    if (!schema) return void feedback?.message.error(t('header.invalid_format'));
    // The whole working schema is exchanged, not merged with the pasted one.
    store.getState().replaceSchema(schema);
    feedback?.message.success(t('header.import_success'));
    close();
  }
  const isImport = view === 'import';
  return (
    <BasicDialog
      open={open}
      title={t('header.json')}
      width={760}
      headerCenter={
        <Segmented<typeof view>
          size="small"
          value={view}
          options={[
            { value: 'export', label: t('header.export') },
            { value: 'import', label: t('header.import') },
          ]}
          onChange={setView}
        />
      }
      okText={t('header.import')}
      onOk={take}
      onCancel={close}
      footer={
        isImport ? undefined : (
          <Button type="primary" icon={<DownloadOutlined />} onClick={download}>
            {t('header.download')}
          </Button>
        )
      }
    >
      {(height) =>
        isImport ? (
          <LazyCodeEditor
            key="import"
            language="json"
            height={height}
            value={pasted}
            onChange={setPasted}
            placeholder={t('header.pasteHere')}
          />
        ) : (
          <LazyCodeEditor key="export" language="json" height={height} value={text} readOnly />
        )
      }
    </BasicDialog>
  );
}
