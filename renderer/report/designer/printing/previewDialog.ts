/*
 * Builds the dialog that print commands share: a settings form on one side, the pages on the
 * other, and buttons to preview and to print. The form's value goes through the functions of the
 * caller to a template, a view and paper settings, which the grids then show. Printing runs the
 * same preview first, so the pages cannot lag behind the form. Host, grids, form and buttons live
 * as long as the dialog and are destroyed when it closes.
 */
import './printing.css';
import type { PrintOptions } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { Control, DesignHost, Row, SettingsForm } from '../contracts';
import { openDialog } from '../openDialog';
import { settingsForm } from '../settings';
import { PreviewGrids, type PreviewView } from './grids';
import { PrintHost, type PrintTemplate } from './host';

export const NO_TEMPLATE = '没有选择打印模板';

export const templateControl = (host: PrintHost): Control => ({
  kind: 'select',
  // The value is the place in the list of templates: 0 is the whole report, 1 its first sheet.
  // openPreview finds the template again by this number.
  options: () => host.templates.map(({ name }, place) => ({ name, value: place })),
});

const PARTS: readonly { name: string; value: keyof PreviewView }[] = [
  { name: '行号列标', value: 'headers' },
  { name: '打印背景图', value: 'background' },
  { name: '打印辅助线', value: 'lines' },
  { name: '页签', value: 'tabs' },
];

export interface PreviewSettings {
  /** What is seen beside the cells. */
  parts: (keyof PreviewView)[];
}
export const usualParts: PreviewSettings = { parts: ['headers', 'background', 'lines'] };

interface PreviewDialog<Value extends PreviewSettings> {
  title: string;
  rows(host: PrintHost): readonly Row<Value>[];
  value: Value;
  /**
   * Undefined means that nothing is chosen yet; the dialog then shows NO_TEMPLATE and goes no
   * further.
   */
  template(value: Value, host: PrintHost): PrintTemplate | undefined;
  /** Of paper, in place of those that the sheets have. */
  settings?(value: Value): PrintOptions;
  /** What keeps it from printing. */
  refuse?(value: Value): string | undefined;
}

/** Settings on the left, and beside them the pages with real rows. What is printed is what was seen last. */
export function openPreviewDialog<Value extends PreviewSettings>(
  owner: DesignHost,
  dialog: PreviewDialog<Value>,
): void {
  const host = new PrintHost(owner);
  const grids = new PreviewGrids(host);
  grids.el.dataset.hint = displayText('预览会显示在这里');
  const form: SettingsForm<Value> = settingsForm<Value>([
    ...dialog.rows(host),
    { key: 'parts', label: '预览时', control: { kind: 'checks', options: () => PARTS } },
  ]);
  form.load(dialog.value);
  const side = h('div', 'lm-report-print-side').child(form.el).el;
  const bar = h('div', 'lm-report-print-bar').el;

  const preview = async (): Promise<boolean> => {
    const value = form.value();
    const template = dialog.template(value, host);
    // The caller is asked for a refusal only once there is a template. An undefined or empty
    // refusal lets the preview go on.
    const refusal = template ? dialog.refuse?.(value) : NO_TEMPLATE;
    if (!template || refusal) {
      LmMessage.info(displayText(refusal ?? NO_TEMPLATE), 3);
      return false;
    }
    const { parts } = value;
    const shows = (part: keyof PreviewView) => parts.includes(part);
    // With usualParts this gives headers, background and lines as true and tabs as false.
    const view = {
      headers: shows('headers'),
      background: shows('background'),
      lines: shows('lines'),
      tabs: shows('tabs'),
    };
    await grids.show(template, view, dialog.settings?.(value));
    return true;
  };
  /** One after the other: a second press finds the first at work. */
  const run = async (button: LmButton, work: () => Promise<void>) => {
    // The list of buttons is declared further down. That works because run is called only by a
    // click, after the dialog has been built.
    for (const each of buttons) each.setDisabled(true);
    button.setLoading(true);
    // Errors end here, so the callers can drop the promise with void. The buttons come back in
    // either case.
    try {
      await work();
    } catch (error) {
      console.error(error);
      LmMessage.error(displayText('报表加载失败'));
    } finally {
      button.setLoading(false);
      for (const each of buttons) each.setDisabled(false);
    }
  };
  const show = new LmButton(bar, {
    children: displayText('预览'),
    onClick: () => void run(show, async () => void (await preview())),
  });
  const print = new LmButton(bar, {
    type: 'primary',
    children: displayText('打印'),
    onClick: () =>
      void run(print, async () => {
        // False means that a message was shown instead of pages, so the dialog stays open for
        // another choice.
        if (!(await preview())) return;
        await grids.print();
        // Reached only when printing did not throw; after a failure the dialog stays open with its
        // settings.
        modal.close();
      }),
  });
  const buttons = [show, print];
  side.append(bar);
  const modal = openDialog({
    title: dialog.title,
    width: 'min(94vw, 1240px)',
    content: h('div', 'lm-report-print').children(side, grids.el).el,
    footer: null,
    closed: () => {
      form.destroy();
      grids.destroy();
      host.destroy();
      for (const each of buttons) each.destroy();
    },
  });
}
