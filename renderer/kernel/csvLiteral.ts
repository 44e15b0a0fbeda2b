const LONGEST_LITERAL = 255;

/** A text for a CSV file that spreadsheet programs would otherwise run as a formula, or take for a number or a date. */
export const csvLiteral = (text: string): string =>
  text.length > LONGEST_LITERAL ? ` ${text}` : `="${text.replaceAll('"', '""')}"`;
