/*
 * A text field for the class of an icon, with a button beside it that shows the icon and opens a
 * chooser. Typing and choosing both go through report, which updates field and preview and then
 * sends the change. The field holds the current value, and the preview is drawn from it.
 */
import { loadIconFont } from '../../../platform/iconFont';
import { h } from '../../../widgets/base/h';
import { CARET_DOWN_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import { Popup } from '../../../widgets/base/popup';
import { LmInput } from '../../../widgets/input/LmInput';
import type { SchemaItem } from '../contracts';
import { fieldOptions } from '../controls/KitControl';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';

/** The classes that the chooser shows. Any other can be typed. */
const CLASSES = (
  'line-chart bar-chart pie-chart area-chart dashboard table list th-large map map-marker globe home user users ' +
  'building industry truck shopping-cart money credit-card calculator calendar clock-o bell envelope phone comments ' +
  'file-text folder-open database server cloud cog cogs wrench search link external-link arrow-up arrow-down ' +
  'arrow-right arrow-left check times plus minus warning info-circle question-circle star heart flag trophy bolt fire ' +
  'leaf tint thermometer-half lock unlock eye download upload print refresh'
)
  .split(' ')
  .map((name) => `fa-${name}`);

const NAME = `${cssPrefix}-iconList`;

/** A class of the icon font, typed or chosen. The preview follows each letter. */
export class IconList extends PropertyControl<string> {
  readonly el = h('div', NAME).el;
  private readonly preview = h('button', `${NAME}-preview`);
  private readonly input: LmInput;
  /**
   * Made on the first opening and kept for later ones; a control that was never opened has none to
   * destroy.
   */
  private popup?: Popup;

  constructor(private readonly item: SchemaItem) {
    const { key = '', disabled } = item;
    super({ key, default: String(item.default ?? '') });
    void loadIconFont();
    this.preview
      .attr({
        type: 'button',
        title: t('xuanzetubiao'),
        'aria-label': t('xuanzetubiao'),
        disabled: disabled ? '' : null,
      })
      .on('click', () => this.toggle());
    this.el.append(this.preview.el);
    this.input = new LmInput(this.el, {
      ...fieldOptions(item),
      value: String(item.default ?? ''),
      onInput: (name) => this.report(name),
    });
    // Has to come after the input is made, because the preview reads its text.
    this.show();
  }

  /**
   * Gives the text of the field, also where a number is reported.
   */
  getValue(): string {
    return this.input.getValue();
  }

  setValue(name: string | undefined): void {
    this.input.setValue(name);
    this.show();
  }

  destroy(): void {
    this.popup?.destroy();
    this.input.destroy();
    this.el.remove();
  }

  private show(): void {
    this.preview.el.replaceChildren(glyph(this.getValue()), icon(CARET_DOWN_OUTLINED_SVG));
  }

  /**
   * The type of the item's default decides what goes out: with a default of 3, the text '7' is
   * reported as the number 7, otherwise as the string '7'.
   */
  private report(name: string): void {
    this.setValue(name);
    // Host pages may name their icons by numbers.
    const value = (typeof this.item.default === 'number' ? Number(name) : name) as string;
    this.trigger('config_update', { key: this.option.key, value });
  }

  private toggle(): void {
    // The choices are fixed at this point; later openings show the same panel.
    this.popup ??= this.createPanel();
    if (this.popup.isOpen) this.popup.close();
    else this.popup.open();
  }

  private createPanel(): Popup {
    // Entries that aren't strings are dropped. If nothing is left, or the item has no list, the
    // built-in classes are shown.
    const own = (this.item.option as unknown[] | undefined)?.filter((name) => typeof name === 'string');
    const panel = h('div', `${NAME}-panel`);
    const popup = new Popup({
      anchor: this.preview.el,
      owner: this.el,
      element: panel.el,
      rules: { gap: 4, flip: 4, clamp: 4, shift: true },
      // Refers to `popup` inside its own declaration, which works because the callback runs after
      // the assignment.
      onDismiss: () => popup.close(),
    });
    for (const name of own?.length ? own : CLASSES) {
      const choice = h('button', `${NAME}-choice`)
        .attr({ type: 'button', title: name, 'aria-label': name })
        .child(glyph(name))
        .on('click', () => {
          // The panel closes before the choice is reported, so listeners find it shut.
          popup.close();
          this.report(name);
        });
      panel.child(choice);
    }
    return popup;
  }
}

/**
 * Declared below the class, which is fine as long as no control is made before the module has run.
 * The icon is hidden from screen readers; the buttons around it carry a label.
 */
const glyph = (name: string) => h('i', `fa ${name}`).attr('aria-hidden', 'true').el;
