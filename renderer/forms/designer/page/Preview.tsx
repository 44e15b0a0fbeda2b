/*
 * Renders the schema from the builder store as a form that can be filled in, with a switch between
 * desktop and phone. One form instance is shared by the fields and the action bar, so both work on
 * the same values. A finished submission only shows a message and sends nothing from here. Unlike
 * the schema, the chosen platform is local and starts at the desktop each time the preview is
 * mounted.
 */
import { DesktopOutlined, MobileOutlined } from '@ant-design/icons';
import { Segmented } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { selectUserProfile } from '../../../shell/core/auth';
import { feedback } from '../../../shell/core/feedback';
import { useAppStore } from '../../../shell/core/store';
import { AdaptiveFormRender } from '../../mobile';
import { useFormInstance } from '../../render/formInstance';
import { SearchFormActionBar } from '../../render/SearchFormActionBar';
import type { FormPlatform } from '../../render/useFormPlatform';
import { useBuilderStore } from '../store';

/** The working form, on a desktop or a phone. What is typed here is thrown away. */
export function Preview() {
  const { t } = useTranslation('pages/formDesigner');
  const [platform, setPlatform] = useState<FormPlatform>('pc');
  // The element is kept in state and not in a ref: setting it causes another render, in which
  // `popupContainer` gets the real element instead of the null of the first one.
  const [frame, setFrame] = useState<HTMLDivElement | null>(null);
  const schema = useBuilderStore((state) => state.schema);
  const locale = useBuilderStore((state) => state.locale);
  const formId = useBuilderStore((state) => state.formId);
  const userProfile = useAppStore(selectUserProfile);
  const form = useFormInstance();
  // Keeps the same object between renders until the profile or the form's id changes, so what
  // depends on its identity isn't set off by each render.
  const globalProps = useMemo(() => ({ userProfile, form_id: formId }), [userProfile, formId]);
  const isPhone = platform === 'mobile';
  return (
    <div className="sb-preview">
      <Segmented<FormPlatform>
        value={platform}
        options={[
          { value: 'pc', icon: <DesktopOutlined />, label: t('preview.desktop') },
          { value: 'mobile', icon: <MobileOutlined />, label: t('preview.phone') },
        ]}
        onChange={setPlatform}
      />
      <div ref={setFrame} className={isPhone ? 'sb-phone' : 'sb-desktop'}>
        <div className="sb-preview-page">
          <AdaptiveFormRender
            {...{ form, schema, locale, globalProps, platform }}
            popupContainer={isPhone ? frame : undefined}
            onFinish={() => void feedback?.message.success(t('preview.passed'))}
          />
          <SearchFormActionBar
            form={form}
            searchText={t('preview.submit')}
            resetText={t('preview.reset')}
            onReset={() => form.resetFields()}
          />
        </div>
      </div>
    </div>
  );
}
