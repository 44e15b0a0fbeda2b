import type { FilterStyle } from '../../../../charts/core/frame/filterStyle';
import type { Json } from '../../../../contracts/widget';
import { scrollSideways } from '../../../../widgets/base/events';
import { h } from '../../../../widgets/base/h';
import { LmCheckboxGroup } from '../../../../widgets/choice/LmCheckboxGroup';
import { LmRadioGroup } from '../../../../widgets/choice/LmRadioGroup';
import type { Choice } from '../base/options';
import { ChoiceControl, type ChoiceField, entriesOf, fieldOf } from './ChoiceControl';
import { listSchema } from './schema';

const EQUAL = 1;
const FIXED = 3;

/** Options side by side or below each other: each as wide as its text, all equally wide, or as the author says. */
function arrange(place: HTMLElement, { flexDirection, methodType, customWidth }: Json): void {
  const widths: Readonly<Record<number, string>> = {
    [EQUAL]: 'calc((100% - 8px * (var(--lm-choice-count) - 1)) / var(--lm-choice-count))',
    [FIXED]: `${Number(customWidth) || 100}px`,
  };
  h(place).css({
    '--lm-choice-direction': flexDirection === 'column' ? 'column' : 'row',
    '--lm-choice-width': widths[Number(methodType)] ?? 'auto',
  });
}

/** A list of options that are all in sight. */
abstract class RadioAndCheckBox extends ChoiceControl {
  protected override readonly boxClass = 'list-container';

  /** A theme names the font of fields as well, which would win over the one that the author chose for a list. */
  protected override get look(): FilterStyle {
    const { TextStyle, filterTextStyle, ...look } = super.look;
    return { ...look, filterTextStyle: TextStyle ?? filterTextStyle };
  }

  protected abstract createGroup(place: HTMLElement): ChoiceField;

  protected createField(place: HTMLElement): ChoiceField {
    const group = this.createGroup(place);
    h(place.lastElementChild as HTMLElement).on('wheel', scrollSideways);
    const count = (options: readonly Choice[]) =>
      place.style.setProperty('--lm-choice-count', String(options.length || 1));
    arrange(place, this.look as Json);
    count(this.options);
    return {
      ...group,
      setOptions: (options) => {
        count(options);
        group.setOptions(options);
      },
    };
  }
}

/** A list of which one option can be chosen. Pressed again, it is taken back. */
export class RadioList extends RadioAndCheckBox {
  definition(): void {
    this.describe({ type: 'Radio', jsonConfig: listSchema, indexCount: [0, 1], columnCount: [0, 1] });
  }

  protected createGroup(place: HTMLElement): ChoiceField {
    const group = new LmRadioGroup<unknown>(place, {
      options: entriesOf(this.options),
      onChange: (value) => this.chooseValues([value]),
    });
    let pressed: Element | null = null;
    h(group.rootElement)
      .on('pointerdown', ({ target }) => {
        pressed = (target as Element).closest('label')?.querySelector('input:checked') ?? null;
      })
      .on('click', ({ target }) => {
        // The browser checks the option once more, after this event.
        if (pressed && target === pressed) setTimeout(() => this._destroyed || this.chooseValues([]));
      });
    return fieldOf(group, ([value]) => value);
  }
}

/** A list of which several options can be chosen. */
export class CheckBox extends RadioAndCheckBox {
  protected override readonly isMultiple = true;

  definition(): void {
    this.describe({ type: 'CheckBox', jsonConfig: listSchema, indexCount: [0, 1], columnCount: [0, 1] });
  }

  protected createGroup(place: HTMLElement): ChoiceField {
    const group = new LmCheckboxGroup<unknown>(place, {
      options: entriesOf(this.options),
      onChange: (values) => this.chooseValues(values),
    });
    return fieldOf(group, (values) => values);
  }
}
