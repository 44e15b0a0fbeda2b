/*
 * Asks for a print template and prints it without a preview. The chosen index leads to a template
 * of the `PrintHost`, which `PreviewGrids` fills and then prints; form, grids and host live as
 * long as the dialog.
 */
import './printing.css';
import type { Id } from '../../../contracts/widget';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { DesignHost } from '../contracts';
import { openDialog } from '../openDialog';
import { settingsForm } from '../settings';
import { PreviewGrids } from './grids';
import { PrintHost } from './host';
import { NO_TEMPLATE, templateControl } from './previewDialog';

/** Prints the report, or one of its sheets, at once. */
export function openPrint(owner: DesignHost): void {
  const host = new PrintHost(owner);
  const grids = new PreviewGrids(host);
  grids.el.classList.add('lm-report-print-unseen');
  const form = settingsForm<{ template?: Id }>([
    { key: 'template', label: '打印模板', control: templateControl(host) },
  ]);
  form.load({});
  form.el.append(grids.el);
  openDialog({
    title: '按模板打印',
    content: form.el,
    async onOk() {
      // An unset choice becomes -1 and finds no template, while 0 is a valid choice.
      const template = host.templates[Number(form.value().template ?? -1)];
      if (!template) {
        LmMessage.info(displayText(NO_TEMPLATE), 3);
        return false;
      }
      try {
        // Has to be awaited first, as `print` does nothing while there are no grids.
        await grids.show(template);
        await grids.print();
        return true;
      } catch (error) {
        console.error(error);
        LmMessage.error(displayText('报表加载失败'));
        return false;
      }
    },
    closed: () => {
      form.destroy();
      // The grids go before the host that created them.
      grids.destroy();
      host.destroy();
    },
  });
}
