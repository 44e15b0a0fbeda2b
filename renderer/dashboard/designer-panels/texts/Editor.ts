import { EventRegistry } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { LmRichText } from '../../../widgets/rich-text/LmRichText';
import { cssPrefix, t } from '../toolkit';
import { placeOf, show_aggregate, type TextField } from './fields';

const NAME = `${cssPrefix}-customFormatterDialog-dialog`;

interface Setup {
  /** The fields whose values the text can say. */
  listData: readonly TextField[];
  /** Markup. */
  default?: string;
  /** Under this name each change is told. */
  triggerName: string;
  disabled?: boolean;
}

/** A box for a text beside a list of fields. A click on a field puts its place into the text. */
export class Editor extends EventRegistry<Record<string, (change: { value: string }) => void>> {
  private box?: LmRichText;

  constructor(private readonly container: HTMLElement) {
    super();
  }

  init({ listData, default: value, triggerName, disabled }: Setup): void {
    this.destroy();
    const wrapper = h('div', `${NAME}-editor_wrapper`);
    const box = new LmRichText(wrapper.el, {
      value,
      disabled,
      label: t('zidingyiwenben'),
      buttons: ['undo', 'redo'],
      onChange: (markup) => this.trigger(triggerName, { value: markup }),
    });
    this.box = box;
    const entries = listData.map((field) =>
      h('button', `${NAME}-createFiledEl_listItem`)
        .attr({ type: 'button', disabled: disabled ? '' : null })
        .innerText(field.name + show_aggregate(field))
        .on('click', () => box.insert(placeOf(field))),
    );
    const list = h('div', `${NAME}-createFiledEl`).children(
      h('div', `${NAME}-createFiledEl_title`).innerText(t('keyongziduan')),
      h('div', `${NAME}-createFiledEl_listEl`).children(...entries),
    );
    this.container.append(h('div', `${NAME}-editor`).children(wrapper, list).el);
  }

  destroy(): void {
    this.box?.destroy();
    this.container.replaceChildren();
  }
}
