import type { FormInstance } from 'antd';

/** Whether all fields hold what they must. The first that doesn't comes into view: in a long form nobody would see why nothing is saved. */
export async function isFilledIn<Values>(form: FormInstance<Values>): Promise<boolean> {
  try {
    await form.validateFields();
    return true;
  } catch (failure) {
    const [wrong] = (failure as { errorFields?: { name: (string | number)[] }[] }).errorFields ?? [];
    if (wrong) form.scrollToField(wrong.name, { block: 'center', focus: true });
    return false;
  }
}
