import type { Watermark } from '../../../services/watermarks';

/** How a watermark looks, for those who lay it over something. */
export interface WatermarkConfig {
  watermarkEnabled: true;
  watermarkType: 'text' | 'image';
  watermarkContent: string;
  fontFamily: string;
  fontSize: number;
  isBold: boolean;
  isItalic: boolean;
  isUnderline: boolean;
  fontColor: string;
  watermarkImage: string;
  /** Percent of the picture's own size. */
  imageSize: number;
  watermarkAngle: number;
  watermarkOpacity: number;
  /** Height and width of the room that one text or picture has. */
  cellRow: number;
  cellCol: number;
}

export const EMPTY_WATERMARK_CONFIG = { watermarkEnabled: false } as const;
export type WatermarkOptions = WatermarkConfig | typeof EMPTY_WATERMARK_CONFIG;

/** What an administrator has saved, with the usual value for all that is missing. */
export function formatWatermarkConfig(watermark?: Partial<Watermark> | null): WatermarkOptions {
  if (!watermark?.enabled) return EMPTY_WATERMARK_CONFIG;
  return {
    watermarkEnabled: true,
    watermarkType: watermark.watermark_type === 0 ? 'text' : 'image',
    watermarkContent: watermark.content ?? '',
    fontFamily: watermark.font_family ?? 'Arial',
    fontSize: watermark.font_size ?? 12,
    isBold: watermark.font_bold ?? false,
    isItalic: watermark.font_italic ?? false,
    isUnderline: watermark.font_underline ?? false,
    fontColor: watermark.font_color ?? '#000000',
    watermarkImage: watermark.image ?? '',
    imageSize: watermark.image_size ?? 100,
    watermarkAngle: watermark.angle ?? 45,
    watermarkOpacity: watermark.opacity ?? 0.3,
    cellRow: watermark.cell_row ?? 200,
    cellCol: watermark.cell_col ?? 200,
  };
}
