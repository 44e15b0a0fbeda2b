import '../../../widgets/select/select.css';
import { getPrefix } from '../../../widgets/base/config';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { OptionList, type OptionListSettings } from '../../../widgets/select/OptionList';

interface Choice<Item> {
  item: Item;
  label: string;
  detail?: string;
}

/** A list under a field in which somebody types: the keyboard stays there, and moves through the list. */
export class Choices<Item> {
  private choices: readonly Choice<Item>[] = [];
  private readonly settings: OptionListSettings<number> = {
    options: [],
    optionRender: ({ value }) => this.rowOf(this.choices[value]!),
  };
  private readonly list: OptionList<number>;
  readonly el: HTMLElement;

  constructor(className: string, onChoose: (item: Item) => void) {
    this.list = new OptionList<number>({
      prefix: `${getPrefix()}-select`,
      className,
      settings: this.settings,
      onChoose: (place) => onChoose(this.choices[place]!.item),
    });
    this.el = this.list.el;
    this.el.hidden = true;
  }

  private rowOf({ label, detail }: Choice<Item>): HTMLElement {
    const name = h('span', 'lm-report-choice-label').innerText(label);
    return h('div', 'lm-report-choice').children(
      name,
      detail ? h('span', 'lm-report-choice-detail').innerText(displayText(detail)) : null,
    ).el;
  }

  get isOpen(): boolean {
    return !this.el.hidden;
  }

  /** The entry that the keyboard is on. */
  get marked(): Item | undefined {
    const place = this.isOpen ? this.list.activeOption?.value : undefined;
    return place === undefined ? undefined : this.choices[place]!.item;
  }

  get first(): Item | undefined {
    return this.isOpen ? this.choices[0]?.item : undefined;
  }

  /** Shows these entries; without any the list is hidden. */
  show(choices: readonly Choice<Item>[]): void {
    this.choices = choices;
    this.settings.options = choices.map(({ label }, value) => ({ value, label }));
    this.el.hidden = choices.length === 0;
    this.list.reset();
    if (choices.length > 0) this.list.render('', []);
  }

  hide(): void {
    this.show([]);
  }

  /** Goes on to the next entry, and from the last to the first. */
  move(step: 1 | -1): void {
    this.list.moveActive(step);
  }
}
