import { MenuFoldOutlined, MenuUnfoldOutlined } from '@ant-design/icons';
import { Button, Form, Tabs } from 'antd';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { hashOf } from '../../../kernel/hash';
import { BasicModal } from '../dialog/BasicModal';
import { useSingleRun } from '../hooks/useSingleRun';
import { HeldFields } from '../saving/HeldFields';
import { useLeftForm } from '../saving/useLeftForm';
import { whenReleased } from '../saving/whenReleased';
import { BottomToolbar } from './BottomToolbar';
import { fieldKey, type StyledField } from './fields';
import { SectionCard } from './SectionCard';
import { StepBar } from './StepBar';
import { type FieldLayout, StyledDynamicForm } from './StyledDynamicForm';
import { buildGroupedSections, type GroupedField } from './sections';
import { useFormSync } from './useFormSync';
import { useTabManager } from './useTabManager';
import './form.css';

type AnyField = StyledField & GroupedField;

/** A field of a record: what is sent is made of its `Values`. */
export type SettingsField<Values extends object> = AnyField & {
  name?: (keyof Values & string) | [keyof Values & string, ...(string | number)[]];
};

export interface SettingsTab {
  key: string;
  title: ReactNode;
  fields: AnyField[];
}

export interface DynamicTabModalProps extends FieldLayout {
  open: boolean;
  title?: ReactNode;
  tabs: SettingsTab[];
  initialActiveKey?: string;
  /** What the form starts with; fields without a control survive in the result. */
  formData?: Record<string, unknown>;
  /** Tells the record from others where its first field doesn't: what was typed when a login ended comes back to it. */
  recordId?: string;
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
  const [opening, setOpening] = useState({ open, count: 0 });
  // Also when it opens again before it has quite closed, its content is a new one.
  if (opening.open !== open) setOpening({ open, count: opening.count + 1 });
  return (
    <BasicModal
      open={open}
      title={title}
      width={width}
      showFooter={false}
      onCancel={onCancel}
      className="yqt-tab-modal"
    >
      <Settings key={opening.count} {...settings} name={String(title)} onCancel={onCancel} />
    </BasicModal>
  );
}

interface SettingsProps extends Omit<DynamicTabModalProps, 'open' | 'title' | 'width'> {
  name: string;
}

/**
 * Of some records the dialog gets no id. They are known by their name, which stands in the first field, or else by all that
 * they hold.
 */
function identityOf(tabs: SettingsProps['tabs'], formData: SettingsProps['formData']): string {
  const [first] = tabs.flatMap(({ fields }) => fields);
  const name = first && (formData as Record<string, unknown> | undefined)?.[fieldKey(first)];
  return hashOf((typeof name === 'string' && name) || (JSON.stringify(formData) ?? ''));
}

/** Lives as long as the dialog is open, so that every opening starts afresh. */
function Settings(props: SettingsProps) {
  const { name, tabs, initialActiveKey, formData, recordId, onOk, onCancel } = props;
  const { wizard, sidePane, extraContent, okText, ...layout } = props;
  const { t } = useTranslation('common');
  const [form] = Form.useForm();
  const { activeTab, handleTabChange } = useTabManager(tabs, initialActiveKey);
  const { handleOk } = useFormSync(form, formData, onOk, activeTab);
  const [address] = useState(() => location.hash.split('?')[0]);
  const place = `${address} ${name} ${recordId ?? identityOf(tabs, formData)}`; // the record may come later than its dialog
  const secrets = tabs.flatMap(({ fields }) => fields).filter(({ extraProps }) => extraProps?.type === 'password');
  useLeftForm(form, place, { secrets: secrets.map(fieldKey) });
  const [mistakes, setMistakes] = useState<(string | number)[][]>([]);
  const [showsSide, setShowsSide] = useState(true);
  const step = tabs.findIndex(({ key }) => key === activeTab);

  const isWrong = (field: AnyField) => mistakes.some((name) => name.join('.') === fieldKey(field));

  const [firstField] = tabs.find(({ key }) => key === activeTab)?.fields ?? [];
  useEffect(() => {
    if (firstField?.name) form.getFieldInstance(firstField.name)?.focus?.();
  }, []);

  useEffect(() => {
    const [first] = mistakes;
    if (first) whenReleased(() => form.scrollToField(first, { focus: true })); // its tab shows by then
  }, [form, mistakes]);

  const [busy, confirm] = useSingleRun(async () => {
    setMistakes([]);
    if (!(await handleOk())) showMistakes();
  });

  async function next(): Promise<void> {
    const tab = tabs[step];
    const following = tabs[step + 1];
    if (!tab || !following) return;
    setMistakes([]);
    try {
      await form.validateFields(tab.fields.map(({ name }) => name).filter((name) => name !== undefined));
      handleTabChange(following.key);
    } catch {
      showMistakes();
    }
  }

  /** Leads to the first mistake, which may be on another tab or in a closed card. */
  function showMistakes(): void {
    const found = form.getFieldsError().flatMap(({ name, errors }) => (errors.length ? [name] : []));
    const onTab = ({ fields }: SettingsTab) => {
      const own = new Set(fields.map(fieldKey));
      return found.filter((name) => own.has(name.join('.')));
    };
    const tab = [tabs[step], ...tabs].find((one) => one && onTab(one).length > 0);
    if (!tab) return;
    handleTabChange(tab.key);
    setMistakes([...new Set([...onTab(tab), ...found])]);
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
            <SectionCard key={index} {...section} hasMistake={section.fields.some(isWrong)}>
              <StyledDynamicForm form={form} fields={section.fields} {...layout} />
            </SectionCard>
          ),
        )}
      </div>
    ),
  }));

  const failed = tabs.filter(({ fields }) => fields.some(isWrong)).map(({ key }) => key);
  return (
    <Form form={form} name={useId()} className="yqt-tab-form">
      <HeldFields isHeld={busy}>
        {wizard && <StepBar steps={tabs} current={step} failed={failed} onChange={handleTabChange} />}
        <div className="yqt-tab-content" data-single={panes.length === 1 || undefined}>
          {panes.length === 1 ? (
            panes[0]?.children
          ) : (
            <Tabs
              activeKey={activeTab}
              items={panes}
              onChange={handleTabChange}
              tabBarStyle={wizard ? { display: 'none' } : undefined}
            />
          )}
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
      </HeldFields>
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
