/** Values that are filled in when a message is sent or a script runs, as people write them and as the server reads them. */
import { DateTimeType } from './relativeDates';

const USUAL_FORMAT = '%Y-%m-%d';

/** What the values are called in a language. */
export interface TokenWords {
  /** The names of dates, such as "今日", by their codes. */
  dates: Readonly<Record<string, string>>;
  /** What stands before a column: "数据" in "${数据.客户}". */
  data: string;
}

/** These are read in texts of every language: colleagues may have written them. */
export const CHINESE_WORDS: TokenWords = {
  dates: Object.fromEntries(Object.entries(DateTimeType).map(([name, code]) => [code.slice(2, -1), name])),
  data: '数据',
};

export const dateToken = (name: string) => `\${${name}}`;
export const columnToken = (column: string, { data } = CHINESE_WORDS) => `\${${data}.${column}}`;

const WORDS = /\$\{([^{}]+)\}/g;
const MACHINE = /\$\{(?:column\[((?:(?!\]\}).)+)\]|date\[(\d+),([^\]]*)\])\}/g;

/** For the server: "${今日}" becomes "${date[1,%Y-%m-%d]}", and "${数据.客户}" "${column[客户]}". All else stays. */
export function withMachineTokens(text: string, words: TokenWords): string {
  const languages = [words, CHINESE_WORDS];
  return text.replace(WORDS, (token: string, name: string) => {
    for (const { dates, data } of languages) {
      if (name.startsWith(`${data}.`) && name.length > data.length + 1)
        return `\${column[${name.slice(data.length + 1)}]}`;
      const code = Object.keys(dates).find((one) => dates[one] === name);
      if (code) return `\${date[${code},${USUAL_FORMAT}]}`;
    }
    return token;
  });
}

/** The other way round, for people. A date in a format of its own stays as it is. */
export const withWordTokens = (text: string, words: TokenWords): string =>
  text.replace(MACHINE, (token: string, column?: string, code = '', format = '') => {
    if (column) return /[{}]/.test(column) ? token : columnToken(column, words);
    const name = format === USUAL_FORMAT && words.dates[code];
    return name ? dateToken(name) : token;
  });

/** What a text for the server names that nothing fills in: receivers would read the names themselves. */
export const unfilledIn = (text: string, columns: readonly string[]): string[] =>
  Array.from(
    text
      .replace(MACHINE, (_token, column?: string) => (column && !columns.includes(column) ? `\${${column}}` : ''))
      .matchAll(WORDS),
    ([, name = '']) => name,
  );
