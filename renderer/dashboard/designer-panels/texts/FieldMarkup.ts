/*
 * Puts the rich text editor with its list of fields into the panel as one setting. Edits reach it
 * through the editor's 'change' event, are kept in `markup` and go on as 'config_update'. A value
 * set from outside rebuilds the editor instead.
 */
import { h } from '../../../widgets/base/h';
import type { PanelContext, SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { Editor } from './Editor';
import { textFields } from './fields';

/** A text with looks and with places for values. */
export class FieldMarkup extends PropertyControl<string> {
  readonly el = h('div').el;
  override readonly isWide = true;
  private markup: string;
  private readonly editor = new Editor(this.el);

  constructor(
    private readonly item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    const { key = '' } = item;
    super({ key, default: String(item.default ?? '') });
    this.markup = String(item.default ?? '');
    this.editor.on('change', ({ value }) => {
      this.markup = value;
      this.trigger('config_update', { key, value });
    });
    this.show();
  }

  getValue(): string {
    return this.markup;
  }

  setValue(markup = ''): void {
    // Setting the same markup again must not rebuild the editor, as `show` replaces the box in
    // which the author may be typing.
    if (markup === this.markup) return;
    this.markup = markup;
    this.show();
  }

  destroy(): void {
    this.editor.destroy();
    this.el.remove();
  }

  private show(): void {
    const disabled = Boolean(this.item.disabled);
    this.editor.init({ listData: textFields(this.context), default: this.markup, triggerName: 'change', disabled });
  }
}
