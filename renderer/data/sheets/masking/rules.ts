import type { Say } from '../../../locales/texts';
import type { MaskingRule, MaskingRuleDraft } from '../../../services/masking_rule';

export const WHOLE = 1;
const USUAL = '*';

type Replacement = Pick<MaskingRule, 'algorithm' | 'keep_prefix' | 'keep_suffix' | 'replace_char' | 'replace_value'>;

/** In words what a rule does. */
export function getRuleReplaceText(rule: Replacement, t: Say<'pages/dataDesensitization'>): string {
  if (rule.algorithm === WHOLE) return `${t('manage.wholeReplaceText')} ${rule.replace_value || USUAL}`;
  return [
    t('manage.keepPrefix'),
    rule.keep_prefix,
    t('manage.keepSuffix'),
    rule.keep_suffix,
    t('manage.otherReplace'),
    rule.replace_char || USUAL,
    t('manage.characters'),
  ].join(' ');
}

const whole = (value: unknown) => Math.max(0, Math.trunc(Number(value)) || 0);

/** What the other algorithm would need is emptied. */
export function buildPayloadByForm(form: Partial<MaskingRuleDraft>): MaskingRuleDraft {
  const isWhole = Number(form.algorithm) === WHOLE;
  return {
    name: form.name?.trim() ?? '',
    algorithm: isWhole ? WHOLE : 0,
    keep_prefix: isWhole ? 0 : whole(form.keep_prefix),
    keep_suffix: isWhole ? 0 : whole(form.keep_suffix),
    replace_char: isWhole ? '' : form.replace_char || USUAL,
    replace_value: isWhole ? form.replace_value || USUAL : '',
    show_full_on_hover: Boolean(form.show_full_on_hover),
  } satisfies Record<keyof MaskingRuleDraft, unknown>;
}

/** What two people may change at once: how values are replaced is one thing. */
export function ruleParts(rule: Partial<MaskingRuleDraft>) {
  const { name, show_full_on_hover, ...replacement } = buildPayloadByForm(rule);
  return { name, show_full_on_hover, replacement };
}

/** What readers see of a value. One that is not longer than what the rule keeps is replaced as a whole. */
export function maskedExample(value: string, rule: Replacement): string {
  if (rule.algorithm === WHOLE) return rule.replace_value || USUAL;
  const characters = [...value];
  const kept = whole(rule.keep_prefix) + whole(rule.keep_suffix);
  const isKept = (place: number) =>
    characters.length > kept &&
    (place < whole(rule.keep_prefix) || place >= characters.length - whole(rule.keep_suffix));
  return characters.map((character, place) => (isKept(place) ? character : rule.replace_char || USUAL)).join('');
}
