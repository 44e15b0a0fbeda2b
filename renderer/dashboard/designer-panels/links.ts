import { isMissing } from '../../kernel/records';
import { isAutoColour } from '../records/schema/colours';
import { isAlike } from './choices';
import { toHexColor } from './colours/convert';
import type { Form, LinkedSetting, SchemaItem } from './contracts';

/** A setting by the keys of its section and its own, and behind a "|" two digits of opacity: "basicStyle.theme|40". */
const LINK_FUNCTION = /^\s*([^.|\s]+\.[^.|\s]+)\s*(?:\|\s*([\da-f]{2}))?\s*$/i;

/** The colour of another setting, with an opacity of its own; null where there is none. */
export function resolveLinkFunction(text: string, form: Form): string | null {
  const [, path, alpha = ''] = LINK_FUNCTION.exec(text) ?? [];
  const target = path === undefined ? undefined : form.find(path);
  if (!target) return null;
  const { default: value, fallbackColor } = target.item;
  const colour = toHexColor(isAutoColour(value) ? fallbackColor : value);
  return colour && colour + alpha;
}

/** Fills other settings with what a choice brings along. A link that gives nothing leaves its target alone. */
export function applyLinks(settings: readonly LinkedSetting[] | undefined, form: Form): void {
  for (const { key, value, function: link } of settings ?? []) {
    const given = link === undefined ? value : resolveLinkFunction(link, form);
    if (!isMissing(given)) form.set(key, given);
  }
}

/** What a rule can do to the setting that it names, by name. Types of host pages bring theirs. */
export const actionFN: Record<string, (target: { domObj: ReturnType<Form['find']> }) => void> = {};

/** Lets the other settings follow a changed one. At first only those actions run that say so. */
export function linkage({ linkage: rules = [], default: value }: SchemaItem, form: Form, isInit = false): void {
  for (const { pk, key, trigger } of rules) {
    const path = `${pk}.${key}`;
    const target = form.find(path);
    const rule = target && trigger.find((one) => isAlike(one.value, value));
    if (!rule || (isInit && !rule.init)) continue;
    if (!isInit && rule.targetVal !== undefined) form.set(path, rule.targetVal);
    if (rule.action && Object.hasOwn(actionFN, rule.action)) actionFN[rule.action]!({ domObj: target });
  }
}
