import { LmModal } from '../../widgets/modal/LmModal';
import { cssPrefix } from './toolkit';

interface Dialog<Answer> {
  title: string;
  width?: number;
  content: HTMLElement;
  /** It stands at the side, so that the preview can be seen to follow. */
  isBeside?: boolean;
  /** What the author has answered; nothing while something is missing, which keeps the dialog open. */
  read(): Answer | undefined;
  /** Ends what it is made of, once it has faded. */
  end(): void;
}

/** Shows a dialog until it is answered. Null means cancelled. */
export const openDialog = <Answer>({
  title,
  width,
  content,
  isBeside,
  read,
  end,
}: Dialog<Answer>): Promise<Answer | null> =>
  new Promise((resolve) => {
    const modal = new LmModal({
      title,
      width,
      content,
      className: `${cssPrefix}-dialog`,
      classNames: { root: isBeside && `${cssPrefix}-dialog_beside` },
      centered: true,
      maskClosable: false,
      onOk: () => {
        const answer = read();
        if (answer === undefined) return false;
        resolve(answer);
      },
      onCancel: () => resolve(null),
      afterClose() {
        end();
        modal.destroy();
      },
      open: true,
    });
  });
