/*
 * A button in the panel that opens a rich text dialog for its content. The markup lives in this
 * control, goes into a new dialog at each click, and is replaced only when the dialog is
 * confirmed, which also raises 'config_update'.
 */
import type { DesignerOptions } from '../../../contracts/designer';
import { h } from '../../../widgets/base/h';
import { LmButton } from '../../../widgets/button/LmButton';
import { newEditor } from '../../../widgets/rich-text/newEditor';
import type { SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';

/** Content with looks, or source, which is edited in a dialog. */
export class editor extends PropertyControl<string> {
  readonly el: HTMLElement;
  private markup: string;
  private readonly button: LmButton;

  constructor(item: SchemaItem, options?: Pick<DesignerOptions, 'uploadImage'>) {
    const { key = '', disabled } = item;
    super({ key, default: String(item.default ?? '') });
    this.markup = String(item.default ?? '');
    this.el = h('div', `${cssPrefix}-ui_editor`).attr('key_name', key).el;
    this.button = new LmButton(this.el, {
      type: 'primary',
      size: 'small',
      disabled: Boolean(disabled),
      children: t('tianjianeirong'),
      classNames: { root: `${cssPrefix}-ui_e_button` },
      onClick: () => {
        // A new dialog is made for each click. Any answer other than 'confirm' leaves the markup
        // as it was and raises no event.
        const dialog = new newEditor(({ type, content }) => {
          if (type !== 'confirm') return;
          this.markup = content;
          this.trigger('config_update', { key, value: content });
        }, options);
        // Content has to go in before the dialog is shown, and is skipped when empty.
        if (this.markup) dialog.CustomSetVal(this.markup);
        dialog.show();
      },
    });
  }

  getValue(): string {
    return this.markup;
  }

  setValue(markup: string | undefined): void {
    // Nothing is redrawn, because the panel shows only the button. The next click hands the new
    // markup to the dialog.
    this.markup = markup ?? '';
  }

  destroy(): void {
    this.button.destroy();
    this.el.remove();
  }
}
