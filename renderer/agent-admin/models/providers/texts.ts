import type { Say } from '../../../locales/texts';
import { API_PROTOCOLS, LIFECYCLES, MODEL_TYPES } from '../modelRows';

type Translate = Say<'pages/aiModuleManage'>;

export const PROVIDER_TYPES = ['openai_compatible', 'anthropic_compatible', 'self_hosted'];
export const ACCESS_MODES = ['proxy', 'direct'];

/** Texts for what we know; a newer server's own values stand as they are. */
const textOf = (known: readonly string[], group: string) => (value: unknown, t: Translate) =>
  known.includes(String(value)) ? t(`${group}.${value}`) : String(value ?? '');

export const providerTypeText = textOf(PROVIDER_TYPES, 'providerTypes');
export const accessModeText = textOf(ACCESS_MODES, 'accessModes');
export const protocolText = textOf([...API_PROTOCOLS, 'inherit'], 'protocols');
export const lifecycleText = textOf(LIFECYCLES, 'lifecycles');
export const modelTypeText = textOf(MODEL_TYPES, 'modelTypes');

/** Choices for a select, with the stored value among them though we don't know it. */
export const choicesOf = (
  known: readonly string[],
  stored: string | undefined,
  text: (value: unknown, t: Translate) => string,
  t: Translate,
) => [...new Set([...known, ...(stored ? [stored] : [])])].map((value) => ({ value, label: text(value, t) }));
