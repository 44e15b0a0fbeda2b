/*
 * Turns the saved settings of the older tabs into labels, builds the element of each label, and
 * styles the strip around them. The place of the strip is done with the flex direction of the root
 * alone: the strip stays the first child, and reversed directions put it below or to the right.
 * The tabs widget reads the labels when its options change and applies the look at each render.
 */
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { cssLength } from '../../../../charts/core/frame/cssValues';
import { resolveColorForDom, resolveFontStyleForDom } from '../../../../charts/core/theme/domStyles';
import type { TextStyle } from '../../../../contracts/widget';
import { isRecord, type PlainRecord, recordsIn } from '../../../../kernel/records';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import type { StyleRecord } from '../../../../widgets/base/styles';
import { authorIcon } from '../../authorIcon';

/** The strip of the older tabs: its labels with their icons, and its look. */

export interface TabLabel {
  /** The key of the tab; its widgets name it. */
  type: string;
  title: string;
  icon?: unknown;
}

const name = `${cssPrefix}-tabsDiv_label`;

export const labelsOf = (tabConfig: unknown): TabLabel[] => {
  // A tabConfig that is no record gives no labels. Types become strings, since they are compared
  // with the children's labels as strings.
  const content = isRecord(tabConfig) ? tabConfig.content : undefined;
  return recordsIn(content).map(({ type, title, icon }) => ({
    type: String(type ?? ''),
    title: String(title ?? ''),
    icon,
  }));
};

export const createdLabel = ({ title, icon }: TabLabel): HTMLElement =>
  h('div', name)
    .attr('title', title)
    .child(
      h('div', `${name}_content`).children(
        authorIcon(icon, `${name}_content_icon`),
        h('div', `${name}_content_title`).innerText(title),
      ),
    ).el;

/** 1 above, 2 below, 3 left, 4 right. */
const DIRECTIONS: Readonly<Record<number, string>> = { 1: 'column', 2: 'column-reverse', 3: 'row', 4: 'row-reverse' };
/**
 * The schema names the same 23 and 70 for height and width; keep them equal, or a record without a
 * size would look different from what the editor shows.
 */
const HEIGHT = 23;
const WIDTH = 70;

/**
 * 30 and 30px both give 30. A size of 0 counts as missing and gives the fallback.
 */
const positive = (size: unknown, fallback: number) => cssLength(Number.parseFloat(String(size)) || fallback);

/** Where the strip stands and how it looks. Its tabs share it evenly. */
export function styleLabels(root: ElementWrapper, strip: ElementWrapper, tabStyle: PlainRecord): void {
  const { style, width, height, textStyle, activeColor, backgroundColor, activeBackgroundColor } = tabStyle;
  // A saved 3 or the string 3 both mean left; a missing or unknown place gives 1, above.
  const place = Number(style) in DIRECTIONS ? Number(style) : 1;
  const isAcross = place <= 2;
  root.css('flexDirection', DIRECTIONS[place]);
  // Only one side comes from the settings: the height for a strip above or below, the width for
  // one at a side. The font comes first, so that it can't override the direction or the sizes.
  strip.attr('aria-orientation', isAcross ? null : 'vertical').css({
    ...(resolveFontStyleForDom(textStyle as TextStyle | undefined) as StyleRecord),
    flexDirection: isAcross ? 'row' : 'column',
    width: isAcross ? '100%' : positive(width, WIDTH),
    height: isAcross ? positive(height, HEIGHT) : '100%',
    '--tabs-active-color': resolveColorForDom(activeColor),
    '--tabs-bg': resolveColorForDom(backgroundColor),
    '--tabs-active-bg': resolveColorForDom(activeBackgroundColor),
  });
}
