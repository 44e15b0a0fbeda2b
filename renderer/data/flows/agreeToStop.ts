import { i18n } from '../../shell/core/translations';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';

/** Whoever changes a flow that is on switches it off. False when it shall stay as it is. */
export const agreeToStop = (isOn: boolean | undefined): Promise<boolean> =>
  new Promise((resolve) => {
    if (!isOn) return resolve(true);
    showConfirm({
      title: i18n.t('pages/flows:stopsFlow'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
