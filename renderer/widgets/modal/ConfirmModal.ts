import { h } from '../base/h';
import { displayText } from '../base/texts';
import { LmModal } from './LmModal';

interface ConfirmModalOptions {
  title?: string;
  message?: string;
}

/**
 * A question to which code waits for the answer. Its opener attaches the settlers of a promise:
 *
 *   const modal = new ConfirmModal({ message });
 *   const answer = new Promise((resolve, reject) => Object.assign(modal, { resolve, reject }));
 *   modal.show();                            // "confirm", or rejected with "cancel"
 */
export class ConfirmModal {
  resolve?: (answer: 'confirm') => void;
  reject?: (answer: 'cancel') => void;
  readonly #modal: LmModal;

  constructor({ title = displayText('提示'), message = '' }: ConfirmModalOptions = {}) {
    this.#modal = new LmModal({
      title,
      content: h('div').innerText(message).el,
      width: 400,
      centered: true,
      closable: false,
      okText: displayText('确定'),
      cancelText: displayText('取消'),
      onOk: () => void this.resolve?.('confirm'),
      onCancel: () => this.reject?.('cancel'),
      afterClose: () => this.#modal.destroy(),
    });
  }

  show(): void {
    this.#modal.open();
  }

  hide(): void {
    this.#modal.close();
  }

  destory(): void {
    this.#modal.destroy();
  }
}
