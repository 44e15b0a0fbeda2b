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

/** What takes the place of words that are understood: a time, a column by which figures are split, or all else. */
const [TIME, GROUP, OTHER] = ['\x01', '\x02', '\0'];

/**
 * Words that change nothing in a question, wherever they stand. "To May" and "from May" are no "in May", and "how many desks"
 * asks for something else than "how much".
 */
const SMALL_WORDS: Texts = {
  zh: `谢谢|请问|请|把|帮我|给我|告诉我|看一?下|看看?|一下|我们|我|您|你|想要?|需要|知道|查一?[查下]|查询|统计|计算|算一?算|分析|汇总|列出|显示(?!器)|展示|说明|多少(?![${GROUP}${OTHER}])|哪一?[个些家种款位](?=[${GROUP}${OTHER}])|什么|怎么样|怎样|如何|谁|好|情况|数据|分别|所有|全部|总共|一共|合计|总计|总额?|钱|以及|公司|表格|表|的|了|呢|吗|吧|是|有|在|(?:和|与|跟|及|按照?|根据|各个?|每[个家位]?)(?!${TIME})|里|中|内|用|[做画](?:成|一?[个张份])?|那么?|只|卖得|买得?`,
  en: `i'd like|i would like|i want|i need|can you|could you|can i|may i|how much|work out|add up|as an?|(?:what|how) about|a|an|the|of|for|in|during|(?:by|on|at|to|from|with|and|or|each|every|all)(?! ?${TIME})|per(?= ?${GROUP})|is|are|was|were|do|does|did|has|have|had|me|my|our|us|we|i|you|your|it|its|they|their|them|that|these|those|there|which|what|what's|who|how|please|know|show|tell|give|list|get|see|find|display|calculate|compute|analy[sz]e|summari[sz]e|sum|totals?|overall|altogether|data|any|(?:split|grouped|broken down)(?= by)|make|draw|create|plot|tables?|just|only|company|bought|buys?|s|hi|hello|thanks`,
};
/** Words that only ask, for whoever looks for what a question is about. */
const ASKING_WORDS: Texts = {
  zh: '不含|除了?|以外|超过|大于|小于|高于|以[上下前后来]|之[前后]|截至|[自起前后底不]|多少|为什么|原因|解释|多久|何时|时候|哪[天年]?|怎么办?|还|也|再|到|从|把|并|个',
  en: "until|since|before|after|over|under|above|below|between|except|excluding|without|not|no|more|less|last|next|first|why|when|long|often|soon|many|much|about|as|if|some|may|can|could|would|will|should|need(?:s|ed)?|takes?|like|want|let|say|spend|belongs?|explain|reasons?|than|then|also|so|now|up|out|into|be|been|by|on|at|to|from|with|and|or|each|every|all|per|number|values?|results?|figures?|ones?|i've|doing|come|came|changed?|hey|good|morning|some(?:body|one)|t",
};
const everywhere = (texts: Texts) => new RegExp(said(texts).source, 'gu');
const SMALL = everywhere(SMALL_WORDS);
const ASKING = everywhere(ASKING_WORDS);

export interface Found<Sense> {
  sense: Sense;
  match: RegExpExecArray;
  from: number;
  to: number;
}

/** What somebody has written. Each part of it is understood once; what is left is not understood. */
export class Wording {
  readonly #text: string;
  #rest: string;

  constructor(text: string) {
    // "前 5 名" is "前5名".
    this.#text = text.replace(/(?<=\p{Script=Han})\s+(?=\d)|(?<=\d)\s+(?=\p{Script=Han})/gu, '');
    this.#rest = this.#text.toLowerCase();
  }

  /** Finds what the words stand for, the longest ones first: "last 3 months" are no "3 months". */
  read<Sense extends { pattern: RegExp; isTime?: boolean; isGroup?: boolean }>(all: readonly Sense[]): Found<Sense>[] {
    const read: Found<Sense>[] = [];
    for (let senses = all; ; ) {
      const found = senses.flatMap((sense) => {
        const match = sense.pattern.exec(this.#rest);
        return match ? { sense, match, from: match.index, to: match.index + match[0].length } : [];
      });
      const [first, ...others] = found;
      if (!first) return read.sort((one, other) => one.from - other.from);
      const longest = others.reduce((best, one) => (one.to - one.from > best.to - best.from ? one : best), first);
      const { isTime, isGroup } = longest.sense;
      this.cover(longest.from, longest.to, isTime ? TIME : isGroup ? GROUP : OTHER);
      read.push(longest);
      senses = found.map(({ sense }) => sense);
    }
  }

  between(from: number, to: number): string {
    return this.#rest.slice(from, to);
  }

  /** From here on this part is understood. */
  cover(from: number, to: number, sign = OTHER): void {
    this.#rest = this.#rest.slice(0, from) + sign!.repeat(to - from) + this.#rest.slice(to);
  }

  #left(...words: RegExp[]): string[] {
    const left = words.reduce((text, one) => text.replace(one, (word) => OTHER!.repeat(word.length)), this.#rest);
    return [...left.matchAll(/[\p{L}\d](?:[\p{L}\d'’.% -]*[\p{L}\d%])?/gu)].map(({ index, 0: { length } }) =>
      this.#text.slice(index, index + length),
    );
  }

  /** The words that nothing has explained, as they were written. */
  get unknown(): string[] {
    return this.#left(SMALL);
  }

  /** Those that say what it is about. */
  get topics(): string[] {
    return this.#left(SMALL, ASKING).filter((words) => !/^[\d.,]+\p{L}?$/u.test(words));
  }
}
