/** Characters without a shape of their own: some turn around what stands behind them. */
const HIDDEN = /(?!\t|\r?\n|[\u200c\u200d])[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu;

/** The text as it is written, where nobody may be led to take it for another. */
export const showHidden = (text: string): string =>
  text.replace(HIDDEN, (found) => `\\u{${found.codePointAt(0)?.toString(16)}}`);
