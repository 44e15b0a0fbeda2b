/*
 * Holds the defaults of both picture widgets and merges an author's settings over them.
 */
import { mergeRecords } from '../../../kernel/records';
import { chartshow } from '../../core/base/chartshow';
import { captionSettings, paddings } from '../shared/caption';
import samplePicture from './sample.svg?url';

/** What a new picture has. */
export const pictureSettings = (textIsShow: boolean) => ({
  chartBasic: paddings(),
  imageText: { titleText: chartshow.t('tupianwenzi'), ...captionSettings(), textIsShow },
  image: {
    imgStyle: { backgroundStyle: 1, borderColor: 'var(--lm-text-color-primary, #091E40)' as unknown },
    imageBorder: 0 as number | string,
    /** Without an address a sample shows. */
    src: '' as unknown,
  },
});

/**
 * Derived from the defaults, so a setting added there is part of the type at once.
 */
export type PictureSettings = ReturnType<typeof pictureSettings>;

export const readPictureSettings = (chartConfig: unknown, textIsShow: boolean): PictureSettings => {
  const settings = mergeRecords(pictureSettings(textIsShow), chartConfig);
  // Filled in at reading, not in the defaults, so the sample does not become part of the default
  // option.
  settings.image.src ||= samplePicture;
  return settings;
};
