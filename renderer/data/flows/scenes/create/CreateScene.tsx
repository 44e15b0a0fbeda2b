import { Button, Form, Input, Segmented, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Scene, SceneType } from '../../../../contracts/flowRun';
import type { Id } from '../../../../contracts/widget';
import { openAddress } from '../../../../platform/openAddress';
import { getFlowById } from '../../../../services/flow';
import { getInterfaceAuthAPI, updateNode } from '../../../../services/flowNode';
import { createImplementAPI } from '../../../../services/flowScene';
import { getAppKeyObj, getAppKeyString } from '../../../../shell/ui/appKey';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { LoadFailed } from '../../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../../shell/ui/hooks/useSingleRun';
import { AccountSelect } from '../../accounts/AccountSelect';
import { workbenchOf } from '../../project/useProject';
import { numberSteps } from '../../steps';
import { CUST_FLOW, useTypes } from './useTypes';
import '../../../../shell/ui/plainButtons.css';

interface CreateSceneProps {
  open: boolean;
  appid: Id;
  onClose(): void;
  onCreated(): void;
}

/** Makes a scene in two steps: first its kind, then its name and what that kind needs. */
export function CreateScene({ open, onClose, ...props }: CreateSceneProps) {
  const { t } = useTranslation('components/createScene');
  return (
    <BasicModal open={open} title={t('title')} width={720} showFooter={false} onCancel={onClose}>
      <Steps {...props} />
    </BasicModal>
  );
}

function Steps({ appid, onCreated }: Pick<CreateSceneProps, 'appid' | 'onCreated'>) {
  const { t } = useTranslation('components/createScene');
  const types = useTypes(appid);
  const [type, setType] = useState<SceneType>();
  if (type) {
    const step = { type, appid, onCreated, onBack: () => setType(undefined) };
    return type.id === CUST_FLOW ? <Custom {...step} /> : <DefaultCreate {...step} />;
  }
  if (types.hasFailed) {
    return <LoadFailed title={t('common:table.loadFailed')} onRetry={types.reload} />;
  }
  return (
    <Spin spinning={types.loading}>
      <Segmented options={types.scenarioList} value={types.scenario} onChange={types.setScenario} />
      <ul className="yqt-scene-types yqt-plain-buttons">
        {types.typeList.map((entry) => (
          <li key={entry.id}>
            <button type="button" onClick={() => setType(entry)}>
              {entry.label}
            </button>
          </li>
        ))}
      </ul>
    </Spin>
  );
}

interface StepProps {
  type: SceneType;
  appid: Id;
  onCreated(): void;
  onBack(): void;
}

interface SceneForm {
  label: string;
  /** By the application's key. */
  accounts?: Record<string, Id | undefined>;
}

interface SecondStepProps extends StepProps {
  children?: React.ReactNode;
  /** Goes on with the scene that was made. It stands, whatever fails now: another try would make a second one. */
  lead(scene: Scene, form: SceneForm): unknown;
}

function SecondStep({ type, appid, onCreated, onBack, children, lead }: SecondStepProps) {
  const { t } = useTranslation(['components/createScene', 'common']);
  const [form] = Form.useForm<SceneForm>();
  const [isSaving, save] = useSingleRun(async () => {
    const values = await form.validateFields().catch(() => undefined);
    if (!values) return;
    try {
      const scene = await createImplementAPI({ label: values.label.trim(), interface: type.id, appid });
      await lead(scene, values);
      onCreated();
    } catch {
      // the HTTP client has told the user why; what was typed stays
    }
  });
  return (
    <Form form={form} layout="vertical" initialValues={{ label: type.label }} onFinish={() => void save()}>
      <Form.Item
        name="label"
        label={t('name')}
        rules={[{ required: true, whitespace: true, message: t('nameMissing') }]}
      >
        <Input autoFocus maxLength={100} />
      </Form.Item>
      {children}
      <footer className="yqt-account-buttons">
        <Button onClick={onBack}>{t('common:shangyibu')}</Button>
        <span />
        <Button type="primary" htmlType="submit" loading={isSaving}>
          {t('create')}
        </Button>
      </footer>
    </Form>
  );
}

/** A finished scene needs to know with which accounts it works; the rest is asked on the page of its flow. */
function DefaultCreate(props: StepProps) {
  const { type, appid } = props;
  const { value: apps } = useLoaded(appid, () => getInterfaceAuthAPI({ ...getAppKeyObj(), appid }));
  const needed = apps?.results.filter(({ key }) => key === type.appkey);

  /** Each step of the scene gets the account of its application. */
  async function lead({ flows }: Scene, { accounts = {} }: SceneForm) {
    try {
      for (const { id } of flows) {
        const { nodes } = await getFlowById(id);
        for (const { step } of numberSteps(nodes)) {
          const auth = accounts[accountName(step.api)];
          if (auth !== undefined) await updateNode({ id: step.id, data: { auth } });
        }
      }
    } catch {
      // the HTTP client has told the user why; accounts can be chosen later too
    }
    if (flows[0]) openAddress(`/config/${flows[0].id}${getAppKeyString()}`);
  }
  return (
    <SecondStep {...props} lead={lead}>
      {needed?.map(({ key, label }) => (
        <Form.Item key={key} name={['accounts', accountName(key)]} label={label}>
          <AccountSelect app={{ key, label }} />
        </Form.Item>
      ))}
    </SecondStep>
  );
}

/** The version doesn't matter: an account is one of the application. */
const accountName = (key: string) => key.split('@')[0]!;

const Custom = (props: StepProps) => (
  <SecondStep {...props} lead={({ flows }) => flows[0] && openAddress(workbenchOf(flows[0].id))} />
);
