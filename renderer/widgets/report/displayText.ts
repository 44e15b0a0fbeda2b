import { getConfigValue } from '../base/config';

/** English texts of Chinese display texts. The report engine's modules add those that they show. */
const englishTexts = new Map<string, string>(
  Object.entries({
    确定: 'OK',
    取消: 'Cancel',
    关闭: 'Close',
    保存: 'Save',
    删除: 'Delete',
    请选择: 'Please select',
    请输入: 'Please enter',
    暂无数据: 'No data',
    '热度：': 'Popularity:',
    请输入有效的单元格范围: 'Please enter a valid cell range',
  }),
);

export function extendDisplayTexts(texts: Record<string, string>): void {
  for (const [chinese, english] of Object.entries(texts)) englishTexts.set(chinese, english);
}

/** The language of the kit's translated texts: the kit setting, else what the pages have stored. */
export function displayLanguage(): 'zh' | 'en' {
  const language = getConfigValue('language') ?? localStorage.getItem('i18nextLng');
  return language?.startsWith('en') ? 'en' : 'zh';
}

/** The text of a Chinese display text in the display language; empty when there is none, and always in Chinese. */
export const tText = (text: string): string => (displayLanguage() === 'zh' ? '' : (englishTexts.get(text) ?? ''));

/** The Chinese text behind a shown one, for menus that are read back by their titles. */
export function chineseText(shown: string): string {
  for (const [chinese, english] of englishTexts) if (english === shown) return chinese;
  return shown;
}

const reportTexts: Record<string, string> = { 'button.ok': 'OK', 'button.cancel': 'Cancel' };

/** A fixed text of the report engine by its key, with the Chinese text as fallback. */
export const reportText = (key: string, fallback: string): string =>
  (displayLanguage() !== 'zh' && reportTexts[key]) || fallback;

type Step = (text: string) => string | undefined;

const wholeText: Step = (text) => tText(text) || undefined;

/** "title【detail】": the detail stays as it is. */
const bracketText: Step = (text) => {
  const match = /^(.+?)\s*【(.+)】$/s.exec(text);
  return match ? `${tText(match[1]!.trim()) || match[1]!.trim()}【${match[2]}】` : undefined;
};

const popularityText: Step = (text) => {
  const label = '热度：';
  return text.startsWith(label) ? `${tText(label) || label} ${text.slice(label.length).trim()}`.trim() : undefined;
};

const CELL_RANGE_MESSAGES: [RegExp, string][] = [
  [/^起始单元格 "(.+)" 格式不正确$/s, 'Start cell "$1" is invalid'],
  [/^结束单元格 "(.+)" 格式不正确$/s, 'End cell "$1" is invalid'],
  [/^起始行 (.+) 不能大于结束行 (.+)$/s, 'Start row $1 cannot be greater than end row $2'],
  [/^起始列 (.+) 不能大于结束列 (.+)$/s, 'Start column $1 cannot be greater than end column $2'],
];

const cellRangeText: Step = (text) => {
  if (!tText('请输入有效的单元格范围')) return undefined;
  const message = CELL_RANGE_MESSAGES.find(([pattern]) => pattern.test(text));
  return message && text.replace(...message);
};

const translator =
  (...steps: Step[]) =>
  <Value>(value: Value): Value | string => {
    if (typeof value !== 'string') return value;
    for (const step of steps) {
      const translated = step(value);
      if (translated !== undefined) return translated;
    }
    return value;
  };

/** For options, placeholders and messages. */
export const translateDisplayText = translator(wholeText, bracketText, popularityText, cellRangeText);

/** For the titles of dialogs. */
export const translateDialogText = translator(wholeText, bracketText);

/** For the texts of the report engine's other widgets. */
export const translateWidgetText = translator(wholeText, bracketText, popularityText);

type Entries = Record<string, unknown>;

function translateMembers(record: Entries, names: string[]): Entries {
  const copy = { ...record };
  for (const name of names) if (name in copy) copy[name] = translateDisplayText(copy[name]);
  return copy;
}

/** A copy of an option with its texts translated. A list of child options stays as it is. */
export function translateOption<Option>(option: Option): Option {
  if (!option || typeof option !== 'object') return option;
  return translateMembers(option as Entries, ['name', 'label', 'title', 'children']) as Option;
}

/** A copy of a widget's options with all texts translated that the user sees. */
export function translateDisplayOptions<Options extends object>(options: Options | null | undefined): Options {
  const copy = translateMembers((options ?? {}) as Entries, [
    'label',
    'title',
    'children',
    'okText',
    'cancelText',
    'placeholder',
    'extra',
  ]);
  for (const name of ['options', 'items']) {
    if (Array.isArray(copy[name])) copy[name] = copy[name].map(translateOption);
  }
  return copy as Options;
}
