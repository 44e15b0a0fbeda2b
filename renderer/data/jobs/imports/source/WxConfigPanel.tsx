/*
 * Shows the fields that pick an approval template or form by name and keeps the answer in the
 * import's app parameters. Typing a name clears the stored ids, and the button sends the trimmed
 * name to the application as "search_template". What verifiedParams keeps of the reply is merged
 * into the same parameters, which makes the name count as verified. The row filter below writes to
 * those parameters too.
 */
import { SafetyCertificateOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select, Space } from 'antd';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn } from '../../../../contracts/jobs';
import type { Json } from '../../../../contracts/widget';
import { safeEntries } from '../../../../kernel/records';
import { executeExternalConnectionCapability } from '../../../../services/externalConnection';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../../../shell/ui/hooks/useSingleRun';
import { RowFilter } from './RowFilter';
import { useAppParams } from './useAppParams';

const DINGTALK = 2;
const FEISHU = 33;
const YIDA = 36;
/**
 * The key is both the label on the screen and the stored "type"; its code goes into "type_id".
 * Both are written in one change, so they can't drift apart.
 */
const DATA_KINDS: Record<string, string> = { 智能人事: '1', 考勤: '2', 审批: '' };

/** What the check of a template gives for the parameters. */
export function verifiedParams(app_type: number, reply: Json): Json {
  // These two take over each entry of the reply, so a reply with an instance_id sets that as well.
  // For 33 the template_name is left out, and the name in the input stays as typed.
  if (app_type === DINGTALK || app_type === FEISHU) {
    // The user's own text stays where it may be a part of the name.
    return Object.fromEntries(safeEntries(reply).filter(([key]) => app_type !== FEISHU || key !== 'template_name'));
  }
  // Other applications get the ids alone, and instance_id just for 36: for type 1, a reply with P1
  // and F1 gives only template_id P1. An id that the reply lacks leaves no key, because a key
  // holding undefined would overwrite the stored value when it is merged.
  return {
    ...(reply.template_id !== undefined && { template_id: reply.template_id }),
    ...(app_type === YIDA && reply.instance_id !== undefined && { instance_id: reply.instance_id }),
  };
}

interface WxConfigPanelProps {
  appType: number;
  columns: readonly EtlColumn[];
}

/** An approval or a form of an office application. */
export function WxConfigPanel({ appType, columns }: WxConfigPanelProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const { params, app, change } = useAppParams();
  const name = String(params.template_name ?? '');
  // Holds the name of the newest render. The check below closes over the name of the render it was
  // started from, so comparing the two after the await shows whether the user has typed since.
  // With a plain variable both would be the same old value.
  const latest = useRef(name);
  latest.current = name;
  const prompt = t(appType === YIDA ? 'dataGovernance.qingshurubiaodan' : 'dataGovernance.qingshurumoban');

  // A name of spaces only, or no chosen application, ends here with a message and no request. If
  // "A" is sent and the input says "AB" when the reply comes, the ids are dropped, as they would
  // belong to "A".
  const [isVerifying, verify] = useSingleRun(async () => {
    const wanted = name.trim();
    if (!wanted) return void message.error(prompt);
    if (app === undefined) return void message.error(t('dataGovernance.qingxuanzeyingyong'));
    try {
      const body = { template_name: wanted };
      const reply = await executeExternalConnectionCapability<Json>(app, 'search_template', body);
      if (latest.current !== name) return; // it was the check of another name
      change(verifiedParams(appType, reply));
      message.success(t('dataGovernance.yanzhengsuccess'));
    } catch {
      // the HTTP client has told the user
    }
  });

  // Derived from the stored id instead of kept as a state of its own, so a saved import opens as
  // verified and the first keystroke in the name takes the mark away.
  const isVerified = Boolean(params.template_id);
  return (
    <>
      {appType === DINGTALK && (
        <Form.Item label={t('dataGovernance.shujuzhonglei')} htmlFor="data_kind">
          <Select
            id="data_kind"
            value={(params.type as string) || undefined}
            options={Object.keys(DATA_KINDS).map((value) => ({ value, label: value }))}
            onChange={(type: string) => change({ type, type_id: DATA_KINDS[type] ?? '' })}
          />
        </Form.Item>
      )}
      <Form.Item
        label={t(appType === YIDA ? 'dataGovernance.biaodanmingcheng' : 'dataGovernance.mobanmingcheng')}
        htmlFor="template_name"
        extra={isVerified && `${t('dataGovernance.yiyanzheng')} ${params.template_id}`}
      >
        <Space.Compact block>
          <Input
            id="template_name"
            placeholder={prompt}
            value={name}
            // The ids are those of the template that was checked.
            onChange={({ target }) =>
              change({ template_name: target.value, template_id: undefined, instance_id: undefined })
            }
          />
          <Button icon={<SafetyCertificateOutlined />} loading={isVerifying} onClick={() => void verify()}>
            {t('dataGovernance.yanzheng')}
          </Button>
        </Space.Compact>
      </Form.Item>
      <Form.Item label={t('dataGovernance.hangguolv')}>
        <RowFilter columns={columns} value={params.filters} onChange={(filters) => change({ filters })} />
      </Form.Item>
    </>
  );
}
