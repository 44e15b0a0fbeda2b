/*
 * Shows the first row of the data as a picture with a caption. The first value may be an address
 * or a plain figure, and that decides where picture and text come from.
 */
import { chartshow } from '../../core/base/chartshow';
import { withCaption } from '../shared/caption';
import { DisplayWidget } from '../shared/DisplayWidget';
import { pictureOf } from './picture';
import { imageValueSchema } from './schema';
import { pictureSettings, readPictureSettings } from './settings';

/**
 * Matches web addresses with or without a scheme, paths from the root, image data, and words that
 * end like a picture file: "a/b.png" passes, "a b.png" and "12.5" do not.
 */
const ADDRESS = /^(https?:)?\/\/\S|^\/[^\s/]|^data:image\/|^\S+\.(png|jpe?g|gif|svg|webp|bmp)$/i;

const isAddress = (value: unknown) => typeof value === 'string' && ADDRESS.test(value.trim());

/** A picture that comes with the data, and a value as its caption. */
export class ImageValData extends DisplayWidget {
  definition(): void {
    Object.assign(this.definitions, {
      columnName: chartshow.t('ziduan'),
      dataType: 3,
      synchronization: true,
      defaultOption: pictureSettings(true),
      jsonConfig: imageValueSchema,
    });
  }

  protected draw(): void {
    const { bindMeasures, df } = this.dataHandler;
    const settings = readPictureSettings(this.chartConfig, true);
    const values = df?.$data[0] ?? [];
    const isPicture = isAddress(values[0]);
    const picture = pictureOf(settings.image, isPicture ? values[0] : settings.image.src);
    // An address is nothing to read.
    const place = bindMeasures.length > 1 ? 1 : 0;
    // With two measures the second is the caption. With one, a figure such as 820 becomes the
    // caption of the picture from the settings, while an address leaves no caption.
    const measure = isPicture && place === 0 ? undefined : bindMeasures[place];
    const text = measure && this.dataHandler.formatValue(measure, values[place]);
    this.controlEl.el.replaceChildren(withCaption('image_wrapper', picture, text, settings).el);
  }
}
