/*
 * Describes the settings that the buttons offer their author. The keys are those that the drawing
 * code reads from chartConfig: fliterStyle for search and reset, imageStyle for navigation. Both
 * schemas are functions, so a call builds its blocks anew. Renaming a key here would cut the
 * setting off from the drawing and from stored dashboards.
 */
import { choice, colour, font, number, pictureFill, size } from '../../../../charts/core/definition/blocks/settings';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { text, widgetSchema } from '../base/schema';

/** The odd spelling of its key is stored. */
export const buttonSchema = (): JsonConfig =>
  widgetSchema({
    chartConfig: [
      {
        title: 'guolvqiyangshi',
        key: 'fliterStyle',
        children: [
          text('anniuwenzi', 'buttonText'),
          font('TextStyle', 'zitiyangshi'),
          size('biankuangchicun', 'borderWidth', [0, 20], 0),
          colour('biankuangyanse', 'borderColor'),
          colour('anniuyanse', 'backgroundColor'),
        ],
      },
    ],
  });

/**
 * These numbers are stored as imageType. Navigation compares them with a constant of its own, so
 * the two must stay equal.
 */
const PICTURE = 1;
const ICON = 2;

/**
 * The show values tie the settings to a type: address, upload and fill belong to 1, icon, size and
 * colour to 2. The default icon is the one that Navigation also falls back to when a picture is
 * missing.
 */
export const navigationSchema = (): JsonConfig =>
  widgetSchema({
    chartConfig: [
      {
        title: 'tupianhuotubiao',
        key: 'imageStyle',
        children: [
          {
            ...choice('leixing', 'imageType', [
              { name: 'tupian', value: PICTURE },
              { name: 'tubiao', value: ICON },
            ]),
            children: [
              { ...text('tupiandizhi', 'imageUrl'), type: 'url', show: PICTURE },
              { title: 'shangchuantupian', key: 'imageUpload', widget: 'builtInPicture', default: '', show: PICTURE },
              { ...pictureFill('backgroundStyle'), show: PICTURE },
              { title: 'tubiao', key: 'imageIcon', widget: 'icon', default: 'fa-link', show: ICON },
              { ...number('tubiaodaxiao', 'imageIconSize'), show: ICON },
              { ...colour('tubiaoyanse', 'imageIconColor'), show: ICON },
            ],
          },
        ],
      },
    ],
    events: ['click'],
  });
