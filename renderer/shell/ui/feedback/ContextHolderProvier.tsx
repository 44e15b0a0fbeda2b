import { App } from 'antd';
import { createContext, type PropsWithChildren, useContext } from 'react';
import { messagesOf } from '../../core/feedback';

type Services = ReturnType<typeof App.useApp>;

export const MessageContext = createContext<Services['message'] | undefined>(undefined);
export const ModalContext = createContext<Services['modal'] | undefined>(undefined);

/**
 * Offers messages and dialogs to the pages inside it. All of a window come from the one place that `ThemeProvider` made,
 * so that two of them never lie on top of each other.
 * @public
 */
export function ContextHolderProvier({ children }: PropsWithChildren) {
  const { message, modal } = App.useApp();
  return (
    <MessageContext value={message}>
      <ModalContext value={modal}>{children}</ModalContext>
    </MessageContext>
  );
}

/** `const message = useMessage();   message.success(t('baocunchenggong'));` */
export function useMessage(): Services['message'] {
  const outside = App.useApp().message;
  return messagesOf(useContext(MessageContext) ?? outside);
}

/** The dialogs that ask or tell something: `modal.confirm({ title, onOk })`. */
export function useModal(): Services['modal'] {
  const outside = App.useApp().modal;
  return useContext(ModalContext) ?? outside;
}

export const useConfirm = () => useModal().confirm;
