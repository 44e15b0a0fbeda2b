/*
 * Edits a list of picture addresses as rows, each with its own address control and a delete
 * button, and a button below that adds a row. `rows` is the state, and the value is read from its
 * controls when asked for. Whatever the author changes in a row, adds or deletes leads to
 * `report`, which sends the whole list; setValue rebuilds the rows and sends nothing.
 */
import type { DesignerOptions } from '../../../contracts/designer';
import { h } from '../../../widgets/base/h';
import { DELETE_OUTLINED_SVG } from '../../../widgets/base/icons';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmButton } from '../../../widgets/button/LmButton';
import type { SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { uploadPictures } from './uploadPictures';

const NAME = `${cssPrefix}-uploadPicturesGroup`;

/**
 * Anything but an array counts as an empty list, and entries are turned into strings.
 */
const addressesIn = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);

/** A list of pictures, a row for each. */
export class uploadPicturesGroup extends PropertyControl<string[]> {
  readonly el = h('div', NAME).el;
  override readonly isWide = true;
  private rows: { el: HTMLElement; picture: uploadPictures }[] = [];
  private readonly list = h('div', `${NAME}_list`);
  private readonly add: LmButton;

  constructor(
    private readonly item: SchemaItem,
    private readonly options: Pick<DesignerOptions, 'uploadImage'> | undefined,
  ) {
    const addresses = addressesIn(item.default);
    super({ key: item.key ?? '', default: addresses });
    this.el.append(this.list.el);
    this.add = new LmButton(this.el, {
      size: 'small',
      disabled: Boolean(item.disabled),
      children: `+ ${t('xinzengtupiandizhi')}`,
      // The new row counts at once, before it has an address: ['a.png'] is reported as ['a.png',
      // ''].
      onClick: () => {
        this.addRow('');
        this.report();
      },
    });
    for (const address of addresses) this.addRow(address);
  }

  getValue(): string[] {
    return this.rows.map(({ picture }) => picture.getValue());
  }

  setValue(addresses: string[] | undefined): void {
    // splice(0) empties `rows` and hands over the old ones, so the loop does not run over an array
    // that is being refilled.
    for (const { picture, el } of this.rows.splice(0)) {
      picture.destroy();
      el.remove();
    }
    for (const address of addressesIn(addresses)) this.addRow(address);
  }

  destroy(): void {
    // Setting an empty list destroys the controls in the rows, which also outdates their running
    // uploads.
    this.setValue([]);
    this.add.destroy();
    this.el.remove();
  }

  private addRow(address: string): void {
    const { disabled } = this.item;
    const picture = new uploadPictures({ key: 'address', default: address, disabled }, this.options);
    picture.on('config_update', () => this.report());
    const remove = iconButton(DELETE_OUTLINED_SVG, t('shanchu'), () => {
      // The row is found by identity, so of two rows with the same address only the one clicked
      // goes. It leaves `rows` before the report, which would otherwise still contain it. `row` is
      // declared further down, but this runs only on a click.
      this.rows = this.rows.filter((one) => one !== row);
      picture.destroy();
      row.el.remove();
      this.report();
    }).attr({ disabled: disabled ? '' : null });
    const row = { el: h('div', `${NAME}_row`).children(picture.el, remove).el, picture };
    this.rows.push(row);
    this.list.child(row.el);
  }

  private report(): void {
    this.trigger('config_update', { key: this.option.key, value: this.getValue() });
  }
}
