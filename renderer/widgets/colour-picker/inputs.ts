/*
 * Builds a row in which the active colour can be typed: the format choice, a hex field or three
 * number fields, and the alpha. The fields keep no colour of their own: each reads it from the
 * owner and sends edits back through `setColor` or `setHsb`. The format is looked at once, while
 * the row is built, and `refresh` only rewrites the fields that exist, so those of another format
 * appear when the part is built again.
 */
import { generateColor, getColorAlpha, getRoundNumber, toHexFormat } from '../../kernel/colour/LmColor';
import { h } from '../base/h';
import { LmInput } from '../input/LmInput';
import { type InputNumberOptions, LmInputNumber } from '../input/LmInputNumber';
import { createFormatSelect } from './formatSelect';
import { FORMAT_HSB, FORMAT_RGB, type PanelOwner, type PanelPart } from './types';

const percentLook: InputNumberOptions = {
  formatter: (value) => (value === null ? '' : `${value}%`),
  parser: (text) => text.replace('%', ''),
};

/** Fields for the colour's text in the chosen format, and for its alpha. */
export function createInputs(owner: PanelOwner): PanelPart {
  const { prefix, options } = owner;
  const row = h('div', `${prefix}-input-container`);
  const field = h('div', `${prefix}-input`);
  const widgets: { destroy(): void }[] = [];
  const updates: (() => void)[] = [];

  /** A number field that shows one part of the colour. What the user is typing stays as it is. */
  function number(holder: HTMLElement, look: InputNumberOptions, read: () => number, write: (value: number) => void) {
    // `look` may replace the defaults above it, but `value` and `onChange` come after it and can't
    // be overridden.
    const input = new LmInputNumber(holder, {
      min: 0,
      precision: 0,
      size: 'small',
      ...look,
      value: read(),
      onChange: (value) => {
        // A null stands for no number, so the colour keeps the part it had.
        if (value !== null) write(value);
      },
    });
    widgets.push(input);
    updates.push(() => {
      if (input.getValue() !== read()) input.setValue(read());
    });
  }

  function createHexInput(): void {
    const shown = () => toHexFormat(owner.activeColor.toHexString());
    const input = new LmInput(field.addClass(`${prefix}-hex-input`).el, {
      size: 'small',
      prefix: '#',
      defaultValue: shown(),
      onInput: (text) => {
        const digits = toHexFormat(text, true);
        // Half-typed text changes nothing: 3 digits on the way to 6 are left alone until the sixth
        // is there, and 8 digits carry the alpha too.
        if (digits.length === 6 || digits.length === 8) owner.setColor(generateColor(`#${digits}`));
      },
    });
    widgets.push(input);
    updates.push(() => {
      // With "ff0000" shown, a typed "FF0000" counts as equal and keeps its capitals.
      if (input.getValue().toLowerCase() !== shown()) input.setValue(shown());
    });
  }

  function createChannels(): void {
    field.addClass(`${prefix}-${owner.format}-input`);
    const holder = () => {
      const steppers = h('div', `${prefix}-steppers`);
      field.child(steppers);
      return steppers.el;
    };
    if (owner.format === FORMAT_RGB) {
      for (const name of ['r', 'g', 'b'] as const) {
        const write = (value: number) => {
          const rgb = owner.activeColor.toRgb();
          rgb[name] = value;
          // Fixed decimals keep a tiny alpha out of exponent form: 0.0000001 would be written as
          // 1e-7, and here becomes 0.000000.
          owner.setColor(generateColor(`rgba(${rgb.r}, ${rgb.g}, ${rgb.b}, ${rgb.a.toFixed(6)})`));
        };
        number(holder(), { max: 255 }, () => owner.activeColor.toRgb()[name], write);
      }
      return;
    }
    number(
      holder(),
      { max: 360 },
      () => getRoundNumber(owner.activeHsb.h),
      (value) => owner.setHsb({ ...owner.activeHsb, h: value }),
    );
    // Both are kept from 0 to 1 and shown from 0 to 100: 0.5 appears as "50%", and a typed 25
    // writes 0.25.
    for (const name of ['s', 'b'] as const) {
      const write = (value: number) => owner.setHsb({ ...owner.activeHsb, [name]: value / 100 });
      number(holder(), { max: 100, ...percentLook }, () => getRoundNumber(owner.activeHsb[name] * 100), write);
    }
  }

  if (!options.disabledFormat) {
    const select = createFormatSelect(owner);
    widgets.push(select);
    row.child(select.el);
  }
  row.child(field);
  if (owner.format === FORMAT_RGB || owner.format === FORMAT_HSB) createChannels();
  else createHexInput();
  if (!options.disabledAlpha) {
    const holder = h('div', `${prefix}-alpha-input`);
    row.child(holder);
    // Only the writing divides by 100, a typed 40 giving 0.4; `getColorAlpha` goes into the field
    // unscaled.
    const write = (value: number) => owner.setHsb({ ...owner.activeHsb, a: value / 100 });
    number(holder.el, { max: 100, ...percentLook }, () => getColorAlpha(owner.activeColor), write);
  }

  return {
    el: row.el,
    refresh() {
      for (const update of updates) update();
    },
    destroy() {
      for (const widget of widgets) widget.destroy();
    },
  };
}
