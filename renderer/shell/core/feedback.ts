/**
 * Messages and dialogs from anywhere, in the current theme and language:
 *
 *   feedback?.message.success(t('baocunchenggong'));
 *   feedback?.modal.confirm({ title, onOk });
 *
 * `ThemeProvider` sets it. Before the page is mounted there is nobody to show anything to, and it is undefined.
 */
import type { App } from 'antd';
import type { Key } from 'react';

export type Feedback = ReturnType<typeof App.useApp>;

export let feedback: Feedback | undefined;

export function connectFeedback(instance: Feedback | undefined): void {
  feedback = instance && { ...instance, message: messagesOf(instance.message) };
}

type Messages = Feedback['message'];
type Content = Parameters<Messages['error']>[0];

const KINDS = ['info', 'success', 'error', 'warning', 'loading'] as const;

const known = new WeakMap<Messages, Messages>();

/** The library's messages as pages use them: always the same object for the same window. */
export function messagesOf(message: Messages): Messages {
  const own = known.get(message) ?? adapt(message);
  known.set(message, own);
  return own;
}

/**
 * A message with the key of one that is in view takes its place. If the other is on its way out, though, the library would
 * show the new one for ever: so a key means another message each time. And nobody waits until a message has gone: an action
 * that ends with one, `save().then(() => message.success(…))`, is done at once.
 */
function adapt(message: Messages): Messages {
  const shown = new Map<Key, string>();
  let count = 0;
  const renewed = (content: Content): Content => {
    if (!content || typeof content !== 'object' || !('content' in content) || content.key === undefined) return content;
    const { key, onClose } = content;
    const own = shown.get(key) ?? `${key} ${++count}`;
    shown.set(key, own);
    const close = () => {
      if (shown.get(key) === own) shown.delete(key);
      onClose?.();
    };
    return { ...content, key: own, onClose: close };
  };
  const kinds = KINDS.map((kind) => {
    const show = (...[content, ...more]: Parameters<Messages['error']>) => {
      const close = message[kind](renewed(content), ...more);
      return () => close();
    };
    return [kind, show] as const;
  });
  return {
    ...message,
    ...(Object.fromEntries(kinds) as unknown as Pick<Messages, (typeof KINDS)[number]>),
    open: (content) => message.open(renewed(content) as typeof content),
    destroy(key) {
      message.destroy(key === undefined ? key : (shown.get(key) ?? key));
      if (key === undefined) shown.clear();
      else shown.delete(key);
    },
  };
}
