import { isRecord } from '../../../kernel/records';
import { chartshow } from '../base/chartshow';
import type { ClickHost } from './host';

/** Whether a widget answers choices in linked widgets, and what it does when it has no such value. */
export interface Linkage {
  linkage_open: boolean;
  /** 1 keeps what is shown, 2 says so in a text. */
  linkage_errorType?: unknown;
  linkage_promptText?: unknown;
}

/** Older records name the settings without "linkage_". @public */
export function isparticipatelinkage({ interactions }: Pick<ClickHost, 'interactions'>): Linkage {
  const setting = interactions.responseEvent;
  if (!isRecord(setting)) {
    return { linkage_open: true, linkage_errorType: 1, linkage_promptText: chartshow.t('wuciliandongzhi') };
  }
  if (!(setting.linkage_open ?? setting.linkage)) return { linkage_open: false };
  return {
    linkage_open: true,
    linkage_errorType: setting.linkage_errorType ?? setting.errorType,
    linkage_promptText: setting.linkage_promptText ?? setting.promptText,
  };
}
