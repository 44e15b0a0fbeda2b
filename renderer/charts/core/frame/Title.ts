import { isRecord } from '../../../kernel/records';
import { EventRegistry } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { StyleRecord } from '../../../widgets/base/styles';
import type { ContainerSettings, TextStyle } from '../../contracts';
import { cssPrefix } from '../base/cssPrefix';
import { resolveFontStyleForDom } from '../theme/domStyles';
import { groundStyles } from './backgrounds';
import type { FrameHost } from './host';
import { applyTitleDecoration } from './titleDecoration';
import { sanitizeTitleRichText, TITLE_FIELD, titleRichTextToPlainText } from './titleRichText';

const DEFAULT_HEIGHT = 36;
const DEFAULT_WIDTH = 120;

const pixels = (value: unknown, fallback: number) => {
  const size = Number.parseFloat(String(value));
  return size > 0 ? size : fallback;
};

/** The size of a title box, in pixels and as CSS lengths. */
export function resolveTitleLayout({ title, titleStyle }: ContainerSettings) {
  const height = pixels(title?.titleHeight, pixels(titleStyle?.height, DEFAULT_HEIGHT));
  const width = pixels(title?.titleWidth, DEFAULT_WIDTH);
  return { height, width, heightCss: `${height}px`, widthCss: `${width}px` };
}

/** The font that an author gave this one title. What stands in a record of its own there is older. */
export function titleFontOf({ titleStyle }: ContainerSettings, { withOlder }: { withOlder: boolean }): StyleRecord {
  const { textStyle, fontColor, ...own } = titleStyle ?? {};
  const older = withOlder && isRecord(textStyle) ? textStyle : {};
  const given = [older, { color: fontColor }, own].flatMap((style) =>
    Object.entries(resolveFontStyleForDom(style as TextStyle)).filter(([, value]) => value),
  );
  return Object.fromEntries(given);
}

/** What was chosen in the field that a piece of a title names; nothing while there is no choice. */
export type FieldValues = (piece: Element) => string | undefined;

/** The title of a widget. */
export class Title extends EventRegistry {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_control_title`);
  needShow: boolean;
  #read: FieldValues = () => undefined;
  /** What the pieces say while nothing is chosen. */
  readonly #labels = new WeakMap<Element, string>();

  constructor({ that }: { that: FrameHost }) {
    super();
    this.needShow = this.showTitle(that.container);
    this.updateTitle(that.container);
  }

  showTitle({ title }: ContainerSettings): boolean {
    this.needShow = Boolean(title?.show);
    return this.needShow;
  }

  titleDisplay(): void {
    this.el.css('display', this.needShow ? 'block' : 'none');
  }

  /** Lets the title name what was chosen elsewhere, from now on. Called again when that has changed. */
  showFields(read: FieldValues): void {
    this.#read = read;
    this.#writeFields();
  }

  #writeFields(): void {
    const pieces = this.el.el.querySelectorAll(`[${TITLE_FIELD}]`);
    for (const piece of pieces) {
      const label = this.#labels.get(piece) ?? piece.textContent ?? '';
      this.#labels.set(piece, label);
      piece.textContent = this.#read(piece) || label;
    }
    if (pieces.length > 0) this.el.attr('title', titleRichTextToPlainText(this.el.el.innerHTML));
  }

  updateTitle(container: ContainerSettings): void {
    const { text, content, richText, labelPosition, textAlign, align } = container.title ?? {};
    const plain = String(text || content || '');
    const markup = sanitizeTitleRichText(richText);
    if (markup) this.el.html(markup);
    else this.el.innerText(plain);
    this.el.attr('title', markup ? titleRichTextToPlainText(markup, plain) : plain);
    this.#writeFields();
    const { heightCss, widthCss } = resolveTitleLayout(container);
    const isLeft = labelPosition === 'left';
    this.el.css({
      height: isLeft ? '' : heightCss,
      width: isLeft ? widthCss : '',
      textAlign: textAlign || align || 'left',
      ...groundStyles(container.titleStyle ?? {}),
      color: '',
      fontFamily: '',
      fontSize: '',
      fontWeight: '',
      fontStyle: '',
      textDecoration: '',
      ...titleFontOf(container, { withOlder: true }),
    });
    applyTitleDecoration(this.el, String(container.titleStyle?.subStyle ?? 'none'));
    this.titleDisplay();
  }
}
