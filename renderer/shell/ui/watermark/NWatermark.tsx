/*
 * Draws the watermark as a layer over the surrounding element and redraws it when the
 * configuration or the user's profile changes. `drawWatermark` builds the layer outside React, and
 * an effect puts it into the inner div, which React must leave without children of its own. The
 * profile comes from the store, so a text appears first with what is known and again when the
 * fetched profile arrives.
 */
import { memo, type Ref, useEffect, useRef } from 'react';
import { replacePlaceholders, watermarkLayer } from '../../../platform/output/watermarkTile';
import { fetchUserProfile, selectUserProfile } from '../../core/auth';
import { serverAddress } from '../../core/serverAddress';
import { useAppStore } from '../../core/store';
import type { WatermarkConfig, WatermarkOptions } from './watermarkConfig';

interface NWatermarkProps {
  config: WatermarkOptions;
  ref?: Ref<HTMLDivElement>;
}

/**
 * The organisation's watermark over the element around it, which has to be positioned. Clicks go through.
 *
 *   <div style={{ position: 'relative' }}>… <NWatermark config={formatWatermarkConfig(watermark)} /></div>
 */
export const NWatermark = memo(function NWatermark({ config, ref }: NWatermarkProps) {
  const profile = useAppStore(selectUserProfile);
  const place = useRef<HTMLDivElement>(null);
  // Only a text can name its reader, so a picture does not cause the profile to be fetched.
  const namesReader = config.watermarkEnabled && config.watermarkType === 'text';
  useEffect(() => {
    if (namesReader) void fetchUserProfile();
  }, [namesReader]);
  useEffect(() => {
    const layer = config.watermarkEnabled && drawWatermark(config, profile);
    // Replacing instead of appending keeps layers from piling up; without a layer the div is just
    // emptied. When the watermark is off, the div is not rendered and the ref is null.
    place.current?.replaceChildren(...(layer ? [layer] : []));
  }, [config, profile]);
  if (!config.watermarkEnabled) return null;
  return (
    <div ref={ref} style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}>
      <div ref={place} />
    </div>
  );
});

function drawWatermark(config: WatermarkConfig, reader: Parameters<typeof replacePlaceholders>[1]) {
  const isText = config.watermarkType === 'text';
  const text = isText ? replacePlaceholders(config.watermarkContent, reader) : '';
  // A text watermark depends on its text alone, after the placeholders are filled in, even if a
  // picture is configured as well.
  if (!text && (isText || !config.watermarkImage)) return undefined;
  return watermarkLayer({
    width: config.cellCol,
    height: config.cellRow,
    angle: config.watermarkAngle,
    opacity: config.watermarkOpacity,
    ...(isText
      ? {
          text,
          textStyle: {
            'font-family': config.fontFamily,
            'font-size': config.fontSize,
            'font-weight': config.isBold ? 'bold' : 'normal',
            'font-style': config.isItalic ? 'italic' : 'normal',
            'text-decoration': config.isUnderline ? 'underline' : 'none',
            fill: config.fontColor,
          },
        }
      : { image: serverAddress(config.watermarkImage), imageSize: config.imageSize }),
  });
}
