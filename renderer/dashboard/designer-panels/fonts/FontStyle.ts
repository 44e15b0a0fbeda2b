/*
 * Edits a font record through parts, each of which ties a widget to one member and can show a font
 * and be destroyed. A widget's change goes to `change`, which builds a new record, and on to
 * `report`, which stores it, shows it in all parts and then triggers `config_update`. `setValue`
 * stores and shows in the same way but triggers nothing, so a font set from outside isn't reported
 * back. The theme's own font serves as the placeholder of the size and the fallback of the colour.
 */
import type { TextStyle } from '../../../contracts/widget';
import { isMissing, recordOf, safeEntries } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { fontFamilies } from '../../records/fontFamilies';
import { isAutoColour } from '../../records/schema/colours';
import { choiceOf } from '../choices';
import type { SchemaItem } from '../contracts';
import { AdaptiveColorSelect } from '../controls/AdaptiveColorSelect';
import { RESET_SVG } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { customRidio } from './customRidio';

/**
 * The order counts: `customRidio` takes the first option as its off value and the second as its on
 * value.
 */
const twoValued = (key: string, off: string, on: string): SchemaItem => ({
  key,
  type: key,
  option: [off, on].map((value) => ({ name: value, value })),
});

const SWITCHES = [
  twoValued('fontWeight', 'normal', 'bold'),
  twoValued('fontStyle', 'normal', 'italic'),
  twoValued('textDecoration', 'none', 'underline'),
];

const NAME = `${cssPrefix}-font`;

/** Weights from here on show as bold. */
const BOLD = 600;

interface Part {
  show(font: TextStyle): void;
  destroy(): void;
}

/**
 * A font. Its record holds what the author has set and nothing else; what it lacks follows the theme, whose font `themed`
 * of the setting tells. `fontFamilyOptions` takes the place of the usual families; `allowUnderline` is false for texts that
 * can't be underlined.
 */
export class FontStyle extends PropertyControl<TextStyle> {
  readonly el = h('div', NAME).el;
  override readonly isWide = true;
  private font: TextStyle;
  private readonly parts: readonly Part[];
  private readonly reset: HTMLElement;

  constructor(private readonly item: SchemaItem) {
    const { key = '', title } = item;
    super({ key, default: recordOf(item.default) });
    // Set before the parts are built and shown, as `show` at the end of the constructor hands this
    // record to each of them.
    this.font = recordOf(item.default);
    this.el.setAttribute('role', 'group');
    if (title) this.el.setAttribute('aria-label', title);
    this.reset = iconButton(RESET_SVG, t('gensuizhuti'), () => this.report({})).el;
    const [face, look] = [h('div', `${NAME}_line`), h('div', `${NAME}_line`)];
    const { allowUnderline = true } = item;
    // Without underlining only the switch is left out. A `textDecoration` already in the record
    // stays there, since `change` copies the members it doesn't touch.
    const switches = SWITCHES.filter((one) => allowUnderline || one.key !== 'textDecoration');
    this.parts = [
      this.createFamily(face.el),
      this.createSize(face.el),
      ...switches.map((one) => this.createSwitch(look.el, one)),
      this.createColour(look.el),
    ];
    this.el.append(face.el, look.child(this.reset).el);
    this.show();
  }

  getValue(): TextStyle {
    return this.font;
  }

  setValue(font: TextStyle | undefined): void {
    this.font = recordOf(font);
    this.show();
  }

  destroy(): void {
    for (const part of this.parts) part.destroy();
    this.el.remove();
  }

  private show(): void {
    for (const part of this.parts) part.show(this.font);
    // There is nothing to reset while each member is missing or an automatic colour: { color: {
    // mode: 'auto' } } hides the button, and adding fontSize 20 brings it back.
    this.reset.hidden =
      this.item.disabled === true || Object.values(this.font).every((value) => isMissing(value) || isAutoColour(value));
  }

  /** Changes one member. Without a value it is left out, so that the theme's own counts again. */
  private change(name: keyof TextStyle, value: unknown): void {
    // The member is taken out first and put back only with a value. From { color, fontSize: 20 },
    // a new size of 24 gives { color, fontSize: 24 }, and an emptied size gives { color }. The old
    // record isn't altered.
    const others = safeEntries(this.font).filter(([key]) => key !== name);
    this.report(Object.fromEntries(isMissing(value) ? others : [...others, [name, value]]));
  }

  /**
   * Stores before it triggers, so that a listener that calls `getValue` gets the new font. The
   * reset button comes here directly with an empty record, which drops all members at once.
   */
  private report(font: TextStyle): void {
    this.setValue(font);
    this.trigger('config_update', { key: this.option.key, value: font });
  }

  private get themed(): TextStyle {
    return recordOf(this.item.themed);
  }

  /**
   * Shared by the family and size widgets. The size spreads it first and then puts its own
   * placeholder over this one.
   */
  private get field() {
    return { size: 'small', disabled: Boolean(this.item.disabled), placeholder: t('gensuizhuti') } as const;
  }

  private createFamily(line: HTMLElement): Part {
    const holder = h('div', `${NAME}_family`).el;
    line.append(holder);
    const option = (this.item.fontFamilyOptions as SchemaItem['option']) ?? fontFamilies();
    const inItsFace = (family: unknown, name: unknown) =>
      h('span')
        .css('fontFamily', String(family))
        .innerText(String(name ?? '')).el;
    const select = new LmSelect<unknown>(holder, {
      ...this.field,
      label: t('zitileixing'),
      allowClear: true,
      options: option.map(({ name, value }) => ({ label: name, value })),
      optionRender: ({ value, label }) => inItsFace(value, label),
      onChange: (value) => this.change('fontFamily', value),
    });
    return {
      // A stored family is matched to an option first, so that one saved under another of its
      // names still selects that option. A family that matches none is shown as it was stored.
      show: ({ fontFamily }) => select.setValue(choiceOf({ option }, fontFamily)?.value ?? fontFamily),
      destroy: () => select.destroy(),
    };
  }

  private createSize(line: HTMLElement): Part {
    const holder = h('div', `${NAME}_size`).el;
    line.append(holder);
    const input = new LmInputNumber(holder, {
      ...this.field,
      label: t('zitidaxiao'),
      placeholder: String(Number.parseFloat(String(this.themed.fontSize)) || t('daxiao')),
      min: 1,
      max: 500,
      onChange: (value) => this.change('fontSize', value),
    });
    return {
      // Sizes may be stored with a unit: '18px' shows as 18. A missing size has to become null, as
      // `parseFloat` would make NaN of it.
      show: ({ fontSize }) => input.setValue(isMissing(fontSize) ? null : Number.parseFloat(String(fontSize))),
      destroy: () => input.destroy(),
    };
  }

  private createSwitch(line: HTMLElement, item: SchemaItem): Part {
    const name = item.key!;
    const toggle = new customRidio({ ...item, disabled: this.item.disabled });
    toggle.on('config_update', ({ value }) => this.change(name, value));
    line.append(toggle.el);
    // Turns numeric weights into the switch's own value: 700 shows as 'bold', while 400 is passed
    // on as it is. For the word 'bold' `Number` gives NaN, the comparison fails, and the word
    // itself is passed on.
    const isHeavy = (font: TextStyle) => name === 'fontWeight' && Number(font.fontWeight) >= BOLD;
    return {
      show: (font) => toggle.setValue(isHeavy(font) ? 'bold' : font[name]),
      destroy: () => toggle.destroy(),
    };
  }

  private createColour(line: HTMLElement): Part {
    const { disabled, allowAuto = true } = this.item;
    const fallbackColor = this.themed.color;
    const picker = new AdaptiveColorSelect({ key: 'color', title: t('yanse'), allowAuto, disabled, fallbackColor });
    picker.on('config_update', ({ value }) => this.change('color', value));
    line.append(picker.el);
    // A missing colour is shown as automatic, but this isn't written into the record.
    return { show: ({ color }) => picker.setValue(color ?? { mode: 'auto' }), destroy: () => picker.destroy() };
  }
}
