/*
 * Takes a code file for an import, uploads it and previews the rows that it yields. The upload
 * goes to the server at once, and what stays in the form under custom_config is the id and name of
 * the file, beside the number of preview lines. The preview needs an uploaded file first, reads
 * through the shared source and opens the dialog when the read has succeeded.
 */
import { EyeOutlined, UploadOutlined } from '@ant-design/icons';
import { Button, Form, Upload } from 'antd';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlTaskRecord } from '../../../../contracts/jobs';
import type { Id } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';
import { uploadFile } from '../../../../services/datasheet';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { NumberInput } from '../../../../shell/ui/form/NumberInput';
import { SourcePreviewTable } from '../../parts/SourcePreviewTable';
import type { Source } from './useSource';

type CodeSource = NonNullable<EtlTaskRecord['custom_config']>;

/**
 * One shared object, so an absent config has the same identity on every render.
 */
const NONE: CodeSource = {};

/** The id of an uploaded file, in whatever the server has wrapped it. */
export function uploadedId(reply: unknown): Id | undefined {
  // Gives the first of the named values that is neither undefined nor null, so an id of 0 still
  // counts as found.
  const inner = (value: unknown, ...names: string[]) => {
    if (!isRecord(value)) return undefined;
    return names.map((name) => value[name]).find((one) => one !== undefined && one !== null);
  };
  // Up to two wrappers are taken off, and a missing one leaves the value as it is. For {result:
  // {data: {id: 7}}} the body is {data: {id: 7}}, the content {id: 7} and the id 7. For {data:
  // {file: 7}} body and content are both {file: 7}, and the id is 7 again.
  const body = inner(reply, 'data', 'result') ?? reply;
  const content = inner(body, 'data') ?? body;
  const id = inner(content, 'file', 'id') ?? inner(body, 'file', 'id');
  return typeof id === 'string' || typeof id === 'number' ? id : undefined;
}

/** A file of code that the server runs, and whose rows it imports. */
export function CustomConfigPanel({ source }: { source: Source }) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const form = Form.useFormInstance<EtlTaskRecord>();
  // With preserve the value is watched even though no Form.Item is registered under custom_config.
  const config: CodeSource = Form.useWatch('custom_config', { form, preserve: true }) ?? NONE;
  const [uploading, setUploading] = useState<string>();
  const [isOpen, setOpen] = useState(false);
  const turn = useRef(0);
  // Reads the form at the time of the call and not the rendered config. An upload ends later than
  // it began, and a line count changed in between would otherwise be overwritten with the old one.
  const change = (part: CodeSource) =>
    form.setFieldValue('custom_config', { ...(form.getFieldValue('custom_config') as CodeSource), ...part });

  async function upload(file: File): Promise<void> {
    turn.current += 1;
    const own = turn.current;
    setUploading(file.name);
    const body = new FormData();
    body.append('file', file, file.name);
    // A failed request and a reply without an id both become undefined and share one error
    // message.
    const id = await uploadFile(body).then(uploadedId, () => undefined);
    // A newer upload has taken over: this one must neither store its id nor clear the file name
    // that the button shows for the newer one.
    if (own !== turn.current) return;
    setUploading(undefined);
    if (id === undefined) return void message.error(t('dataGovernance.shangchuanshibai'));
    message.success(t('dataGovernance.shangchuanchenggong'));
    change({ code_file: id, code_file_name: file.name });
  }

  // An undefined result of the read means failure; an empty one still opens the dialog.
  async function preview(): Promise<void> {
    if (!config.code_file) return void message.warning(t('dataGovernance.qingxianshangchuandaima'));
    if ((await source.read()) === undefined) return void message.error(t('dataGovernance.yulanshibai'));
    message.success(t('dataGovernance.yulanchenggong'));
    setOpen(true);
  }

  return (
    <>
      <Form.Item label={t('dataGovernance.daimawenjian')} required>
        <Upload
          showUploadList={false}
          beforeUpload={(file) => {
            void upload(file);
            // Stops Upload from sending the file itself, as upload already does.
            return false;
          }}
        >
          <Button icon={<UploadOutlined />} loading={uploading !== undefined}>
            {uploading ?? config.code_file_name ?? t('dataGovernance.xuanzewenjian')}
          </Button>
        </Upload>
      </Form.Item>
      <Form.Item label={t('dataGovernance.yulanhangshu')} htmlFor="sample_line">
        <NumberInput
          id="sample_line"
          min={1}
          max={1000}
          precision={0}
          value={config.sampleLine ?? 10}
          onChange={(sampleLine) => sampleLine && change({ sampleLine })}
        />
      </Form.Item>
      <Button icon={<EyeOutlined />} loading={source.isReading} onClick={() => void preview()}>
        {t('dataGovernance.yulan')}
      </Button>
      <BasicModal
        open={isOpen}
        title={t('dataGovernance.yulan')}
        width={900}
        showFooter={false}
        maskClosable
        onCancel={() => setOpen(false)}
      >
        <div className="yqt-code-preview">
          <SourcePreviewTable preview={source.preview} />
        </div>
      </BasicModal>
    </>
  );
}
