import type { TextStyle, ThemeFont } from '../../../contracts/widget';
import { isGiven } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { fontToGeneral } from '../../records/appearance';
import { isAutoColour } from '../../records/schema/colours';
import { IconSelect } from '../controls/tiles';
import { FontStyle } from '../fonts/FontStyle';
import { cssPrefix, t } from '../toolkit';

interface TitleTextOptions {
  /** What the author has set of the font; the rest follows the preset. */
  value: ThemeFont;
  themed: ThemeFont;
  onChange(font: ThemeFont): void;
  /** Titles can stand at either side. */
  showAlign?: boolean;
  allowUnderline?: boolean;
  key?: string;
}

/** Fonts of panels are bold or not, those of themes have a weight. */
const isBold = (weight: unknown) => weight === 'bold' || Number(weight) >= 600;

/** A font of a theme. Only what its author has set is in it, so that the next preset brings its own colour. */
export class VisualThemeTitleTextControl {
  readonly el: HTMLElement;
  private value: ThemeFont;
  private readonly font: FontStyle;
  private readonly align?: IconSelect;

  constructor(private readonly options: TitleTextOptions) {
    const { value, themed, showAlign = true, allowUnderline, key = 'titleFont' } = options;
    this.value = { ...value };
    this.font = new FontStyle({
      ...{ key, allowUnderline },
      default: fontToGeneral({ ...value }),
      themed: fontToGeneral({ ...themed }),
    });
    this.font.on('config_update', ({ value: font }) => this.take(font));
    this.el = this.font.el;
    if (!showAlign) return;
    this.align = new IconSelect({
      key: 'align',
      title: t('duiqifangshi'),
      default: value.align,
      option: [
        { name: t('juzuo'), value: 'left' },
        { name: t('juzhong'), value: 'center' },
        { name: t('juyou'), value: 'right' },
      ],
    });
    this.align.on('config_update', ({ value: align }) => this.update({ align: String(align) }));
    this.el.append(h('div', `${cssPrefix}-visual-theme-title-align`).child(this.align.el).el);
  }

  update(patch: ThemeFont): void {
    const entries = Object.entries({ ...this.value, ...patch }).filter(([, value]) => isGiven(value));
    this.value = Object.fromEntries(entries);
    this.options.onChange({ ...this.value });
  }

  destroy(): void {
    this.align?.destroy();
    this.font.destroy();
  }

  private take({ fontFamily, fontSize, fontWeight, fontStyle, textDecoration, color }: TextStyle): void {
    // A weight such as 500 stays until another one is chosen.
    const { weight } = this.value;
    const isSame = isGiven(fontWeight) === isGiven(weight) && isBold(fontWeight) === isBold(weight);
    this.update({
      family: fontFamily,
      size: isGiven(fontSize) ? Number.parseFloat(String(fontSize)) : undefined,
      weight: isSame ? weight : isGiven(fontWeight) ? (isBold(fontWeight) ? 700 : 400) : undefined,
      italic: isGiven(fontStyle) ? fontStyle === 'italic' : undefined,
      underline: isGiven(textDecoration) ? textDecoration === 'underline' : undefined,
      color: isGiven(color) && !isAutoColour(color) ? String(color) : undefined,
    });
  }
}
