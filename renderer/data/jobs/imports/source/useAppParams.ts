import { Form } from 'antd';
import type { Id, Json } from '../../../../contracts/widget';

const NONE: Json = {};

/** The parameters with which an import reads an application, as the form holds them. */
export function useAppParams() {
  const form = Form.useFormInstance();
  const params: Json = Form.useWatch('app_params', { form, preserve: true }) ?? NONE;
  const app: Id | undefined = Form.useWatch('app', { form, preserve: true });
  /** On top of what the form holds by then: answers may come late. */
  const change = (part: Json) =>
    form.setFieldValue('app_params', { ...(form.getFieldValue('app_params') as Json | undefined), ...part });
  return { params, app, change };
}
