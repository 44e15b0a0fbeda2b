import { LmModal, type ModalOptions } from '../../widgets/modal/LmModal';
import { MODAL_CLASS } from '../../widgets/report/BasicModal';
import { translateDialogText } from '../../widgets/report/displayText';

interface Dialog extends Pick<ModalOptions, 'width' | 'footer' | 'onOk' | 'onCancel'> {
  /** In Chinese; what stands in brackets behind it is shown as it is: "数据过滤【A4-E5】". */
  title: string;
  content: Element;
  /** Clears up once it has closed. */
  closed?(): void;
}

/** A dialog of the designer, for one use. */
export function openDialog({ title, width = 520, closed, ...options }: Dialog): LmModal {
  const modal = new LmModal({
    ...options,
    width,
    title: translateDialogText(title),
    centered: true,
    maskClosable: false,
    className: MODAL_CLASS,
    afterClose: () => {
      closed?.();
      modal.destroy();
    },
  });
  modal.open();
  return modal;
}
