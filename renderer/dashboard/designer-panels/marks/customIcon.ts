/*
 * Lets an author pick an icon: a button shows the present one and opens a panel with drawings, a
 * field for a picture and a choice of none, and a colour select stands beside it. The panel's
 * choices and the colour select go through `report`, which runs setValue to redraw the parts and
 * then triggers config_update. The panel is built at the first click, so the popup and the picture
 * field are absent until then.
 */
import type { DesignerOptions } from '../../../contracts/designer';
import { recordOf } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { Popup } from '../../../widgets/base/popup';
import { authorIcon } from '../../runtime/authorIcon';
import type { SchemaItem } from '../contracts';
import { AdaptiveColorSelect } from '../controls/AdaptiveColorSelect';
import { PropertyControl } from '../PropertyControl';
import { uploadPictures } from '../pictures/uploadPictures';
import { cssPrefix, t } from '../toolkit';
import { DRAWINGS } from './drawings';

/** An icon as records keep it: a drawing in a colour, or the address of a picture. */
export interface AuthorIcon {
  type?: number;
  name?: string;
  color?: unknown;
}

/**
 * Values of `type` in saved records, so changing one would make existing icons read as the other
 * kind. They are compared through Number, which also accepts a type kept as '1'.
 */
const DRAWING = 1;
const PICTURE = 2;

const NAME = `${cssPrefix}-customIcon`;

/** A drawing of our own, or any picture. */
export class customIcon extends PropertyControl<AuthorIcon> {
  readonly el = h('div', NAME).el;
  private icon: AuthorIcon;
  private readonly face = h('button', `${NAME}_face`);
  private readonly colour: AdaptiveColorSelect;
  private popup?: Popup;
  private picture?: uploadPictures;

  constructor(
    item: SchemaItem,
    private readonly options: Pick<DesignerOptions, 'uploadImage'> | undefined,
  ) {
    const { key = '', disabled } = item;
    super({ key, default: recordOf(item.default) });
    this.icon = recordOf(item.default);
    const title = item.title ?? t('tubiao');
    this.face
      .attr({ type: 'button', title, 'aria-label': title, disabled: disabled ? '' : null })
      .on('click', () => this.toggle());
    this.colour = new AdaptiveColorSelect({ key: 'color', title: t('yanse'), allowAuto: true, disabled });
    this.colour.on('config_update', ({ value }) => this.report({ ...this.icon, color: value }));
    this.el.append(this.face.el, this.colour.el);
    this.setValue(this.icon);
  }

  getValue(): AuthorIcon {
    return this.icon;
  }

  setValue(value: AuthorIcon | undefined): void {
    this.icon = recordOf(value);
    const { type, name, color } = this.icon;
    // Where authorIcon yields nothing to show, the button gets a plus instead of staying blank.
    this.face.el.replaceChildren(authorIcon(this.icon, `${NAME}_shown`)?.el ?? icon(PLUS_OUTLINED_SVG));
    // The select is given the auto mode for a missing or empty colour, but `icon` itself keeps
    // what was saved.
    this.colour.setValue((color || { mode: 'auto' }) as string);
    // A picture has its own colours.
    this.colour.el.hidden = !name || Number(type) !== DRAWING;
    // For a drawing, `name` is SVG markup, which must not turn up in the field as if it were an
    // address.
    this.picture?.setValue(Number(type) === DRAWING ? '' : name);
  }

  destroy(): void {
    this.popup?.destroy();
    this.picture?.destroy();
    this.colour.destroy();
    this.el.remove();
  }

  private report(next: AuthorIcon): void {
    this.setValue(next);
    this.trigger('config_update', { key: this.option.key, value: next });
  }

  private toggle(): void {
    this.popup ??= this.createPanel();
    if (this.popup.isOpen) this.popup.close();
    else this.popup.open();
  }

  private createPanel(): Popup {
    const panel = h('div', `${NAME}_panel`);
    const popup = new Popup({
      anchor: this.face.el,
      owner: this.el,
      element: panel.el,
      rules: { gap: 4, flip: 4, clamp: 4, shift: true },
      onDismiss: () => popup.close(),
    });
    // Merges the choice into the present icon, so a colour outlives a change of kind: { type: 1,
    // color: 'red' } with the picture b.png chosen becomes { type: 2, color: 'red', name: 'b.png'
    // }, and a later drawing is red again. The empty color counts only where the icon has no such
    // key.
    const choose = (next: AuthorIcon) => {
      popup.close();
      this.report({ color: '', ...this.icon, ...next });
    };
    const drawings = DRAWINGS.map(({ name, markup }) =>
      h('button', `${NAME}_choice`)
        .attr({ type: 'button', title: name, 'aria-label': name })
        .child(authorIcon({ type: DRAWING, name: markup }, `${NAME}_shown`))
        .on('click', () => choose({ type: DRAWING, name: markup })),
    );
    const picture = new uploadPictures({ key: 'name', default: '' }, this.options);
    picture.on('config_update', ({ value: name }) => choose({ type: PICTURE, name }));
    this.picture = picture;
    // Only the name is emptied; type and colour stay in the record. Without a name the colour
    // select is hidden, whatever the type.
    const none = h('button', `${NAME}_none`)
      .attr('type', 'button')
      .innerText(t('wutubiao'))
      .on('click', () => choose({ name: '' }));
    panel.children(h('div', `${NAME}_choices`).children(...drawings), picture.el, none);
    return popup;
  }
}
