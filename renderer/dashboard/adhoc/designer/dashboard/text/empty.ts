import { recordOf } from '../../../../../kernel/records';
import type { DashboardCanvas } from '../../../../canvas/DashboardCanvas';
import { t } from '../../../texts';

/** Texts and pictures that have nothing to show yet say what to do with them, as long as they are designed. */
export function showEmpty(canvas: DashboardCanvas): void {
  for (const { id, type, chartConfig } of canvas.getConfig().charts) {
    const hint =
      type === 'Label' && !String(recordOf(chartConfig.content).text ?? '').trim()
        ? t('writeHere')
        : type === 'ImageData' && !recordOf(chartConfig.image).src
          ? t('uploadHere')
          : undefined;
    const element = canvas.getControlElement(id);
    if (element && element.dataset.hint !== hint) {
      if (hint) element.dataset.hint = hint;
      else delete element.dataset.hint;
    }
  }
}
