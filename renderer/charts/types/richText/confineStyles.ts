/** Rules that hold for a whole page wherever they stand, and can't stand within others. */
const isForPage = (rule: CSSRule) => rule instanceof CSSKeyframesRule || rule instanceof CSSFontFaceRule;

/**
 * A style sheet whose rules only hold below the element with this id. The browser itself reads the sheet and puts the id
 * before each selector, so that media queries and commas within brackets are no matter.
 */
export function confineStyles(css: string, id: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  const rules = [...sheet.cssRules];
  const textOf = (some: CSSRule[]) => some.map(({ cssText }) => cssText).join('\n');
  const own = textOf(rules.filter((rule) => !isForPage(rule)));
  return `${textOf(rules.filter(isForPage))}\n#${CSS.escape(id)} {\n${own}\n}`;
}
