/*
 * Edits the watermark of the sheet in front through a settings dialog, starting from the defaults
 * with the stored values on top. The answer replaces `waterMask` as a whole, so defaults that the
 * user never touched are stored with it.
 */
import type { SheetWatermark } from '../../../contracts/sheet';
import { defaultWatermark } from '../../grid/view/WatermarkLayer';
import type { DesignHost, Row } from '../contracts';
import { editSettings } from '../editSettings';

const SIZES = [12, 14, 16, 18, 20, 24, 28, 32, 36, 48, 60, 72].map((size) => ({ name: `${size} px`, value: size }));
const STYLES = [
  { name: '加粗', value: 'bold' },
  { name: '斜体', value: 'italic' },
  { name: '下划线', value: 'underline' },
];

/**
 * Number() accepts 1, the text `1` and `true` alike.
 */
const isOpen = ({ open }: SheetWatermark) => Number(open) === 1;

const settings: readonly Row<SheetWatermark>[] = [
  { key: 'text', label: '文字', control: { kind: 'text' } },
  { key: 'fontsize', label: '字号', control: { kind: 'select', options: () => SIZES } },
  { key: 'color', label: '颜色', control: { kind: 'colour' } },
  { key: 'fontstyle', label: '样式', control: { kind: 'checks', options: () => STYLES } },
  { key: 'offsetX', label: '水平间距', control: { kind: 'number', min: 0, max: 2000, unit: 'px' } },
  { key: 'offsetY', label: '垂直间距', control: { kind: 'number', min: 0, max: 2000, unit: 'px' } },
  { key: 'rotate', label: '旋转角度', control: { kind: 'number', min: -360, max: 360, unit: '°' } },
];

/**
 * The switch itself has no condition; the other settings appear only while it is on, since they
 * all share `isOpen`.
 */
const rows: readonly Row<SheetWatermark>[] = [
  { key: 'open', label: '显示水印', control: { kind: 'switch' } },
  ...settings.map((row) => ({ ...row, shown: isOpen })),
];

/** Asks for the text that repeats over the sheet in front. */
export function openWatermark(host: DesignHost): void {
  const { name, waterMask } = host.spreadSheet.sheet.data;
  // The default for `open` is not used: a sheet without a watermark starts with 0, switched off,
  // and so does one whose value is no number.
  const value = { ...defaultWatermark, ...waterMask, open: Number(waterMask?.open) || 0 };
  void editSettings(host, { title: `水印设置【${name}】`, rows }, value, (data, _, watermark) => {
    data.waterMask = watermark;
  });
}
