/*
 * Translates between the inline CSS kept in titleStyle and the fields of the title editor. Both
 * directions parse the CSS through the style of a detached span, so the browser splits and
 * normalises it. Writing starts from the old CSS and replaces just font and alignment, so other
 * valid declarations stay.
 */
import {
  createTitleEditor,
  TITLE_FONT_KEYS,
  type TitleEditor,
  toTitleFontSize,
} from '../../../dashboard/adhoc/titles/editorState';
import type { ComponentAttrs } from '../schema';

type Title = Pick<ComponentAttrs, 'title' | 'titleStyle'>;

/** The title of a component in a document, which is plain text with one font. */
export function readTitle({ title, titleStyle }: Title): TitleEditor {
  const { style } = document.createElement('span');
  style.cssText = titleStyle ?? '';
  // An unset property reads as an empty string, which becomes undefined here so that the editor
  // gets no value for it.
  const fonts = TITLE_FONT_KEYS.map((key) => [key, style[key as 'color'] || undefined]);
  const editor = createTitleEditor({ value: title, textAlign: style.textAlign, fontStyle: Object.fromEntries(fonts) });
  // The usual title is bold, and stays so with another colour or font.
  return editor.fontMode === 'auto' ? { ...editor, bold: true } : editor;
}

export function writeTitle({ titleStyle }: Title, edited: TitleEditor): Title {
  const { style } = document.createElement('span');
  style.cssText = titleStyle ?? '';
  // The old font is cleared first, so a title switched back from a custom font keeps none of it.
  // fontColor is no CSS property, so it has nothing to clear.
  for (const key of TITLE_FONT_KEYS) if (key !== 'fontColor') style[key] = '';
  if (edited.fontMode === 'custom') {
    // Looks that are off are written out as normal or none, because an inline value also overrides
    // what a stylesheet gives the title.
    Object.assign(style, {
      fontFamily: edited.fontFamily,
      fontSize: `${toTitleFontSize(edited.fontSize)}px`,
      fontWeight: edited.bold ? '700' : 'normal',
      fontStyle: edited.italic ? 'italic' : 'normal',
      textDecoration: edited.underline ? 'underline' : 'none',
      color: edited.color,
    });
  }
  style.textAlign = edited.textAlign || 'left';
  return { title: edited.value, titleStyle: style.cssText };
}
