import './icons.css';
import { type CleanHtml, ownHtml } from '../../kernel/html/markup';
import { type ClassValue, cls } from './cls';
import { getPrefix } from './config';

/** Whatever the path is, it can't leave its attribute. */
const frame = (look: CleanHtml, path: string) =>
  ownHtml`<svg viewBox="0 0 16 16" width="1em" height="1em" ${look} aria-hidden="true" focusable="false"><path d="${path.replaceAll('"', '') as CleanHtml}"/></svg>`;

/** One path for all lines: where lines of a half transparent colour cross, separate ones would show darker. */
export const lines = (...paths: string[]): CleanHtml =>
  frame(
    ownHtml`fill="none" stroke="currentColor" stroke-width="1.25" stroke-linecap="round" stroke-linejoin="round"`,
    paths.join(' '),
  );

const shape = (path: string) => frame(ownHtml`fill="currentColor" fill-rule="evenodd" clip-rule="evenodd"`, path);

/** A circle, filled or drawn as a line. */
const DISC = 'M8 1a7 7 0 1 0 0 14A7 7 0 0 0 8 1Z';

export const DOWN_OUTLINED_SVG = lines('m2 4 6 8 6-8');
export const UP_OUTLINED_SVG = lines('m2 12 6-8 6 8');
export const RIGHT_OUTLINED_SVG = lines('m4 2 8 6-8 6');
/** The arrows that turn the pages of a calendar: by a month, and by a year. */
export const PREVIOUS_SVG = lines('M10.6 2.8 5.3 8l5.3 5.2');
export const NEXT_SVG = lines('m5.4 2.8 5.3 5.2-5.3 5.2');
export const DOUBLE_LEFT_OUTLINED_SVG = lines('M8 3 3.2 8 8 13', 'M13 3 8.2 8l4.8 5');
export const DOUBLE_RIGHT_OUTLINED_SVG = lines('m8 3 4.8 5L8 13', 'M3 3l4.8 5L3 13');
export const CARET_DOWN_OUTLINED_SVG = shape(
  'M2.9 5.2h10.2c.5 0 .8.6.4 1L8.4 12a.5.5 0 0 1-.8 0L2.5 6.2c-.4-.4-.1-1 .4-1Z',
);
export const CARET_RIGHT_OUTLINED_SVG = shape(
  'M5.2 2.9v10.2c0 .5.6.8 1 .4L12 8.4a.5.5 0 0 0 0-.8L6.2 2.5c-.4-.4-1-.1-1 .4Z',
);
export const CLOSE_OUTLINED_SVG = lines('m2 2 12 12', 'M14 2 2 14');
/** The disc with a cross that clears a field. */
export const CLOSE_SVG = shape(
  `${DISC}M5.9 5.1 8 7.2l2.1-2.1.8.8L8.8 8l2.1 2.1-.8.8L8 8.8l-2.1 2.1-.8-.8L7.2 8 5.1 5.9Z`,
);
export const CHECK_OUTLINED_SVG = lines('m2.4 8.6 3.6 3.8 7.6-8.6');
export const PLUS_OUTLINED_SVG = lines('M8 2.6v10.8', 'M2.6 8h10.8');
export const SEARCH_OUTLINED_SVG = lines('M7 2.1a4.9 4.9 0 1 0 0 9.8 4.9 4.9 0 0 0 0-9.8Z', 'M10.6 10.6l3.5 3.5');
export const CLOCK_SVG = lines(DISC, 'M8 4.4v3.9l2.7 1.9');
export const CALENDAR_SVG = lines('M1.4 3.2h13.2v11.2H1.4Z', 'M1.4 6.9h13.2', 'M4.9 1.4v3.4', 'M11.1 1.4v3.4');
export const EYE_OUTLINED_SVG = lines(
  'M1.2 8C2.6 5.2 5 3.5 8 3.5S13.4 5.2 14.8 8C13.4 10.8 11 12.5 8 12.5S2.6 10.8 1.2 8Z',
  'M8 5.9a2.1 2.1 0 1 0 0 4.2 2.1 2.1 0 0 0 0-4.2Z',
);
export const EYE_INVISIBLE_OUTLINED_SVG = lines(
  'M5.1 4.2A7 7 0 0 1 8 3.5c3 0 5.4 1.7 6.8 4.5a8.8 8.8 0 0 1-2.2 2.8',
  'M3.6 5a8.8 8.8 0 0 0-2.4 3c1.4 2.8 3.8 4.5 6.8 4.5a7 7 0 0 0 3-.7',
  'M6.5 6.6a2.1 2.1 0 0 0 2.9 2.9',
  'M2.3 2.3l11.4 11.4',
);
/** What every designer can do. */
export const UNDO_SVG = lines('M2.6 6.2h7.2a3.6 3.6 0 0 1 0 7.2H6', 'M5.4 3.2l-3 3 3 3');
export const REDO_SVG = lines('M13.4 6.2H6.2a3.6 3.6 0 0 0 0 7.2H10', 'M10.6 3.2l3 3-3 3');
export const SAVE_SVG = lines('M2.4 2.4h8.4l2.8 2.8v8.4H2.4Z', 'M5 2.6v3h4.8v-3', 'M4.8 13.4V9h6.4v4.4');
export const EDIT_OUTLINED_SVG = lines('m10.9 2.2 2.3 2.3-7.2 7.2-2.9.6.6-2.9Z', 'M2 14.2h12');
export const DELETE_OUTLINED_SVG = lines('M2.2 4.2h11.6', 'M5.7 4.2V2.2h4.6v2', 'M3.6 4.2l.7 9.6h7.4l.7-9.6');
export const PLUS_CIRCLE_OUTLINED_SVG = lines(DISC, 'M8 5.1v5.8', 'M5.1 8h5.8');
export const MINUS_CIRCLE_OUTLINED_SVG = lines(DISC, 'M5.1 8h5.8');
export const FILE_OUTLINED_SVG = lines('M3.2 1.7h6.2l3.4 3.4v9.2H3.2Z', 'M9.2 1.9v3.4h3.4');
export const FOLDER_OUTLINED_SVG = lines('M1.7 3h4.6l1.7 1.9h6.3v8.3H1.7Z');
export const LOADING_SVG = lines('M8 1.7a6.3 6.3 0 0 1 6.3 6.3');

const EXCLAMATION = 'M7.4 4.3h1.2v5H7.4Zm.6 6.1a.8.8 0 1 1 0 1.6.8.8 0 0 1 0-1.6Z';

/** One icon for each kind of notice. */
export const STATUS_ICONS = {
  success: shape(`${DISC}M7.1 11.1 4.4 8.2l.9-.8 1.8 1.9 3.8-4.3.9.8Z`),
  error: CLOSE_SVG,
  warning: shape(`${DISC}${EXCLAMATION}`),
  info: shape(`${DISC}M7.4 6.7h1.2v5H7.4ZM8 4a.8.8 0 1 1 0 1.6A.8.8 0 0 1 8 4Z`),
};

/** A new element that shows the markup of one of the icons above. */
export function icon(markup: CleanHtml, className?: ClassValue): HTMLElement {
  const element = document.createElement('span');
  element.className = cls(`${getPrefix()}-icon`, className);
  element.innerHTML = markup;
  return element;
}

/** Drawn markup from a caller, without anything that could run. Nothing when the text is no drawing. */
export function drawing(markup: string): SVGElement | null {
  if (!/^\s*<svg[\s>]/i.test(markup)) return null;
  const svg = new DOMParser().parseFromString(markup, 'text/html').querySelector('svg')!;
  for (const element of [svg, ...svg.querySelectorAll('*')]) {
    if (/^(script|style|foreignObject|a|animate.*|set|iframe)$/i.test(element.tagName)) element.remove();
    for (const { name } of [...element.attributes]) if (/^on|href$/i.test(name)) element.removeAttribute(name);
  }
  return svg;
}

export const loadingOutlined = (className?: ClassValue) => icon(LOADING_SVG, [`${getPrefix()}-icon-spin`, className]);
export const downOutlined = () => icon(DOWN_OUTLINED_SVG);
export const caretDownOutlined = () => icon(CARET_DOWN_OUTLINED_SVG);
export const editOutlined = () => icon(EDIT_OUTLINED_SVG);
export const deleteOutlined = () => icon(DELETE_OUTLINED_SVG);
export const plusCircleOutlined = () => icon(PLUS_CIRCLE_OUTLINED_SVG);
export const minusCircleOutlined = () => icon(MINUS_CIRCLE_OUTLINED_SVG);
