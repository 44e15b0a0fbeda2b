import type { Say, TextIn, TextKey } from '../../../locales/texts';
import { API_PROTOCOLS, LIFECYCLES, MODEL_TYPES } from '../modelRows';

type Translate = Say<'pages/aiModuleManage'>;

export const PROVIDER_TYPES = ['openai_compatible', 'anthropic_compatible', 'self_hosted'] as const;
export const ACCESS_MODES = ['proxy', 'direct'] as const;

/** Texts for what we know; a newer server's own values stand as they are. */
const textOf =
  <Group extends string>(known: readonly TextIn<'pages/aiModuleManage', Group>[], group: Group) =>
  (value: unknown, t: Translate) =>
    known.some((one) => one === value)
      ? t(`${group}.${value}` as TextKey<'pages/aiModuleManage'>)
      : String(value ?? '');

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
