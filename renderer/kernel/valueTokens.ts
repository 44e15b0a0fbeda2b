/** Values that are filled in when a message is sent or a script runs, as people write them and as the server reads them. */
import { DateTimeType } from './relativeDates';

const USUAL_FORMAT = '%Y-%m-%d';

/** By name: "今日" is "1". */
const codes = new Map(Object.entries(DateTimeType).map(([name, code]) => [name, code.slice(2, -1)]));
const names = new Map([...codes].map(([name, code]) => [code, name]));

/** The names of the dates that a text can hold, such as "今日". */
export const dateNames = [...codes.keys()];

export const dateToken = (name: string) => `\${${name}}`;
export const columnToken = (column: string) => `\${数据.${column}}`;

const WORDS = /\$\{(?:数据\.([^{}]+)|([^{}]+))\}/g;
const MACHINE = /\$\{(?:column\[((?:(?!\]\}).)+)\]|date\[(\d+),([^\]]*)\])\}/g;

/**
 * Puts the values of a text into the other form: "${今日}" is "${date[1,%Y-%m-%d]}" for the server, and "${数据.客户}" is
 * "${column[客户]}". All else stays, also a date in a format of its own.
 */
export function convertValueTokens(text: string, to: 'words' | 'machine'): string {
  if (to === 'machine') {
    return text.replace(WORDS, (token: string, column?: string, name = '') => {
      if (column) return `\${column[${column}]}`;
      return codes.has(name) ? `\${date[${codes.get(name)},${USUAL_FORMAT}]}` : token;
    });
  }
  return text.replace(MACHINE, (token: string, column?: string, code = '', format = '') => {
    if (column) return /[{}]/.test(column) ? token : columnToken(column);
    const name = format === USUAL_FORMAT && names.get(code);
    return name ? dateToken(name) : token;
  });
}
