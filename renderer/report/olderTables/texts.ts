import { displayLanguage, displayText, extendDisplayTexts, tText } from '../../widgets/base/texts';

// What the tables themselves say, in English.
extendDisplayTexts({
  序号: 'No.',
  合计: 'Total',
  小计: 'Subtotal',
  总计: 'Total',
  全选: 'Select all',
  空: 'Empty',
});

/** What a table says, from the Chinese text on. */
export interface Speech {
  /** Nothing where it follows the page. */
  language?: 'zh' | 'en';
  say(chinese: string): string;
}

/** The names by which scripts know our texts. */
const NAMES: Readonly<Record<string, string>> = {
  'filter.empty': '空',
  'sort.asc': '升序',
  'sort.desc': '降序',
  'sort.none': '不排序',
};

/** Messages may stand in groups: { sort: { asc: … } }. */
function flat(messages: object, group = ''): [string, string][] {
  return Object.entries(messages).flatMap(([name, message]): [string, string][] =>
    typeof message === 'object' && message !== null
      ? flat(message, `${group}${name}.`)
      : [[group + name, String(message)]],
  );
}

export const pageSpeech: Speech = { say: displayText };

/** A language of its own, with messages by our names for them or by the Chinese text. */
export function speechOf(language: unknown, messages: unknown): Speech {
  const own = String(language ?? displayLanguage()).startsWith('zh') ? 'zh' : 'en';
  const given = typeof messages === 'object' && messages !== null ? flat(messages) : [];
  const texts = new Map(given.map(([name, text]) => [NAMES[name] ?? name, text]));
  return { language: own, say: (chinese) => texts.get(chinese) ?? (tText(chinese, own) || chinese) };
}
