import { chartshow } from '../../../charts/core/base/chartshow';
import { templateOf } from '../../../charts/core/options/templates';
import { h } from '../../../widgets/base/h';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import type { PanelContext, SchemaItem } from '../contracts';
import { fieldOptions } from '../controls/KitControl';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix } from '../toolkit';
import { Editor } from './Editor';
import { textFields } from './fields';

/** Between the kind of a text and the text itself, as charts read it. */
const SEPARATOR = '**/*';

/** What a label or a tooltip says: the usual, or a text of the author's with values in it. */
export class FieldText extends PropertyControl<string> {
  readonly el = h('div', `${cssPrefix}-fieldText`).el;
  override readonly isWide = true;
  private text: string;
  private readonly kinds: LmRadioGroup<boolean>;
  private readonly place = h('div');
  private readonly editor = new Editor(this.place.el);

  constructor(
    private readonly item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    const { key = '' } = item;
    super({ key, default: String(item.default ?? '') });
    this.text = String(item.default ?? '');
    this.kinds = new LmRadioGroup<boolean>(this.el, {
      ...fieldOptions(item),
      options: [
        { value: false, label: chartshow.t('moren') },
        { value: true, label: chartshow.t('zidingyi') },
      ],
      onChange: (isOwn) => {
        this.report(isOwn, this.body);
        this.show();
      },
    });
    this.el.append(this.place.el);
    this.editor.on('change', ({ value }) => this.report(true, value));
    this.show();
  }

  getValue(): string {
    return this.text;
  }

  setValue(text: string | undefined): void {
    if (text === this.text) return;
    this.text = text ?? '';
    this.show();
  }

  destroy(): void {
    this.kinds.destroy();
    this.editor.destroy();
    this.el.remove();
  }

  /** The author's text, also while the usual one is shown. */
  private get body(): string {
    return this.text.split(SEPARATOR)[1] ?? '';
  }

  private get isOwn(): boolean {
    // A text that is still empty is no default either.
    return templateOf(this.text) !== undefined || this.text === `${chartshow.t('zidingyi')}${SEPARATOR}`;
  }

  private show(): void {
    const { isOwn } = this;
    this.kinds.setValue(isOwn);
    if (!isOwn) {
      this.editor.destroy();
      return;
    }
    const disabled = Boolean(this.item.disabled);
    this.editor.init({ listData: textFields(this.context), default: this.body, triggerName: 'change', disabled });
  }

  private report(isOwn: boolean, body: string): void {
    this.text = `${chartshow.t(isOwn ? 'zidingyi' : 'moren')}${SEPARATOR}${body}`;
    this.trigger('config_update', { key: this.option.key, value: this.text });
  }
}
