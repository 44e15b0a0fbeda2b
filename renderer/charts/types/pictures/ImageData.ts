/*
 * Shows one picture with a caption, both from the settings and not from data. Each drawing merges
 * the settings with the defaults anew and replaces the whole content, so nothing of the former
 * drawing remains.
 */
import { withCaption } from '../shared/caption';
import { DisplayWidget } from '../shared/DisplayWidget';
import { pictureOf } from './picture';
import { imageSchema } from './schema';
import { pictureSettings, readPictureSettings } from './settings';

/** A picture of the author's. */
export class ImageData extends DisplayWidget {
  definition(): void {
    Object.assign(this.definitions, {
      designerScale: 2,
      showDataSheet: false,
      showDataConfig: false,
      noDataRender: true,
      useEventTag: false,
      synchronization: true,
      defaultOption: pictureSettings(false),
      jsonConfig: imageSchema,
    });
  }

  protected draw(): void {
    // The false matches the default option above: the caption is off until the settings turn it
    // on.
    const settings = readPictureSettings(this.chartConfig, false);
    const picture = pictureOf(settings.image, settings.image.src);
    const wrapper = withCaption('image_wrapper', picture, settings.imageText.titleText, settings);
    this.controlEl.el.replaceChildren(wrapper.el);
  }
}
