/*
 * Draws a button that shows a picture or an icon and leads elsewhere when pressed. Drawing reads
 * the image settings, chooses between the two looks and hooks up the click. The click looks up the
 * stored jump event at that moment and either publishes a transition or opens an address through
 * the dashboard. An icon without its own size is measured from the target element, which is why a
 * change of size leads to a new drawing.
 */
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { isURL } from '../../../../charts/core/base/filterControls';
import { publishEvent, TRANSTION_EVENT } from '../../../../charts/core/base/topics';
import { WHOLE_PICTURE } from '../../../../charts/core/definition/blocks/settings';
import { normalizeBackgroundImageValue } from '../../../../charts/core/frame/backgrounds';
import { cssLength, getImageStyle } from '../../../../charts/core/frame/cssValues';
import { resolveColorForDom } from '../../../../charts/core/theme/domStyles';
import type { PenetrationConfig } from '../../../../contracts/dashboard';
import type { ClickEvent, Json } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';
import { loadIconFont } from '../../../../platform/iconFont';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { dashboardOf } from '../../widget';
import { validStyles } from '../base/styles';
import { ControlButton } from './ControlButton';
import { navigationSchema } from './schema';

const PICTURE = 1;
const JUMP = 3;

/** What a box leaves free around an icon, on both sides together. In pixels. */
const ICON_MARGIN = 40;

/** A picture or an icon that leads to another page. */
export class Navigation extends ControlButton {
  definition(): void {
    this.describe({
      type: 'Navigation',
      jsonConfig: navigationSchema,
      drawn: () => ({ imageStyle: { backgroundStyle: WHOLE_PICTURE } }),
      width: '70px',
      height: '70px',
    });
  }

  /** An icon without a size of its own is as large as its box allows. */
  override resize(): void {
    // The room for an icon is measured while drawing, so a mere change of styles would keep the
    // old font size.
    this.render();
  }

  get #jump(): ClickEvent | undefined {
    // Number() lets the event type be stored as 3 or as "3". The first match wins, and without one
    // the getter gives undefined.
    return this._clickEvents.find(({ eventType }) => Number(eventType) === JUMP);
  }

  #go(): void {
    // Without a jump both content and url are undefined and a click does nothing. If both are set,
    // content wins and the address is not opened.
    const { content, url, target } = this.#jump ?? {};
    if (content) publishEvent(TRANSTION_EVENT, { content, values: null, controlType: 'Navigation' }, this);
    else if (url) dashboardOf(this)?.openAddress(url, target);
  }

  protected draw(): ElementWrapper | undefined {
    const { imageStyle } = this.option.chartConfig as { imageStyle?: Json };
    if (!isRecord(imageStyle)) return undefined;
    // This writes into the settings object itself, so a missing type is 1 from here on, also for
    // later readers of the same object.
    imageStyle.imageType ??= PICTURE;
    const name = `${cssPrefix}_${this.id}-Navigation`;
    // An empty title counts as none here, so the report name of the jump steps in.
    const label = this.container.title?.text || (this.#jump?.content as PenetrationConfig | undefined)?.reportName;
    const element = h('button', `${cssPrefix}-navigation ${name}-chart`)
      .attr({ type: 'button', title: label })
      .on('click', () => this.#go());
    const { imageType, imageUrl, imageUpload } = imageStyle;
    // Whatever is not type 1 is drawn as an icon. A picture with neither address nor upload falls
    // through to the link icon below.
    if (Number(imageType) !== PICTURE) this.#addIcon(element, imageStyle);
    else if (imageUrl || imageUpload) element.css(pictureOf(imageStyle));
    // Nobody would find a new one.
    else this.#addIcon(element, { imageIcon: 'fa-link' });
    // With an icon size the bare button is returned; without one it is put into a box element,
    // whose class styles can refer to.
    return imageStyle.imageIconSize ? element : h('div', `${cssPrefix}-navigation_box ${name}-box`).child(element);
  }

  #addIcon(element: ElementWrapper, { imageIcon, imageIconSize, imageIconColor }: Json): void {
    // Drawing doesn't wait for the font: the classes and styles are set at once.
    void loadIconFont();
    const { offsetWidth, offsetHeight } = this.targetEl.el;
    // The shorter side decides: a box of 120 by 60 gives 60 - 40 = 20px, one of 70 by 70 gives
    // 30px. At 40 or less no room is left and the size is an empty text.
    const room = Math.min(offsetWidth, offsetHeight) - ICON_MARGIN;
    const fontSize = imageIconSize ? cssLength(imageIconSize) : room > 0 ? `${room}px` : '';
    element.addClass(`fa ${imageIcon ?? ''}`).css(validStyles({ fontSize, color: resolveColorForDom(imageIconColor) }));
  }
}

/**
 * An address that isURL accepts wins over the upload; with any other text the upload is used. The
 * image style is spread last, so what it names replaces the values above it.
 */
const pictureOf = ({ imageUrl, imageUpload, backgroundStyle }: Json) => ({
  width: '100%',
  height: '100%',
  backgroundImage: normalizeBackgroundImageValue(isURL(imageUrl) ? imageUrl : imageUpload),
  ...getImageStyle(backgroundStyle),
});
