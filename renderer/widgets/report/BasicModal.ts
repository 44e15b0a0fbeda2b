/*
 * Wraps the kit's dialog for the report engine by composition: the constructor turns the caller's
 * options into those of the inner dialog, and the other members pass straight through to it.
 * Titles are translated on the way in, both at construction and later, while content goes through
 * as given.
 */
import type { Content } from '../base/content';
import type { StyleRecord } from '../base/styles';
import { LmModal, type ModalOptions } from '../modal/LmModal';
import { reportText, translateDialogText } from './displayText';

/** The class that the report engine's style sheets give its dialogs. */
export const MODAL_CLASS = 'lm-report-modal';

export interface BasicModalOptions
  extends Pick<
    ModalOptions,
    'width' | 'okText' | 'closable' | 'maskClosable' | 'centered' | 'confirmLoading' | 'footer' | 'style'
  > {
  /**
   * Translated at the moment it is set; a later change of language does not reach it.
   */
  title?: string;
  content?: Content;
  cancelText?: string;
  onOk?: (() => unknown) | null;
  onCancel?: (() => unknown) | null;
  /**
   * Counts only when no footer is given. False then hands null to the dialog, while a null footer
   * alone is treated as not given.
   */
  showFooter?: boolean;
  bodyStyle?: StyleRecord | null;
  footerStyle?: StyleRecord | null;
  className?: string;
}

/** The report engine's dialog: its class names, and its texts in the display language. */
export class BasicModal {
  private readonly modal: LmModal;

  constructor(options: BasicModalOptions = {}) {
    // These defaults replace undefined only. The button texts further down also fall back on null,
    // but an empty string is kept.
    const { title = '', content, width = 520, showFooter = true, footer, className, onOk, onCancel } = options;
    const { okText, cancelText, closable = true, maskClosable = false, centered = false, confirmLoading } = options;
    this.modal = new LmModal({
      title: translateDialogText(title),
      content,
      width,
      okText: okText ?? reportText('button.ok', '确定'),
      cancelText: cancelText ?? reportText('button.cancel', '取消'),
      closable,
      maskClosable,
      centered,
      confirmLoading,
      footer: footer ?? (showFooter ? undefined : null),
      className: [MODAL_CLASS, className],
      style: options.style,
      classNames: { header: `${MODAL_CLASS}-header`, body: `${MODAL_CLASS}-body`, footer: `${MODAL_CLASS}-footer` },
      styles: { body: options.bodyStyle, footer: options.footerStyle },
      // The dialog closes whatever the caller's function answers.
      onOk: () => void onOk?.(),
      // The answer is dropped here too; a returned promise is not awaited.
      onCancel: () => void onCancel?.(),
    });
  }

  get bodyElement(): HTMLElement {
    return this.modal.bodyElement;
  }

  get titleElement(): HTMLElement {
    return this.modal.titleElement;
  }

  get footerElement(): HTMLElement | null {
    return this.modal.footerElement;
  }

  get nativeElement(): HTMLElement {
    return this.modal.nativeElement;
  }

  open(): void {
    this.modal.open();
  }

  close(): void {
    this.modal.close();
  }

  setTitle(title: string): void {
    this.modal.setTitle(translateDialogText(title));
  }

  /**
   * Unlike the title, a string given here is not translated.
   */
  setContent(content: Content): void {
    this.modal.setContent(content);
  }

  setConfirmLoading(loading: boolean): void {
    this.modal.setConfirmLoading(loading);
  }

  destroy(): void {
    this.modal.destroy();
  }
}
