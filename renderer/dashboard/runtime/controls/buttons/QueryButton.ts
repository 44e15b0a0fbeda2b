/*
 * Draws the two buttons that ask for a search or a reset. The shared base class builds the button
 * from the stored style, and a click publishes SEARCH_EVENT with the request of the subclass. The
 * subclasses differ in that request, in the key of their default text and in what they describe.
 * Neither changes any control itself: that is left to whoever listens to the event.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { publishEvent, SEARCH_EVENT } from '../../../../charts/core/base/topics';
import { cssLength } from '../../../../charts/core/frame/cssValues';
import { resolveColorForDom, resolveFontStyleForDom } from '../../../../charts/core/theme/domStyles';
import { themeManager } from '../../../../charts/core/theme/ThemeManager';
import type { TextStyle } from '../../../../contracts/widget';
import { isBright, LmColor } from '../../../../kernel/colour/LmColor';
import { isRecord } from '../../../../kernel/records';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { validStyles } from '../base/styles';
import { ControlButton } from './ControlButton';
import { buttonSchema } from './schema';

/** A button that asks the dashboard for something. */
abstract class QueryButton extends ControlButton {
  /**
   * Goes out as the payload of SEARCH_EVENT and also ends the class name of the button, so a new
   * value needs both a listener and styles.
   */
  protected abstract readonly request: 'search' | 'reset';
  protected abstract readonly text: 'chaxun' | 'chongzhi';

  protected draw(): ElementWrapper | undefined {
    // The odd spelling is stored.
    const { fliterStyle } = this.option.chartConfig;
    // Without a style record there is nothing to draw, not even a button with default text.
    if (!isRecord(fliterStyle)) return undefined;
    const { buttonText, TextStyle, borderWidth, borderColor, backgroundColor } = fliterStyle;
    const font = resolveFontStyleForDom(isRecord(TextStyle) ? (TextStyle as TextStyle) : undefined);
    const ground = resolveColorForDom(backgroundColor);
    // A reset button without a background of its own gets no computed text colour, since it
    // doesn't stand on the primary colour.
    const isPlain = !ground && this.request === 'reset';
    // Keeps the text readable: dark on a bright ground, white on any other. If the author chose no
    // background, the primary colour of the theme is judged instead. A font colour of the author's
    // goes before this result.
    const onGround = isBright(new LmColor(ground || themeManager.tokens.primaryColor)) ? '#1F2430' : '#FFFFFF';
    const button = h('button', `ui button ${cssPrefix}-query_button ${cssPrefix}-query_button-${this.request}`)
      .attr('type', 'button')
      .innerText(String(buttonText || chartshow.t(this.text)))
      .css(
        validStyles({
          ...font,
          color: font.color || (isPlain ? '' : onGround),
          borderWidth: cssLength(borderWidth),
          borderColor: resolveColorForDom(borderColor),
          background: ground,
        }),
      )
      .on('click', () => publishEvent(SEARCH_EVENT, this.request, this));
    // The id in the class name lets styles reach the button of one widget alone.
    return h('div', `blue ui buttons ${cssPrefix}-query_buttons ${cssPrefix}_${this.id}-SearchButton-chart`).child(
      button,
    );
  }
}

/** Applies what all controls show. */
export class SearchButton extends QueryButton {
  protected override readonly request = 'search';
  protected override readonly text = 'chaxun';

  definition(): void {
    this.describe({
      type: 'SearchButton',
      jsonConfig: buttonSchema,
      width: '100px',
      height: '100px',
      useEventTag: false,
    });
  }
}

/** Takes all controls back to where they began. */
export class ResetButton extends QueryButton {
  protected override readonly request = 'reset';
  protected override readonly text = 'chongzhi';

  definition(): void {
    this.describe({
      type: 'ResetButton',
      jsonConfig: buttonSchema,
      // Gives the reset button a border width of 1, which SearchButton doesn't ask for; without a
      // background, the border is what outlines it.
      drawn: () => ({ fliterStyle: { borderWidth: 1 } }),
      width: '100px',
      height: '100px',
      useEventTag: false,
    });
  }
}
