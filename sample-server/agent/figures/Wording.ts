import type { Texts } from '../stage';

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** A pattern for what both languages say. The English one matches whole words. */
export const said = ({ zh, en }: Texts): RegExp => new RegExp(`${zh}|(?<![a-z\\d])(?:${en})(?![a-z\\d])`, 'u');

/** Finds a name, in English also as one of several: "Region" and "regions", "Desks" and "desk". */
export function patternOf(name: string): string {
  const plain = escaped(name.trim().toLowerCase());
  const end = /\d$/.test(plain) ? '(?!\\d)' : '';
  if (!/[a-z]$/.test(plain)) return plain + end;
  const forms = plain.endsWith('y') ? `${plain.slice(0, -1)}(?:y|ies)` : `${plain.replace(/s$/, '')}(?:e?s)?`;
  return `(?<![a-z\\d])${forms}(?![a-z\\d])`;
}

/** Words that ask, or join others, and stand for nothing in the data. */
const SMALL_WORDS: Texts = {
  zh: '请问|请|一[个下张些]|看|帮我|给我|告诉我|看一下|看看|一下|我们|我|您|你|想要|想|知道|查一查|查询|统计|计算|算一算|算|分析|汇总|列出|显示|展示|说明|解释|原因|为什么|并|多少|哪一?[个些家种款位年天]|哪|什么|怎么样?|怎样|多久|谁|您?好|你好|如何|情况|数据|数字|分别|所有|全部|总共|一共|合计|总计|累计|总额|总和|总|钱|以及|公司|全国|集团|(?:截至|(?<!\\0)到)(?:现在|目前)(?:为止)?|(?<![到至])(?:现在|目前)|截至(?!\\0)|表格|表现|表|的|了|呢|吗|吧|是|有|在|和|与|跟|及|按照?|根据|各个?|每个?|从|到(?!\\0)|里|中|内|[个名位家元种]|把|用|做成|画成|那么?|再|也|还|只看|只|卖得|发生|吧|买得|买',
  en: "a|an|may|money|the|of|by|for|in|on|at|to|from|with|and|or|is|are|was|were|do|does|did|has|have|had|be|been|me|my|our|us|we|i|i'd|you|your|it|its|that|these|those|which|what|what's|who|how|why|much|many|please|can|could|would|will|like|want|need|know|show|tell|give|list|get|see|find|display|calculate|compute|work|out|add|sum|up to now|up(?! to)|total|totals|overall|altogether|all|each|every|per|number|figures?|data|sheets?|values?|results?|as|about|there|so|far|now|currently|them|they|their|ones?|let|hi|hello|thanks|just|only|also|then|split|broken|down|breakdown|grouped|group|into|make|made|come|came|look|say|changed?|company|did|s|analy[sz]e|summari[sz]e|explain|reasons?|bought|buy|buys|than|when|during|if|often|any|some|^no(?=,)|i've|hello|hey|good|morning|somebody|someone|s|t|doing|does|need(?:s|ed)?|takes?|long|soon",
};
const smallWord = said(SMALL_WORDS);
const SMALL = new RegExp(smallWord.source, 'gu');

/** What somebody has written. Each part of it is understood once; what is left is not understood. */
export class Wording {
  readonly #text: string;
  #rest: string;

  constructor(text: string) {
    // "前 5 名" is "前5名".
    this.#text = text.replace(/(?<=\p{Script=Han})\s+(?=\d)|(?<=\d)\s+(?=\p{Script=Han})/gu, '');
    this.#rest = this.#text.toLowerCase();
  }

  find(pattern: RegExp): RegExpExecArray | null {
    return pattern.exec(this.#rest);
  }

  /** From here on this part is understood. */
  take(pattern: RegExp): RegExpExecArray | null {
    const found = this.find(pattern);
    if (found) this.cover(found.index, found.index + found[0].length);
    return found;
  }

  between(from: number, to: number): string {
    return this.#rest.slice(from, to);
  }

  cover(from: number, to: number): void {
    this.#rest = this.#rest.slice(0, from) + '\0'.repeat(to - from) + this.#rest.slice(to);
  }

  /** The words that nothing has explained, as they were written. */
  get unknown(): string[] {
    const left = this.#rest.replace(SMALL, (word) => '\0'.repeat(word.length));
    return [...left.matchAll(/[\p{L}\d](?:[\p{L}\d'’.% -]*[\p{L}\d%])?/gu)].map(({ index, 0: { length } }) =>
      this.#text.slice(index, index + length),
    );
  }
}
