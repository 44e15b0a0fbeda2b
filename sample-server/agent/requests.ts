/*
 * Reads Chinese and English requests with patterns and turns them into wishes, colours, texts,
 * places and sizes. The wish table is the base: isAsked tests a message against one entry, and
 * placeChange builds on that to choose between moving and resizing. Most patterns are tested on
 * the message in lower case, while texts are cut from the message as it was written, so that names
 * keep their capitals.
 */
import type { LayoutItem } from '../../renderer/contracts/dashboard';
import { NUMBER, numberIn, said } from './figures';
import type { Texts } from './stage';

/** What people ask of the assistants beside designers, in both languages. */
export const asks = {
  add: said({
    zh: '(?:添加|增加|新增|插入|新建|加(?![宽大高粗])[上入]?|再?来|[放画做])(?:一?[个张幅条行块]|一)?',
    en: 'add|insert|create|draw|include|put in|(?:make|build|show)(?: me)? an?|new',
  }),
  remove: said({ zh: '删除|删掉|删|去掉|移除|去除|不要', en: 'remove|delete|drop|take away|get rid of' }),
  move: said({ zh: '移动|移到|挪|往[上下左右]', en: 'move|shift' }),
  larger: said({ zh: '放大|[变加更]大|大一?[点些]|[加变更][宽高]', en: 'bigger|larger|wider|taller|higher|enlarge' }),
  smaller: said({ zh: '缩小|[变更]小|小一?[点些]|[变更][窄矮]', en: 'smaller|narrower|shorter|shrink' }),
  title: said({ zh: '标题|题目|改名|命名', en: 'titles?|headings?|headlines?|rename|call' }),
  all: said({ zh: '所有|全部|每[个张]|都', en: 'all|every|each|everything' }),
  filter: said({ zh: '筛选|过滤|条件', en: 'filters?|slicers?' }),
  whole: said({ zh: '看板|仪表盘|大屏|报表|报告', en: 'dashboards?|reports?|overview' }),
  dark: said({ zh: '深色|暗色|黑色主题|夜间', en: 'dark(?: mode| theme)?' }),
  light: said({ zh: '浅色|亮色|白色主题', en: 'light(?: mode| theme)?' }),
} as const;

export const isAsked = (wish: keyof typeof asks, message: string): boolean => asks[wish].test(message.toLowerCase());

const WORD: Texts = { zh: '色', en: '' };
/**
 * The order matters: a message with both red and blue gives red, as the first match wins.
 */
const COLOURS: [words: Texts, colour: string][] = [
  [{ zh: '红', en: 'red' }, '#d4380d'],
  [{ zh: '橙|橘', en: 'orange' }, '#fa8c16'],
  [{ zh: '黄', en: 'yellow' }, '#d4b106'],
  [{ zh: '绿', en: 'green' }, '#389e0d'],
  [{ zh: '青', en: 'cyan|teal|turquoise' }, '#13a8a8'],
  [{ zh: '蓝', en: 'blue' }, '#1677ff'],
  [{ zh: '紫', en: 'purple|violet' }, '#722ed1'],
  [{ zh: '粉', en: 'pink' }, '#eb2f96'],
  [{ zh: '棕|褐', en: 'brown' }, '#8b5a2b'],
  [{ zh: '灰', en: 'gr[ae]y' }, '#8c8c8c'],
  [{ zh: '黑', en: 'black' }, '#262626'],
];

/** The colour of which a request speaks, also "#1677ff". */
export function colourIn(message: string): string | undefined {
  // A written code wins over a colour's name. The lookahead refuses codes of another length:
  // "#12345" does not count as "#123".
  const written = /#(?:[\da-f]{6}|[\da-f]{3})(?![\da-f])/i.exec(message)?.[0];
  return written ?? COLOURS.find(([words]) => said(words).test(message.toLowerCase()))?.[1];
}

const CALLED = said({
  zh: '(?:叫做?|命名为|改名为|[改换写]?成|[改换]为|[:：])\\s*([^，。！？“”"]+)',
  en: '(?:called|named|saying|says|that says|to|:)\\s+([^"“”]+)',
});

/**
 * The lookarounds keep "red" from matching inside "ordered". There is no flag for case, so the
 * text has to be in lower case.
 */
export const COLOUR = new RegExp(
  ['#[\\da-f]{3,6}', ...COLOURS.map(([{ zh, en }]) => `(?:${zh})${WORD.zh}?|(?<![a-z])(?:${en})(?![a-z])`)].join('|'),
  'u',
);

const STEP = 40;
const DIRECTIONS: [RegExp, x: number, y: number][] = [
  [said({ zh: '左', en: 'left' }), -STEP, 0],
  [said({ zh: '右', en: 'right' }), STEP, 0],
  [said({ zh: '上', en: 'up' }), 0, -STEP],
  [said({ zh: '下', en: 'down' }), 0, STEP],
];
export const DIRECTION = said({ zh: '[左右上下][边方移]?', en: 'left|right|up|down' });

/** Where a widget goes, or how large it gets. */
export function placeChange(message: string, item: LayoutItem): Partial<LayoutItem> {
  // A missing or unreadable measure counts as 0.
  const [x, y, width, height] = [item.x, item.y, item.width, item.height].map((value) => Number(value) || 0);
  // Without a wish to move, the size changes, and whatever does not ask for larger shrinks: 400 by
  // 300 becomes 500 by 375, or else 320 by 240.
  if (!isAsked('move', message)) {
    const factor = isAsked('larger', message) ? 1.25 : 0.8;
    return { width: Math.round(width! * factor), height: Math.round(height! * factor) };
  }
  // Several directions add up, so left and up give -40 and -40. Without any, the widget goes right
  // and down by one step.
  const wanted = DIRECTIONS.filter(([words]) => words.test(message.toLowerCase()));
  const [right, down] = wanted.length
    ? [wanted.reduce((sum, one) => sum + one[1], 0), wanted.reduce((sum, one) => sum + one[2], 0)]
    : [STEP, STEP];
  // Places stop at 0: from x 20, a step to the left ends at 0, not at -20.
  return { x: Math.max(0, x! + right), y: Math.max(0, y! + down) };
}

/** The text that a request gives: what stands in quotation marks, or after "called". */
export function textIn(message: string): string | undefined {
  const quoted = /[“"「『《']([^”"」』》']+)[”"」』》']/.exec(message)?.[1];
  if (quoted) return quoted.trim();
  const found = CALLED.exec(message.toLowerCase());
  // Each language has a group of its own in the pattern, and only the one that matched holds text.
  const text = found?.slice(1).find(Boolean);
  if (!found || !text) return undefined;
  // The text stands at the end of the match, hence the last index. The position found in lower
  // case is then used on the original message.
  const start = found.index + found[0].lastIndexOf(text);
  // A text of nothing but closing marks gives undefined.
  return message.slice(start, start + text.length).replace(/[.!?。！？\s]+$/, '') || undefined;
}

const ORDINALS = said({
  zh: `第(${NUMBER.zh})[个张行列]`,
  en: '(first|second|third|fourth|fifth|sixth|last)',
});
const ENGLISH_ORDINALS = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth'];

/** "The second chart" has place 1, the last one -1. */
export function ordinalIn(message: string): number | undefined {
  // Without a match the English word is empty, is not in the list, and the result is undefined.
  const [, chinese, english = ''] = ORDINALS.exec(message.toLowerCase()) ?? [];
  if (chinese) return numberIn(chinese) - 1;
  // Callers have to treat -1 as counting from the end, not as "not found".
  if (english === 'last') return -1;
  const place = ENGLISH_ORDINALS.indexOf(english);
  return place >= 0 ? place : undefined;
}
