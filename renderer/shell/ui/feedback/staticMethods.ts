import { feedback } from '../../core/feedback';

/** Messages from outside a component; inside one, `useMessage` has them. */
export const staticMethods = {
  success: (text: string) => feedback?.message.success(text),
  error: (text: string) => feedback?.message.error(text),
  warning: (text: string) => feedback?.message.warning(text),
  info: (text: string) => feedback?.message.info(text),
};
