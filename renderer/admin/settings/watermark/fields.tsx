/*
 * Describes the form of a watermark as data: a list of fields with type, rules, limits and the
 * condition under which each applies. The caller passes its translator and hands the list to the
 * dynamic form. Fields for text and for pictures hang on watermark_type, whereas angle, opacity
 * and cell sizes carry no condition and hold for both kinds.
 */
import { Slider } from 'antd';
import type { Say } from '../../../locales/texts';
import type { Watermark } from '../../../services/watermarks';
import { ColourPicker } from '../../../shell/ui/form/ColourPicker';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { PictureField } from '../PictureField';

/**
 * Leaves out what this form does not edit. A name in the list below that is not among these
 * settings fails the type check.
 */
export type WatermarkSettings = Omit<Watermark, 'id' | 'name' | 'scope' | 'image_size'>;
type Field = SettingsField<WatermarkSettings>;

/**
 * These two numbers are the values of watermark_type itself, used by the radio, the conditions and
 * the defaults of the page.
 */
export const TEXT = 0;
export const PICTURE = 1;

const FONTS = ['Arial', 'SimSun', 'SimHei', 'Microsoft YaHei', 'KaiTi', 'Times New Roman'];

/**
 * Both are optional because customRender creates the element without them.
 */
interface ColourProps {
  value?: string;
  onChange?(colour: string): void;
}

/**
 * The picker reports a colour object, but the setting is text, so it is turned into a hex string
 * such as '#000000'. Transparency is switched off here, since opacity is a setting of its own.
 */
const Colour = ({ value, onChange }: ColourProps) => (
  <ColourPicker disabledAlpha showText value={value} onChange={(colour) => onChange?.(colour.toHexString())} />
);

export function watermarkFields(t: Say<['pages/watermark', 'common']>): Field[] {
  // Holds while watermark_type is 0; the constant below is its counterpart for 1.
  const isText = { condition: { field: 'watermark_type', value: TEXT } };
  const isPicture = { condition: { field: 'watermark_type', value: PICTURE } };
  // Precision 0 keeps to whole pixels. The rule is needed because a number input can be emptied,
  // which leaves no value for the size.
  const number = (name: 'font_size' | 'cell_row' | 'cell_col', min: number, max: number): Field => ({
    ...{ name, label: t(name), type: 'inputNumber', componentWidth: 120, addonAfter: 'px' },
    extraProps: { min, max, precision: 0 },
    rules: [{ required: true, message: t('numberRequired') }],
  });
  // as const keeps the three names as literals; as plain strings they would not fit the name of a
  // field.
  const styles = (['font_bold', 'font_italic', 'font_underline'] as const).map(
    (name): Field => ({ name, label: t(name), type: 'switch', dependency: isText }),
  );
  return [
    { name: 'enabled', label: t('enabled'), type: 'switch' },
    {
      name: 'watermark_type',
      label: t('watermark_type'),
      type: 'radio',
      options: [
        { value: TEXT, label: t('text') },
        { value: PICTURE, label: t('picture') },
      ],
    },
    {
      name: 'content',
      label: t('content'),
      type: 'textarea',
      dependency: isText,
      tooltip: t('contentHint'),
      rules: [{ required: true, whitespace: true, message: t('contentRequired') }],
      extraProps: { maxLength: 200, autoSize: { minRows: 1, maxRows: 3 } },
    },
    {
      name: 'image',
      label: t('image'),
      type: 'custom',
      dependency: isPicture,
      rules: [{ required: true, message: t('imageRequired') }],
      customRender: () => <PictureField label={t('image')} />,
    },
    {
      name: 'font_family',
      label: t('font_family'),
      type: 'select',
      dependency: isText,
      componentWidth: 200,
      options: FONTS.map((value) => ({ value, label: value })),
    },
    { ...number('font_size', 8, 72), dependency: isText },
    { name: 'font_color', label: t('font_color'), type: 'custom', dependency: isText, customRender: () => <Colour /> },
    ...styles,
    {
      name: 'angle',
      label: t('angle'),
      type: 'custom',
      // Steps of 5 degrees, so the default of 45 lies on the scale.
      customRender: () => <Slider min={0} max={360} step={5} style={{ width: 240 }} />,
    },
    {
      name: 'opacity',
      label: t('opacity'),
      type: 'custom',
      // Begins at 0.05, so the slider can't choose a watermark that is wholly transparent. The
      // default of 0.3 is its sixth position.
      customRender: () => <Slider min={0.05} max={1} step={0.05} style={{ width: 240 }} />,
    },
    number('cell_row', 40, 1000),
    number('cell_col', 40, 1000),
  ];
}
