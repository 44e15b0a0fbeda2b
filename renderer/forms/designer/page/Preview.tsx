import { DesktopOutlined, MobileOutlined } from '@ant-design/icons';
import { Segmented } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { selectUserProfile } from '../../../shell/core/auth';
import { feedback } from '../../../shell/core/feedback';
import { useAppStore } from '../../../shell/core/store';
import { FormRender } from '../../render/FormRender';
import { useFormInstance } from '../../render/formInstance';
import { useBuilderStore } from '../store';

type Device = 'desktop' | 'phone';

/** The working form, on a desktop or a phone. What is typed here is thrown away. */
export function Preview() {
  const { t } = useTranslation('pages/formDesigner');
  const [device, setDevice] = useState<Device>('desktop');
  return (
    <div className="sb-preview">
      <Segmented<Device>
        value={device}
        options={[
          { value: 'desktop', icon: <DesktopOutlined />, label: t('preview.desktop') },
          { value: 'phone', icon: <MobileOutlined />, label: t('preview.phone') },
        ]}
        onChange={setDevice}
      />
      <div className={device === 'phone' ? 'sb-phone' : 'sb-desktop'}>
        <PreviewedForm key={device} device={device} />
      </div>
    </div>
  );
}

function PreviewedForm({ device }: { device: Device }) {
  const { t } = useTranslation('pages/formDesigner');
  const schema = useBuilderStore((state) => state.schema);
  const locale = useBuilderStore((state) => state.locale);
  const formId = useBuilderStore((state) => state.formId);
  const userProfile = useAppStore(selectUserProfile);
  const form = useFormInstance();
  const globalProps = useMemo(() => ({ userProfile, form_id: formId }), [userProfile, formId]);
  void device;
  return (
    <FormRender
      {...{ form, schema, locale, globalProps }}
      footer
      onFinish={() => void feedback?.message.success(t('preview.passed'))}
    />
  );
}
