import { h } from '../../../widgets/base/h';
import { isAlike } from '../choices';
import type { SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';

/** What a two-valued setting of a font shows, by its type. */
const SIGNS: Readonly<Record<string, { sign: string; name: Parameters<typeof t>[0] }>> = {
  fontWeight: { sign: 'B', name: 'jiacu' },
  fontStyle: { sign: 'I', name: 'xieti' },
  textDecoration: { sign: 'U', name: 'xiahuaxian' },
};

/** A button for two values: the first while it is off, the second while it is on. @public */
export class customRidio extends PropertyControl<unknown> {
  readonly el: HTMLElement;
  private value: unknown;

  constructor(private readonly item: SchemaItem) {
    const { key = '', type = '', disabled, option = [] } = item;
    super({ key, default: item.default });
    const { sign, name } = SIGNS[String(type)] ?? { sign: option[1]?.name ?? '', name: undefined };
    const title = item.title ?? (name ? t(name) : sign);
    this.el = h('button', `${cssPrefix}-toggle ${cssPrefix}-toggle_${type}`)
      .attr({ type: 'button', title, 'aria-label': title, disabled: disabled ? '' : null })
      .innerText(sign)
      .on('click', () => {
        const value = option[this.isOn ? 0 : 1]?.value;
        this.setValue(value);
        this.trigger('config_update', { key, value });
      }).el;
    this.setValue(item.default);
  }

  getValue(): unknown {
    return this.value;
  }

  setValue(value: unknown): void {
    this.value = value;
    this.el.setAttribute('aria-pressed', String(this.isOn));
  }

  destroy(): void {
    this.el.remove();
  }

  private get isOn(): boolean {
    const on = this.item.option?.[1]?.value;
    // Heavy faces have weights in numbers, too.
    return isAlike(this.value, on) || (on === 'bold' && Number(this.value) >= 600);
  }
}
