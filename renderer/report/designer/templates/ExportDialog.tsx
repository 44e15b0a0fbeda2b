/*
 * Asks for a name and a few choices, makes a template of the open design and downloads it as JSON,
 * after saving it on the server if that is wanted. `run` carries the work: it ends the edit in
 * progress, reads the design, exports it with progress, saves, downloads and tells the user the
 * outcome. Its result says whether that worked. The owner opens the dialog through the handle in
 * `ref`, which also clears old progress and asks for the folders.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Alert, AutoComplete, Button, Flex, Progress, Upload } from 'antd';
import { type Ref, type RefObject, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import {
  getTemplateFolders,
  type SpreadsheetTemplate,
  saveSpreadsheetTemplate,
} from '../../../services/spreadsheetTemplates';
import { failureText } from '../../../shell/core/failures';
import { feedback } from '../../../shell/core/feedback';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { displayText } from '../../../widgets/base/texts';
import type { Design } from '../engine/Design';
import { exportSpreadsheetTemplate } from './exportTemplate';
import { fetchSampleRows } from './sampleSource';
import './texts';

export interface ExportDialogHandle {
  show(): void;
}

interface ExportDialogProps {
  design: RefObject<Design | undefined>;
  /** With what the name of the template begins. */
  name: string;
  ref?: Ref<ExportDialogHandle>;
}

/**
 * `folder` and `thumbnail` are optional because their fields depend on the switch `saveToMedia`;
 * `run` takes an empty folder when none comes.
 */
interface ExportValues {
  name: string;
  saveToMedia: boolean;
  folder?: string;
  thumbnail?: File;
}

const PICTURES = ['image/png', 'image/jpeg', 'image/webp'];

/** "正在获取样例数据 1/3": the numbers are the same in every language. */
const shown = (message: string) => message.replace(/^.+?(?= \d|$)/, (text) => displayText(text));

function downloadTemplate(template: SpreadsheetTemplate): void {
  // Picks out four members, so whatever else the template carries stays out of the file. The name
  // inside keeps its characters; only the file name is sanitized.
  const { name, thumbnail, config, data } = template;
  const text = JSON.stringify({ name, thumbnail, config, data }, null, 2);
  downloadBlob(new Blob([text], { type: 'application/json;charset=utf-8' }), `${sanitizeFileName(name)}.json`);
}

function PictureField({ value, onChange }: { value?: File; onChange?(file: File | undefined): void }) {
  const { t } = useTranslation('pages/reportDesigner');
  return (
    <Upload
      accept={PICTURES.join()}
      maxCount={1}
      fileList={value ? [{ uid: 'picture', name: value.name }] : []}
      beforeUpload={(file) => {
        // `accept` is merely a hint to the file chooser, which can be got to offer other files, so
        // the type is checked here as well.
        if (PICTURES.includes(file.type)) onChange?.(file);
        else feedback?.message.warning(t('wrongPicture'));
        // Keeps the component from uploading the file and from listing it by itself. The list
        // shown is made from `value`, so a refused file doesn't appear and the earlier choice
        // stays.
        return Upload.LIST_IGNORE;
      }}
      onRemove={() => onChange?.(undefined)}
    >
      <Button icon={<UploadOutlined />}>{t('choosePicture')}</Button>
    </Upload>
  );
}

/** Makes a template of the report as it is now: a file, and where the author wants it, an entry for all colleagues. */
export function ExportDialog({ design, name, ref }: ExportDialogProps) {
  const { t } = useTranslation('pages/reportDesigner');
  const [progress, setProgress] = useState<{ percent: number; message: string }>();
  const [folders, setFolders] = useState<string[]>([]);

  async function run({ name: wanted, saveToMedia, folder = '', thumbnail }: ExportValues): Promise<boolean> {
    const engine = design.current;
    // Comes before `getData`, so that text still being typed is part of the template. Without a
    // design, or if the edit can't be finished, nothing is exported.
    if (!engine?.finishEditing()) return false;
    const { config, datasets } = engine.getData();
    if (config.sheets.length === 0) {
      feedback?.message.warning(t('noTemplate'));
      return false;
    }
    try {
      const { template, warnings } = await exportSpreadsheetTemplate({
        designerData: { config, data: datasets },
        name: wanted.trim(),
        // Fits the two signatures together: the exporter hands over an object with the limit, the
        // fetcher wants it as an argument, along with the report's own API settings.
        fetchSampleRows: (source, { limit }) => fetchSampleRows(source, limit, engine.report.apiConfig),
        onProgress: ({ percent, message }) => setProgress({ percent, message: shown(message) }),
      });
      // The exporter has just told 100, so the bar is set to 95 for the time the server still
      // needs.
      if (saveToMedia) setProgress({ percent: 95, message: t('savingTemplate') });
      // The save is awaited before the download. If it fails, no file is written and the catch
      // below reports it; if it succeeds, the file holds the template as the save returned it.
      downloadTemplate(saveToMedia ? await saveSpreadsheetTemplate(template, thumbnail, folder.trim()) : template);
      // One warning stands for one dataset that came without rows. The template is made all the
      // same, so this is still a success for the dialog.
      const count = warnings.length;
      if (count > 0) feedback?.message.warning(t('exportedWithout', { count }));
      else feedback?.message.success(t(saveToMedia ? 'exportedAndSaved' : 'exported'));
      return true;
    } catch (error) {
      console.error(error);
      // `failureText` is waited for, too, and gets the general text along with the error.
      feedback?.message.error(await failureText(error, t('exportFailed')));
      return false;
    }
  }

  const modal = useBasicModal({ onOk: run });
  // There is no list of dependencies, so the handle is renewed at each render and `show` uses the
  // present `modal`.
  useImperativeHandle(ref, () => ({
    show() {
      // Otherwise the bar of the last export would still stand there on opening again.
      setProgress(undefined);
      getTemplateFolders().then(setFolders, () => {}); // a new one can be typed
      modal.show();
    },
  }));
  // Shared by the folder and the picture, which matter only for a template that is saved. The
  // switch starts as on, so both are there at first.
  const saved = { condition: { field: 'saveToMedia', value: true } };
  return (
    <FormModal<ExportValues>
      title={t('exportTemplate')}
      formData={{ name, saveToMedia: true }}
      {...modal.modalProps}
      extraContent={
        progress && (
          <Flex vertical role="status">
            <Progress percent={progress.percent} size="small" />
            {progress.message}
          </Flex>
        )
      }
      fields={[
        { label: null, type: 'custom', customRender: () => <Alert type="info" showIcon title={t('templateNote')} /> },
        {
          name: 'name',
          label: t('templateName'),
          type: 'input',
          rules: [{ required: true, whitespace: true, message: t('templateNameRequired') }],
        },
        { name: 'saveToMedia', label: t('saveToMedia'), type: 'switch' },
        {
          name: 'folder',
          label: t('folder'),
          type: 'custom',
          rules: [{ required: true, whitespace: true, message: t('folderRequired') }],
          customRender: () => <AutoComplete options={folders.map((value) => ({ value }))} />,
          dependency: saved,
        },
        {
          name: 'thumbnail',
          label: t('thumbnail'),
          type: 'custom',
          customRender: () => <PictureField />,
          dependency: saved,
        },
      ]}
    />
  );
}
