/** Whether all selectors of a rule can be kept below an element. "&" would lead out of there, and fonts are for all. */
function isConfinable(rule: CSSRule): boolean {
  if (rule instanceof CSSKeyframesRule) return true;
  if (rule instanceof CSSStyleRule) return rule.cssRules.length === 0 && !rule.selectorText.includes('&');
  const isCondition = rule instanceof CSSMediaRule || rule instanceof CSSSupportsRule;
  return isCondition && [...rule.cssRules].every(isConfinable);
}

/**
 * A style sheet whose rules only hold below the element with this id; null for one that can't be kept there. The browser
 * itself reads the sheet and puts the id before each selector, so that media queries and commas within brackets are no
 * matter.
 */
export function confineStyles(css: string, id: string): string | null {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  const rules = [...sheet.cssRules];
  if (!rules.every(isConfinable)) return null;
  const isMoving = (rule: CSSRule) => rule instanceof CSSKeyframesRule;
  const textOf = (some: CSSRule[]) => some.map(({ cssText }) => cssText).join('\n');
  // Key frames can't stand within a rule.
  const own = textOf(rules.filter((rule) => !isMoving(rule)));
  return `${textOf(rules.filter(isMoving))}\n#${CSS.escape(id)} {\n${own}\n}`;
}
