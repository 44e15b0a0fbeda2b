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
import { sanitizeTitleRichText, titleRichTextToPlainText } from './titleRichText';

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

/** The title of a widget. */
export class Title extends EventRegistry {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_control_title`);
  needShow: boolean;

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

  updateTitle(container: ContainerSettings): void {
    const { text, content, richText, labelPosition, textAlign, align } = container.title ?? {};
    const plain = String(text || content || '');
    const markup = sanitizeTitleRichText(richText);
    if (markup) this.el.html(markup);
    else this.el.innerText(plain);
    this.el.attr('title', markup ? titleRichTextToPlainText(markup, plain) : plain);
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
