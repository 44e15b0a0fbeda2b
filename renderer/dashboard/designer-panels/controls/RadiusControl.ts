/*
 * Edits corner radii through one number for all corners and four single numbers behind a toggle.
 * `stored` keeps the value in whatever form it came, and `_parseRadiusValue` turns it into corners
 * whenever they are needed. An edit merges its corners into these, stores the result, redraws
 * through `show` and then reports `config_update`. `setValue` alone reports nothing.
 */
import { _parseRadiusValue, type Corners } from '../../../charts/core/options/corners';
import { isRecord } from '../../../kernel/records';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import type { SchemaItem } from '../contracts';
import { CORNERS_SVG } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';

/** In the order of CSS. */
const RADIUS_KEYS = ['topLeft', 'topRight', 'bottomRight', 'bottomLeft'] as const;

const NAMES = { topLeft: 'zuoshang', topRight: 'youshang', bottomRight: 'youxia', bottomLeft: 'zuoxia' } as const;

const NAME = `${cssPrefix}-radius`;

/** The corners of a part: one number for all, or one for each. Bars have those of the theme while nothing is set. */
export class RadiusControl extends PropertyControl<unknown> {
  readonly el = h('div', NAME).el;
  override readonly isWide = true;
  /** As it is stored until the author changes it. */
  private stored: unknown;
  private isOpen = false;
  private readonly isThemed: boolean;
  private readonly all: LmInputNumber;
  private readonly single: readonly LmInputNumber[];
  private readonly corners = h('div', `${NAME}_corners`);
  private readonly toggle: ElementWrapper;

  constructor(item: SchemaItem) {
    const { key = '', title: label, disabled: isDisabled } = item;
    super({ key, default: item.default });
    // Under this key the stored value carries `auto`, and emptying the common number hands the
    // corners back to the theme.
    this.isThemed = key === 'customRadius';
    const field = { size: 'small', min: 0, disabled: Boolean(isDisabled) } as const;
    const line = h('div', `${NAME}_line`);
    const report = (corners: Partial<Corners>) => {
      // From '4px 8px', a 1 typed for the top left gives 1, 8, 4, 8: untouched corners keep their
      // parsed numbers. `auto: false` marks a themed radius as the author's own.
      const value = { ..._parseRadiusValue(this.stored), ...corners, ...(this.isThemed && { auto: false }) };
      this.setValue(value);
      this.trigger('config_update', { key, value });
    };
    this.all = new LmInputNumber(line.el, {
      ...field,
      label,
      // An emptied field makes a themed radius automatic again. Under other keys it reports
      // nothing, and the stored corners stay.
      onChange: (radius) => {
        if (radius !== null) report(Object.fromEntries(RADIUS_KEYS.map((corner) => [corner, radius])));
        else if (this.isThemed) {
          const value = { useVal: true, auto: true, enable: {} };
          this.setValue(value);
          this.trigger('config_update', { key, value });
        }
      },
    });
    this.toggle = iconButton(CORNERS_SVG, t('fenbieshezhi'), () => {
      this.isOpen = !this.isOpen;
      this.show();
    });
    // Built in the order of `RADIUS_KEYS`, since `show` finds the corner of an input by its index.
    this.single = RADIUS_KEYS.map((corner) => {
      const place = h('label', `${NAME}_corner`).child(h('span').innerText(t(NAMES[corner])));
      this.corners.child(place);
      return new LmInputNumber(place.el, {
        ...field,
        label: t(NAMES[corner]),
        onChange: (radius) => report({ [corner]: radius ?? 0 }),
      });
    });
    this.el.append(line.child(this.toggle).el, this.corners.el);
    this.setValue(item.default);
    // Uneven corners start opened, because one number can't show them. `isEven` reads `stored`, so
    // this follows `setValue`; values set later don't change what is open.
    this.isOpen = !this.isEven;
    this.show();
  }

  getValue(): unknown {
    return this.stored;
  }

  setValue(radius: unknown): void {
    this.stored = radius;
    this.show();
  }

  destroy(): void {
    for (const input of [this.all, ...this.single]) input.destroy();
    this.el.remove();
  }

  private get isEven(): boolean {
    return new Set(Object.values(_parseRadiusValue(this.stored))).size === 1;
  }

  private show(): void {
    const corners = _parseRadiusValue(this.stored);
    const isOwn = !this.isThemed || (isRecord(this.stored) && this.stored.auto === false);
    // Zeros under the themed key count as automatic unless `auto` is false, so a 0 that the author
    // typed still shows as 0.
    const isAuto = !isOwn && Object.values(corners).every((one) => one === 0);
    this.all.nativeElement.placeholder = t(isAuto ? 'zidong' : 'bufentong');
    // Null empties the field, and the placeholder then tells why: the radius is automatic, or the
    // corners differ.
    this.all.setValue(this.isEven && !isAuto ? corners.topLeft : null);
    for (const [place, input] of this.single.entries()) input.setValue(corners[RADIUS_KEYS[place]!]);
    this.corners.el.hidden = !this.isOpen;
    this.toggle.attr('aria-expanded', this.isOpen);
  }
}
