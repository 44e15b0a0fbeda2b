/*
 * Turns the action and type codes of log entries into translated texts, and the same two tables
 * into the options of the filters. An option and a row therefore cannot differ in wording for the
 * same code.
 */
import type { Say, TextKey } from '../../../locales/texts';

/** How an entry of the operation log reads. Codes come as numbers or as texts. */

type Text = TextKey<'pages/administeredManage'>;

const ACTIONS: Record<string, Text | undefined> = {
  1: 'dashboard.actionCreate',
  2: 'dashboard.actionUpdate',
  3: 'dashboard.actionDelete',
  4: 'dashboard.actionExecute',
};
const TYPES: Record<string, Text | undefined> = {
  1: 'dashboard.typeFlow',
  2: 'dashboard.typeNode',
  3: 'dashboard.typeAuth',
  4: 'dashboard.typeEnterprise',
  5: 'dashboard.typeScene',
  6: 'dashboard.typeMapping',
  7: 'dashboard.typePrompt',
};

type Translate = Say<'pages/administeredManage'>;
type Code = string | number | null | undefined;

/**
 * Integer-like keys are listed in ascending order, so the options run 1, 2, 3 whatever the order
 * in the table. Their values are strings.
 */
const choicesOf = (texts: Record<string, Text | undefined>) => (t: Translate) =>
  Object.entries(texts).map(([value, key]) => ({ value, label: t(key!) }));
export const actionChoices = choicesOf(ACTIONS);
export const typeChoices = choicesOf(TYPES);

export const actionText = (t: Translate, action: Code): string =>
  t(ACTIONS[String(action)] ?? 'dashboard.actionUnknown');

/**
 * An unknown code is shown as it came, so 9 reads "9" and 0 reads "0"; only an absent or empty
 * type takes the system text. Actions differ: whatever is not in their table becomes the unknown
 * text.
 */
export function typeText(t: Translate, type: Code): string {
  const key = TYPES[String(type)];
  if (key) return t(key);
  return type === undefined || type === null || type === '' ? t('dashboard.typeSystem') : String(type);
}

/** "03-07 09:05"; what is no time shows as it is. */
export function operationTime(time: string | null | undefined): string {
  if (!time) return '-';
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return time;
  const two = (part: number) => String(part).padStart(2, '0');
  return `${two(date.getMonth() + 1)}-${two(date.getDate())} ${two(date.getHours())}:${two(date.getMinutes())}`;
}
