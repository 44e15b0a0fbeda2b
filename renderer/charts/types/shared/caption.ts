/*
 * Puts a caption above or below some content and supplies the defaults and setting blocks that go
 * with it. The blocks store their values under `chartBasic` and `imageText`, the two groups that
 * `withCaption` takes, so a key has to be the same in defaults, blocks and function.
 */
import { type PlainRecord, recordOf } from '../../../kernel/records';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import type { Block, TextKey } from '../../core/definition/Block';
import { colour, font, number, size } from '../../core/definition/blocks/settings';
import { cssLength } from '../../core/frame/cssValues';
import { resolveColorForDom, setFontStyle } from '../../core/theme/domStyles';
import { elementStyle, themeText } from './elementStyles';

/** A picture or a code with a caption above or below it, and free space around both. */

export const paddings = () => ({ paddingTop: 10, paddingBottom: 10, paddingLeft: 10, paddingRight: 10 });

/**
 * The casts widen the types of single defaults, as `Caption` is derived from this object: a
 * background may be more than a string, and a height a number or a string.
 */
export const captionSettings = () => ({
  textIsShow: false,
  /** Above, not below. */
  textPosition: true,
  textBackground: 'var(--lm-surface-bg, #FFFFFF)' as unknown,
  textHeight: 30 as number | string,
  txtStyle: themeText(),
  textFontStyle: [] as string[],
});

type Caption = ReturnType<typeof captionSettings>;

/** The content with its caption. */
export function withCaption(
  name: string,
  content: ElementWrapper,
  text: unknown,
  { chartBasic, imageText }: { chartBasic: unknown; imageText: Caption },
): ElementWrapper {
  const { textIsShow, textPosition, textBackground, textHeight, txtStyle, textFontStyle } = imageText;
  const space: PlainRecord = recordOf(chartBasic);
  // CSS reads four paddings in this order. A side without a length becomes 0px, because a gap
  // would leave three values, which CSS assigns to other sides.
  const sides = ['paddingTop', 'paddingRight', 'paddingBottom', 'paddingLeft'];
  const wrapper = h('div', name).css({
    display: 'flex',
    flexDirection: 'column',
    boxSizing: 'border-box',
    height: '100%',
    padding: sides.map((side) => cssLength(space[side]) || '0px').join(' '),
  });
  // The content is added first in either case, and `order` alone decides what is seen on top: with
  // `textPosition` true the caption has 1 and the content 2. A `minHeight` of 0 lets the content
  // shrink below its natural height to leave room for the caption.
  wrapper.child(content.css({ flex: '1', minHeight: '0', order: textPosition ? '2' : '1' }));
  if (!textIsShow) return wrapper;
  // Only null and undefined leave the caption blank; a 0 is written as "0".
  const caption = h('div', 'titleDom').innerText(text === undefined || text === null ? '' : String(text));
  setFontStyle(caption.el, textFontStyle);
  // The author's text styles are spread last, so they win over a property of the same name set
  // here.
  caption.css({
    display: 'flex',
    flex: 'none',
    alignItems: 'center',
    justifyContent: 'center',
    order: textPosition ? '1' : '2',
    width: '100%',
    height: cssLength(textHeight),
    background: resolveColorForDom(textBackground),
    ...elementStyle(txtStyle),
  });
  return wrapper.child(caption);
}

const SIDES: readonly [TextKey, string][] = [
  ['shangbianju', 'paddingTop'],
  ['xiabianju', 'paddingBottom'],
  ['zuobianju', 'paddingLeft'],
  ['youbianju', 'paddingRight'],
];

export const paddingBlock = (): Block => ({
  title: 'neibianju',
  key: 'chartBasic',
  children: SIDES.map(([title, key]) => size(title, key, [0, 100], 10)),
});

/** `more` stands before the settings of the text. */
export const captionBlock = (isShown: boolean, more: Block[] = []): Block => ({
  title: 'tupianwenzi',
  key: 'imageText',
  children: [
    {
      title: 'xianshi',
      key: 'textIsShow',
      widget: 'switch',
      default: isShown,
      children: [
        ...more,
        { title: 'biaotizaishang', key: 'textPosition', widget: 'switch', default: true } satisfies Block,
        colour('beijingyanse', 'textBackground'),
        number('gaodu', 'textHeight', 30),
        font('txtStyle'),
      ].map((block) => ({ show: true, ...block })),
    },
  ],
});
