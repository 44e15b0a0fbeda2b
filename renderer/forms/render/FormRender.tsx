import { createFormRender } from './createFormRender';
import { FieldItem } from './field/FieldItem';
import { ListItem } from './field/ListItem';
import './widgets';
import './forms.css';

/**
 * Shows a form that people fill in:
 *
 *   const form = useFormInstance();
 *   <FormRender form={form} schema={schema} locale={schemaLocale} onFinish={save} />
 *   form.setValues(record.data);                       // a stored record; before or after the form is drawn
 *   form.setValues({ date }, { isNew: true });         // a new one: its other fields get their defaults
 *   await form.submit();
 */
export const FormRender = createFormRender({ widgets: ({ component }) => component, FieldItem, ListItem });
