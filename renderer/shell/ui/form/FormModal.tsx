import { DynamicTabModal, type DynamicTabModalProps, type SettingsField } from './DynamicTabModal';

interface FormModalProps<Values extends object>
  extends Omit<DynamicTabModalProps, 'tabs' | 'initialActiveKey' | 'wizard' | 'formData' | 'onOk'> {
  fields: SettingsField<NoInfer<Values>>[];
  /** What the form starts with; fields without a control survive in the result. */
  formData?: Partial<Values>;
  /** Gets the whole record. Giving false or failing keeps what was typed; closing is up to the page. */
  onOk?(values: Values): unknown;
}

/**
 * The one way for a form in a dialog. Each opening begins with its own record and the focus in the first field; Enter
 * saves, and a mistake is shown and reached.
 *
 *   const editor = useBasicModal({ onOk: saveRule });   // gets the values, and closes when that has succeeded
 *   <FormModal title={t('guize')} fields={fields} formData={rule} {...editor.modalProps} />
 */
export function FormModal<Values extends object>(props: FormModalProps<Values>) {
  const { fields, formData, onOk, width = 520, layout = 'vertical', ...modal } = props;
  return (
    <DynamicTabModal
      {...modal}
      width={width}
      layout={layout}
      tabs={[{ key: 'form', title: null, fields }]}
      formData={formData as Record<string, unknown> | undefined}
      onOk={onOk && ((values) => onOk(values as Values))}
    />
  );
}
