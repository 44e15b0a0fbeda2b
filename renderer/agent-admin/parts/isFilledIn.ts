import type { FormInstance } from 'antd';
import { whenReleased } from '../../shell/ui/saving/whenReleased';

/**
 * Whether all fields, or those given, hold what they must. The first that doesn't comes into view: in a long form nobody
 * would see why nothing is saved.
 */
export async function isFilledIn<Values>(form: FormInstance<Values>, fields?: string[]): Promise<boolean> {
  try {
    await form.validateFields(fields as Parameters<typeof form.validateFields>[0]);
    return true;
  } catch (failure) {
    const [wrong] = (failure as { errorFields?: { name: (string | number)[] }[] }).errorFields ?? [];
    if (wrong) whenReleased(() => form.scrollToField(wrong.name, { block: 'center', focus: true }));
    return false;
  }
}
