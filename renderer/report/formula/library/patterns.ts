/** Texts with "*" for any characters and "?" for one; behind "~" they stand for themselves. */
export const hasPattern = (text: string): boolean => /[*?]/.test(text);

const source = (text: string): string =>
  text.replace(/~([*?~])|[\\^$.*+?()[\]{}|/]/g, (sign, literal?: string) => {
    if (literal) return literal === '~' ? '~' : `\\${literal}`;
    return sign === '*' ? '.*' : sign === '?' ? '.' : `\\${sign}`;
  });

/** Fits whole texts, in small and capital letters alike. */
export const patternOf = (text: string): RegExp => new RegExp(`^${source(text)}$`, 'iu');

/** Finds the text anywhere. */
export const patternWithin = (text: string): RegExp => new RegExp(source(text), 'iu');
