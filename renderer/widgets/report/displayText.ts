import { displayLanguage, extendDisplayTexts, tText } from '../base/texts';

extendDisplayTexts({ '热度：': 'Popularity:', 请输入有效的单元格范围: 'Please enter a valid cell range' });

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
