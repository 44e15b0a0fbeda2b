/*
 * Describes the channels of a chart type and the controls for their settings.
 * getVisibleEncodingDefinitions drops the channels that the chart type can't draw and joins the
 * capability of each other one with its full list of settings. getEncodingSettingItems later
 * narrows that list for labels and tooltips, and only there does the label position get its
 * options. Whether an item shows for the present values is left to its showWhen, which the caller
 * has to ask.
 */
import { CHART_PALETTES } from '../../../../../charts/core/theme/palettes';
import type { VisualEncodings } from '../../../../../contracts/widget';
import type { Say, TextIn, TextKey } from '../../../../../locales/texts';
import {
  type Channel,
  type ChannelCapability,
  getChartEncodingCapability,
  getChartEncodingSettingCapability,
  isEncodingFieldAccepted,
  VISUAL_ENCODING_CHANNELS,
} from '../../../encodings/capabilities';
import type { AnyField } from '../../../query/fields';
import type { PropertyItem } from '../properties/PropertyControl';

type Translate = Say<'pages/adHocDesigner'>;

type Position = TextIn<'pages/adHocDesigner', 'encoding.positions'>;

interface SettingItem extends PropertyItem {
  /**
   * Receives all settings of the channel, including its fields, and not just the value of this
   * item.
   */
  showWhen?(settings: Readonly<Record<string, unknown>>): boolean;
}

/**
 * The type ties each value to an existing text, so a value without a translation doesn't compile.
 * The value "auto" of "modes" is labelled by encoding.modes.auto.
 */
const choices = <Setting extends string>(
  t: Translate,
  setting: Setting,
  values: readonly TextIn<'pages/adHocDesigner', `encoding.${Setting}`>[],
) => values.map((value) => ({ value, label: t(`encoding.${setting}.${value}` as TextKey<'pages/adHocDesigner'>) }));

/** The settings of a channel. What a chart type can't draw is left out by `getEncodingSettingItems`. */
function settingsOf(channel: Channel, t: Translate): SettingItem[] {
  // What is passed in more is spread last and wins over the key, type and label set here.
  const item = (
    key: TextIn<'pages/adHocDesigner', `encoding.${Channel}`>,
    type: PropertyItem['type'],
    more: Partial<SettingItem> = {},
  ): SettingItem => ({
    ...{ key, type, label: t(`encoding.${channel}.${key}` as TextKey<'pages/adHocDesigner'>) },
    ...more,
  });
  // True where colour follows a number: in any mode but "auto", or in "auto" when the first field
  // is a measure. With "auto" and a dimension first, or no field at all, it is false.
  const isByValue = ({ mode, fields }: Readonly<Record<string, unknown>>) =>
    mode !== 'auto' || (fields as VisualEncodings['color']['fields'])[0]?.encodingRole === 'measure';
  switch (channel) {
    case 'color':
      return [
        item('mode', 'select', { options: choices(t, 'modes', ['auto', 'continuous', 'steps']) }),
        item('palette', 'select', {
          options: [
            { value: 'default', label: t('encoding.themePalette') },
            ...CHART_PALETTES.map(({ value }) => ({
              value,
              label: t(`palettes.${value as TextIn<'pages/adHocDesigner', 'palettes'>}`),
            })),
          ],
          // The exact opposite of the condition on the two colours below, so either the palette or
          // the pair is offered, never both.
          showWhen: (settings) => !isByValue(settings),
        }),
        item('minColor', 'color', { showWhen: isByValue }),
        item('maxColor', 'color', { showWhen: isByValue }),
        item('steps', 'number', { min: 2, max: 12, precision: 0, showWhen: ({ mode }) => mode === 'steps' }),
      ];
    case 'size':
      return [
        item('min', 'number', { min: 2, max: 100, suffix: 'px' }),
        item('max', 'number', { min: 2, max: 200, suffix: 'px' }),
        item('scale', 'select', { options: choices(t, 'scales', ['sqrt', 'linear', 'log']) }),
      ];
    // The position has no options yet, as they depend on the chart type.
    case 'label':
      return [
        item('show', 'switch'),
        item('template', 'text'),
        item('position', 'select'),
        item('allowOverlap', 'switch'),
        item('autoAdjust', 'switch'),
        item('rotation', 'number', { min: -90, max: 90, suffix: '°' }),
      ];
    case 'tooltip':
      return [
        item('show', 'switch'),
        item('trigger', 'select', { options: choices(t, 'triggers', ['item', 'axis']) }),
        item('shared', 'switch'),
        item('template', 'text'),
        item('background', 'color'),
      ];
    // An empty list also means that the panel shows no settings button for this channel.
    case 'detail':
      return [];
  }
}

/**
 * The enabled flag of the capability comes back as fieldEnabled. It is true in every definition
 * made below, since disabled channels are left out before.
 */
export interface EncodingDefinition extends Omit<ChannelCapability, 'enabled'> {
  key: Channel;
  label: string;
  items: SettingItem[];
  fieldEnabled: boolean;
  accepts(field: AnyField): boolean;
}

/** The channels that a chart type can draw. */
export const getVisibleEncodingDefinitions = (chartType: string, t: Translate): EncodingDefinition[] =>
  VISUAL_ENCODING_CHANNELS.flatMap((key) => {
    // The flag is taken out so that the spread below doesn't carry it along.
    const { enabled, ...capability } = getChartEncodingCapability(chartType, key);
    if (!enabled) return [];
    const accepts = (field: AnyField) => isEncodingFieldAccepted(chartType, key, field);
    const definition = { key, label: t(`encoding.${key}.title`), items: settingsOf(key, t), accepts };
    // The capability is spread last, so a property of the same name would replace the one from the
    // definition.
    return { ...definition, ...capability, fieldEnabled: enabled };
  });

/** The settings of a channel that mean something for a chart type. */
export function getEncodingSettingItems(
  chartType: string,
  channel: Channel,
  definition: EncodingDefinition | undefined,
  t: Translate,
): SettingItem[] {
  if (!definition) return [];
  // The other channels have no limits by chart type and keep their whole list.
  if (channel !== 'label' && channel !== 'tooltip') return definition.items;
  // Keys name the settings that stay. Without positions the select gets an empty list of options.
  const { keys, positions = [], defaultPosition } = getChartEncodingSettingCapability(chartType, channel);
  return definition.items
    .filter(({ key }) => keys.includes(key))
    .map((item) =>
      item.key === 'position'
        ? { ...item, options: choices(t, 'positions', positions as Position[]), defaultValue: defaultPosition }
        : item,
    );
}
