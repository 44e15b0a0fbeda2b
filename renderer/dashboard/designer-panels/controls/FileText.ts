/*
 * Edits a text that is typed or loaded from a file, and reports it as `config_update`. `text`
 * holds the full content, while the input shows either that or, past 500 characters, a short
 * summary. Typing and choosing a file both lead to `report`, which goes through `setValue` so that
 * the display follows, and then tells the full text.
 */
import { h } from '../../../widgets/base/h';
import { icon } from '../../../widgets/base/icons';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmInput } from '../../../widgets/input/LmInput';
import type { SchemaItem } from '../contracts';
import { UPLOAD_SVG } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { fieldOptions } from './KitControl';

/** Longer texts come from files, and nobody reads them in a field. */
const READABLE = 500;

/** A text or an address that may also be the content of a file. */
export class FileText extends PropertyControl<string> {
  readonly el = h('div', `${cssPrefix}-uploadPictures`).el;
  override readonly isWide = true;
  private text: string;
  private readonly input: LmInput;
  private readonly button: LmButton;

  constructor(item: SchemaItem) {
    const { key = '', accept, disabled } = item;
    super({ key, default: String(item.default ?? '') });
    this.text = String(item.default ?? '');
    // An edit that still contains the summary, such as a letter typed behind it, would replace the
    // content with that label, so the stored text is put back. The second half of the test is for
    // short texts: their summary is empty, and every string includes the empty one.
    this.input = new LmInput(this.el, {
      ...fieldOptions(item),
      allowClear: true,
      // Half an address would be asked for.
      onChange: (text) => (text.includes(this.summary) && this.summary ? this.setValue(this.text) : this.report(text)),
    });
    const file = h('input').attr({ type: 'file', accept: String(accept), 'aria-label': t('xuanzewenjian') });
    file.el.hidden = true;
    file.on('change', async () => {
      const [chosen] = file.el.files ?? [];
      if (chosen) this.report(await chosen.text());
      // Emptied so that choosing the same file again fires `change` once more.
      file.el.value = '';
    });
    this.button = new LmButton(this.el, {
      size: 'small',
      icon: icon(UPLOAD_SVG),
      disabled: Boolean(disabled),
      onClick: () => file.el.click(),
    });
    this.button.rootElement.title = t('xuanzewenjian');
    this.button.rootElement.ariaLabel = t('xuanzewenjian');
    this.el.append(file.el);
    this.setValue(this.text);
  }

  getValue(): string {
    return this.text;
  }

  setValue(text: string | undefined): void {
    this.text = text ?? '';
    this.input.setValue(this.summary || this.text);
  }

  destroy(): void {
    this.input.destroy();
    this.button.destroy();
    this.el.remove();
  }

  /** What stands for a long text; the author can only clear or replace it. */
  private get summary(): string {
    const { length } = this.text;
    // A text of 500 characters still shows itself; 501 give a size of 1, and 2049 a size of 3.
    return length > READABLE ? t('wenjianneirong', { size: Math.ceil(length / 1024) }) : '';
  }

  private report(text: string): void {
    this.setValue(text);
    this.trigger('config_update', { key: this.option.key, value: text });
  }
}
