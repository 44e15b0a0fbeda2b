import { useEffect, useEffectEvent, useState } from 'react';

export type FormPlatform = 'pc' | 'mobile';

export interface PlatformSettings {
  /** "auto" goes by the width of the window. */
  platform?: FormPlatform | 'auto';
  /** The widest window, in pixels, that counts as a phone's. */
  mobileBreakpoint?: number;
  /** Decides in place of the width. */
  platformDetector?(): FormPlatform;
  /** Learns of every change, and of a platform that the page has set. */
  onPlatformResolved?(platform: FormPlatform): void;
}

const BREAKPOINT = 768;

/** Whether a form shows as on a desktop or as on a phone. */
export function useFormPlatform({
  platform = 'auto',
  mobileBreakpoint = BREAKPOINT,
  platformDetector,
  onPlatformResolved,
}: PlatformSettings): FormPlatform {
  const query = `(max-width: ${mobileBreakpoint}px)`;
  const detect = () => platformDetector?.() ?? (matchMedia(query).matches ? 'mobile' : 'pc');
  const [detected, setDetected] = useState<FormPlatform>(detect);
  const tell = useEffectEvent((resolved: FormPlatform) => onPlatformResolved?.(resolved));
  const detectAgain = useEffectEvent(() => {
    const next = detect();
    if (next === detected) return;
    setDetected(next);
    tell(next);
  });
  useEffect(() => {
    if (platform !== 'auto') return void tell(platform);
    detectAgain();
    if (platformDetector) return undefined;
    const width = matchMedia(query);
    width.addEventListener('change', detectAgain);
    return () => width.removeEventListener('change', detectAgain);
  }, [platform, query, platformDetector]);
  return platform === 'auto' ? detected : platform;
}
