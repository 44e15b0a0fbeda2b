/** Characters without a shape of their own: some turn around what stands behind them. Joiners and emojis need a few. */
const HIDDEN =
  /(?!\t|\r?\n|\u200c|\u200d|[\ufe00-\ufe0f])[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}\u2800]/gu;

/** The text as it is written, where nobody may be led to take it for another. */
export const showHidden = (text: string): string =>
  text.replace(HIDDEN, (found) => `\\u{${found.codePointAt(0)?.toString(16)}}`);

/** The name of somebody's file. No row of blanks puts its true ending out of sight. */
export const shownFileName = (name: string): string => showHidden(name.replace(/\p{Zs}+/gu, ' '));
