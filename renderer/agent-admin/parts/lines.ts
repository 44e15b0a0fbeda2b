/** A text field of several lines as a list: trimmed, and without empty lines. */
export const linesOf = (text: string | undefined, separator: RegExp | string = '\n'): string[] =>
  (text ?? '')
    .split(separator)
    .map((line) => line.trim())
    .filter(Boolean);

export const trimmed = (text: string | null | undefined): string => text?.trim() ?? '';
