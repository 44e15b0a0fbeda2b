import { type ElementWrapper, h } from '../../../widgets/base/h';
import { cssPrefix } from '../base/cssPrefix';

const TITLE_CLASS = `${cssPrefix}-title_style`;
const DECORATION_CLASS = `${cssPrefix}-title_decoration`;

/** The built-in styles of titles, with the room that their drawing takes on the left. */
export const TITLE_STYLES: Readonly<Record<string, string>> = {
  bar: '12px',
  underline: '',
  block: '10px',
  ribbon: '20px',
  technology: '18px',
};

/** Decorates a title in one of the built-in styles; "none" takes the decoration away. */
export function applyTitleDecoration(title: ElementWrapper, styleId: string): void {
  const isKnown = Object.hasOwn(TITLE_STYLES, styleId);
  title.css({
    position: 'relative',
    '--lmdashboard-title-colour': 'var(--lm-primary-color, rgba(83, 143, 226, 1))',
    paddingLeft: isKnown ? TITLE_STYLES[styleId] : '',
    paddingRight: '',
  });
  for (const id of Object.keys(TITLE_STYLES)) title.removeClass(`${TITLE_CLASS}-${id}`);
  if (isKnown) title.addClass(`${TITLE_CLASS}-${styleId}`);
  for (const earlier of title.el.querySelectorAll(`.${DECORATION_CLASS}`)) earlier.remove();
  title.children(...['top', 'bottom', 'left'].map((side) => h('i', `${DECORATION_CLASS} ${DECORATION_CLASS}-${side}`)));
}
