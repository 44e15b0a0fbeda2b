import { useEffect, useState } from 'react';
import type { Id } from '../../contracts/widget';
import { getWatermarkDetail } from '../../services/watermarks';
import {
  EMPTY_WATERMARK_CONFIG,
  formatWatermarkConfig,
  type WatermarkOptions,
} from '../../shell/ui/watermark/watermarkConfig';

/** The organisation's watermark for a report, by the id in its record. One that can't be read is not shown. */
export function useWatermark(id: Id | null | undefined): WatermarkOptions {
  const [read, setRead] = useState<{ id?: Id; config: WatermarkOptions }>({ config: EMPTY_WATERMARK_CONFIG });
  useEffect(() => {
    if (!id) return undefined;
    let isCurrent = true;
    getWatermarkDetail(id).then(
      (detail) => isCurrent && setRead({ id, config: formatWatermarkConfig(detail) }),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [id]);
  return id && read.id === id ? read.config : EMPTY_WATERMARK_CONFIG;
}
