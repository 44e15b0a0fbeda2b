import { displayLanguage } from '../base/texts';

const TEXTS = {
  zh: {
    required: (label: string) => `${label}是必填项`,
    pattern: '格式不正确',
    shortest: (size: number) => `至少 ${size} 个字符`,
    longest: (size: number) => `最多 ${size} 个字符`,
    least: (value: number) => `不能小于 ${value}`,
    most: (value: number) => `不能大于 ${value}`,
  },
  en: {
    required: (label: string) => `${label} is required`,
    pattern: 'The format is not valid',
    shortest: (size: number) => `At least ${size} characters`,
    longest: (size: number) => `At most ${size} characters`,
    least: (value: number) => `Must not be less than ${value}`,
    most: (value: number) => `Must not be greater than ${value}`,
  },
};

export interface Rule {
  required?: boolean;
  /** Replaces every text that this rule would give. */
  message?: string;
  pattern?: RegExp;
  min?: number;
  max?: number;
  /** Answers with an error text, a false value for success, or a promise of either. */
  validator?: (value: unknown) => unknown;
}

const isMissing = (value: unknown): boolean =>
  value == null || value === '' || (Array.isArray(value) && value.length === 0);

/** The errors that one rule finds at once, and what its own function promises to answer. */
function checkRule(value: unknown, rule: Rule, label: string): { errors: string[]; pending: unknown } {
  const { required, message, pattern, min, max, validator } = rule;
  const texts = TEXTS[displayLanguage()];
  if (required && isMissing(value)) return { errors: [message || texts.required(label)], pending: null };

  const errors: string[] = [];
  // Unlike `test`, `search` keeps no place in a pattern with the flag g.
  if (pattern && value && String(value).search(pattern) < 0) errors.push(message || texts.pattern);
  const isText = typeof value === 'string';
  const size = isText ? value.length : typeof value === 'number' ? value : undefined;
  if (size !== undefined) {
    if (min != null && size < min) errors.push(message || (isText ? texts.shortest : texts.least)(min));
    if (max != null && size > max) errors.push(message || (isText ? texts.longest : texts.most)(max));
  }
  const answer = validator?.(value);
  if (answer instanceof Object && 'then' in answer) return { errors, pending: answer };
  if (answer) errors.push(String(answer));
  return { errors, pending: null };
}

/**
 * The error texts of a value in the order of the rules. When a rule's own function answers with a promise, so does
 * this: the texts of promises follow the others, in the order in which they arrive.
 */
export function checkRules(value: unknown, rules: readonly Rule[], label: string): string[] | Promise<string[]> {
  const results = rules.map((rule) => checkRule(value, rule, label));
  const errors = results.flatMap((result) => result.errors);
  const pending = results.map((result) => result.pending).filter(Boolean);
  if (pending.length === 0) return errors;
  const arrivals = pending.map(async (answer) => {
    const text = await answer;
    if (text) errors.push(String(text));
  });
  return Promise.all(arrivals).then(() => errors);
}
