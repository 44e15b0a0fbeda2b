import { MenuFoldOutlined, MenuUnfoldOutlined } from '@ant-design/icons';
import { Button, Form, type FormInstance, Tabs } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../dialog/BasicModal';
import { BottomToolbar } from './BottomToolbar';
import { fieldKey, type StyledField } from './fields';
import { SectionCard } from './SectionCard';
import { StepBar } from './StepBar';
import { type FieldLayout, StyledDynamicForm } from './StyledDynamicForm';
import { buildGroupedSections, type GroupedField } from './sections';
import { useFormSync } from './useFormSync';
import { useTabManager } from './useTabManager';
import './form.css';

export type SettingsField = StyledField & GroupedField;

export interface SettingsTab {
  key: string;
  title: ReactNode;
  fields: SettingsField[];
}

interface DynamicTabModalProps extends FieldLayout {
  open: boolean;
  title?: ReactNode;
  tabs: SettingsTab[];
  initialActiveKey?: string;
  /** What the form starts with; fields without a control survive in the result. */
  formData?: Record<string, unknown>;
  /** Gets the whole record and the active tab. Giving false or failing keeps the dialog open. */
  onOk?(values: Record<string, unknown>, activeTab: string): unknown;
  onCancel?(): void;
  /** Shows the tabs as steps, one after the other. */
  wizard?: boolean;
  /** Content beside the fields, such as a preview; the user can fold it away. */
  sidePane?: ReactNode;
  extraContent?: ReactNode;
  okText?: ReactNode;
  width?: number | string;
}

/** A dialog whose settings are spread over tabs, or over the steps of a wizard. */
export function DynamicTabModal({ open, title, width = 720, onCancel, ...settings }: DynamicTabModalProps) {
  return (
    <BasicModal
      open={open}
      title={title}
      width={width}
      showFooter={false}
      onCancel={onCancel}
      className="yqt-tab-modal"
    >
      <Settings {...settings} onCancel={onCancel} />
    </BasicModal>
  );
}

type SettingsProps = Omit<DynamicTabModalProps, 'open' | 'title' | 'width'>;

/** Lives as long as the dialog is open, so that every opening starts afresh. */
function Settings(props: SettingsProps) {
  const { tabs, initialActiveKey, formData, onOk, onCancel, wizard, sidePane, extraContent, okText, ...layout } = props;
  const { t } = useTranslation('common');
  const [form] = Form.useForm();
  const { activeTab, handleTabChange } = useTabManager(tabs, initialActiveKey);
  const { handleOk } = useFormSync(form, formData, onOk, activeTab);
  const [busy, setBusy] = useState(false);
  const [failedTabs, setFailedTabs] = useState<string[]>([]);
  const [showsSide, setShowsSide] = useState(true);
  const step = tabs.findIndex(({ key }) => key === activeTab);

  async function confirm(): Promise<void> {
    setBusy(true);
    const isDone = await handleOk();
    setBusy(false);
    if (isDone) return;
    const failed = tabs.filter((tab) => hasErrors(form, tab)).map(({ key }) => key);
    setFailedTabs(failed);
    if (failed[0] && !failed.includes(activeTab)) handleTabChange(failed[0]);
  }

  async function next(): Promise<void> {
    const tab = tabs[step];
    const following = tabs[step + 1];
    if (!tab || !following) return;
    try {
      await form.validateFields(namesOf(tab));
      setFailedTabs((keys) => keys.filter((key) => key !== tab.key));
      handleTabChange(following.key);
    } catch {
      setFailedTabs((keys) => [...new Set([...keys, tab.key])]); // the fields show what is wrong
    }
  }

  const panes = tabs.map((tab) => ({
    key: tab.key,
    label: tab.title,
    // Also the fields of a tab that was never opened are checked.
    forceRender: true,
    children: (
      <div className="yqt-tab-pane">
        {buildGroupedSections(tab.fields).map((section, index) =>
          section.type === 'flat' ? (
            <StyledDynamicForm key={index} form={form} fields={section.fields} {...layout} />
          ) : (
            <SectionCard key={index} {...section}>
              <StyledDynamicForm form={form} fields={section.fields} {...layout} />
            </SectionCard>
          ),
        )}
      </div>
    ),
  }));

  return (
    <Form form={form} className="yqt-tab-form">
      {wizard && <StepBar steps={tabs} current={step} failed={failedTabs} onChange={handleTabChange} />}
      <div className="yqt-tab-content">
        <Tabs
          activeKey={activeTab}
          items={panes}
          onChange={handleTabChange}
          tabBarStyle={wizard ? { display: 'none' } : undefined}
        />
        {sidePane && (
          <aside className={showsSide ? '' : 'yqt-tab-side-folded'}>
            <Button
              type="text"
              size="small"
              aria-expanded={showsSide}
              aria-label={t(showsSide ? 'searchPanel.shouqi' : 'searchPanel.zhankai')}
              icon={showsSide ? <MenuUnfoldOutlined /> : <MenuFoldOutlined />}
              onClick={() => setShowsSide(!showsSide)}
            />
            {showsSide && sidePane}
          </aside>
        )}
      </div>
      <BottomToolbar
        loading={busy}
        extraContent={extraContent}
        okText={okText}
        showPrev={wizard && step > 0}
        showNext={wizard && step < tabs.length - 1}
        onCancel={onCancel}
        onPrev={() => handleTabChange(tabs[step - 1]?.key ?? activeTab)}
        onNext={() => void next()}
        onOk={() => void confirm()}
      />
    </Form>
  );
}

const namesOf = ({ fields }: SettingsTab) => fields.map(({ name }) => name).filter((name) => name !== undefined);

function hasErrors(form: FormInstance, tab: SettingsTab): boolean {
  const own = new Set(tab.fields.map(fieldKey));
  return form.getFieldsError().some(({ name, errors }) => errors.length > 0 && own.has(name.join('.')));
}
