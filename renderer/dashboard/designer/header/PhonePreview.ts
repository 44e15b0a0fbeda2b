/*
 * Draws the designer's present config with the phone renderer inside a dialog, and returns a
 * handle that takes both away. Closing the dialog does the same two steps as the handle: first the
 * dashboard, then the dialog around it.
 */
import './phone-preview.css';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmModal } from '../../../widgets/modal/LmModal';
import { normalizeDashboardForMobilePreview } from '../../layers/layerTree';
import { createOnPhone } from '../../phone/createOnPhone';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';

/** Shows the dashboard of the moment as a phone would, before anybody has saved it. */
export function showPhonePreview(designer: Designer): { destroy(): void } {
  const config = normalizeDashboardForMobilePreview(designer.config);
  const screen = h('div', 'lmchart-phone').css('width', `${config.canvas.previewWidth}px`);
  // The type travels in the page as `reportType`, so it is taken out of the options.
  const { type: reportType, ...options } = designer.options;
  const modal = new LmModal({
    title: say('手机预览'),
    width: Math.max(360, Number(config.canvas.previewWidth) + 72),
    content: screen.el,
    centered: true,
    okText: say('保存并打开'),
    cancelText: displayText('关闭'),
    onOk: () => void designer.trigger('pcAppPreview', 'app'),
    afterClose() {
      // `dashboard` is declared further down. That works because this runs on closing, after the
      // constant has its value.
      dashboard.destroy();
      modal.destroy();
    },
    open: true,
  });
  const page = { ...config, reportType, previewType: 'app' };
  const dashboard = createOnPhone(screen.el, page, { options });
  void dashboard.updateData(config.data.dataConfig);
  return {
    destroy() {
      dashboard.destroy();
      modal.destroy();
    },
  };
}
