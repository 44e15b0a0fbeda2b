/**
 * Messages and dialogs from anywhere, in the current theme and language:
 *
 *   feedback?.message.success(t('baocunchenggong'));
 *   feedback?.modal.confirm({ title, onOk });
 *
 * `ThemeProvider` sets it. Before the page is mounted there is nobody to show anything to, and it is undefined.
 */
import type { App } from 'antd';

export type Feedback = ReturnType<typeof App.useApp>;

export let feedback: Feedback | undefined;

export function connectFeedback(instance: Feedback | undefined): void {
  feedback = instance;
}
