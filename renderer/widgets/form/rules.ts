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
  if (required && isMissing(value)) return { errors: [message || `${label}是必填项`], pending: null };

  const errors: string[] = [];
  // Unlike `test`, `search` keeps no place in a pattern with the flag g.
  if (pattern && value && String(value).search(pattern) < 0) errors.push(message || '格式不正确');
  const isText = typeof value === 'string';
  const size = isText ? value.length : typeof value === 'number' ? value : undefined;
  if (size !== undefined) {
    if (min != null && size < min) errors.push(message || (isText ? `至少 ${min} 个字符` : `不能小于 ${min}`));
    if (max != null && size > max) errors.push(message || (isText ? `最多 ${max} 个字符` : `不能大于 ${max}`));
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
