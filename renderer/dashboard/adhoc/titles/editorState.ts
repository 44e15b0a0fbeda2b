import { sanitizeTitleRichText, TITLE_FIELD, titleRichTextToPlainText } from '../../../charts/core/frame/titleRichText';
import type { ChartOptionV2, ContainerSettings } from '../../../contracts/widget';
import { type CleanHtml, readMarkup } from '../../../kernel/html/markup';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { listTitleFields, type TitleField } from './tokens';

/** The title of a widget while somebody edits it: its text, with looks and fields of its own, and the font of the whole. */
export interface TitleEditor {
  value: string;
  /** Empty: the title is plain text. */
  richText: CleanHtml | '';
  /** The first field in it. */
  fieldBinding: TitleField | null;
  /** Whether the title has looks of its own, in parts or as a whole. */
  fontMode: 'auto' | 'custom';
  /** Whether it had a font as a whole when editing began. */
  baseFontMode: 'auto' | 'custom';
  fontFamily: string;
  fontSize: number;
  bold: boolean;
  italic: boolean;
  underline: boolean;
  color: string;
  textAlign: string;
}

export const DEFAULT_TITLE_FONT = { fontFamily: 'sans-serif', fontSize: 14, color: '#1f2430' } as const;
export const TITLE_FONT_SIZES: readonly number[] = [12, 14, 16, 18, 20, 24, 28, 32, 36, 48];
/** What the font of a title is made of. */
export const TITLE_FONT_KEYS = [
  ...['fontFamily', 'fontSize', 'fontWeight', 'fontStyle', 'textDecoration', 'color', 'fontColor'],
] as const;

export const toTitleFontSize = (size: unknown): number =>
  Math.min(96, Math.max(8, Number.parseFloat(String(size)) || DEFAULT_TITLE_FONT.fontSize));

const LOOKS = `[style], b, strong, i, em, u, s, sub, sup, font, [${TITLE_FIELD}]`;

/** Whether a markup says more than its text. */
export const hasTitleFormatting = (markup: CleanHtml | ''): boolean =>
  markup !== '' && readMarkup(markup, (content) => content.querySelector(LOOKS) !== null);

const isAuto = (value: unknown): boolean => isRecord(value) && value.mode === 'auto';

function colourOf({ color, fontColor }: PlainRecord): string {
  const given = [color, fontColor].find((own) => isGiven(own) && !isAuto(own));
  const own = isRecord(given) ? (given.color ?? given.light) : given;
  return typeof own === 'string' ? own : DEFAULT_TITLE_FONT.color;
}

interface EditedTitle extends Partial<Pick<TitleEditor, 'textAlign'>> {
  value?: unknown;
  richText?: unknown;
  fontStyle?: PlainRecord;
}

/** Begins to edit a title. What else its host knows of it goes along. */
export function createTitleEditor<Others extends object>(edited: EditedTitle & Others): TitleEditor & Others {
  const { value, fontStyle: style = {}, textAlign, richText: given, ...others } = edited;
  const markup = sanitizeTitleRichText(given);
  const isFormatted = hasTitleFormatting(markup);
  const plain = String(value || '组件');
  const hasFont = TITLE_FONT_KEYS.some((key) => isGiven(style[key]) && !isAuto(style[key]));
  return {
    fieldBinding: listTitleFields(markup)[0] ?? null,
    ...(others as unknown as Others),
    value: isFormatted ? titleRichTextToPlainText(markup, plain) : plain,
    richText: isFormatted ? markup : '',
    fontMode: hasFont || isFormatted ? 'custom' : 'auto',
    baseFontMode: hasFont ? 'custom' : 'auto',
    fontFamily: String(style.fontFamily || DEFAULT_TITLE_FONT.fontFamily),
    fontSize: toTitleFontSize(style.fontSize),
    bold: ['bold', '700', '800', '900'].includes(String(style.fontWeight)),
    italic: style.fontStyle === 'italic',
    underline: String(style.textDecoration ?? '').includes('underline'),
    color: colourOf(style),
    textAlign: textAlign || 'left',
  };
}

/** The title of a widget as its dashboard has it. */
export function editTitleOf({ container }: Pick<ChartOptionV2, 'container'>, fallback: string): TitleEditor {
  const { text, content, richText, textAlign, align } = container?.title ?? {};
  const { textStyle, ...style } = recordOf(container?.titleStyle);
  return createTitleEditor({
    value: text || content || fallback,
    richText,
    textAlign: textAlign || align,
    fontStyle: { ...recordOf(textStyle), ...style },
  });
}

/** The frame of a widget with the edited title, which no longer follows the name of its component. */
export function storeTitle(container: ContainerSettings = {}, editor: TitleEditor): ContainerSettings {
  const text = editor.value.trim();
  const richText = sanitizeTitleRichText(editor.richText);
  const hasFont = editor.fontMode === 'custom' && (!richText || editor.baseFontMode !== 'auto');
  const { textStyle: _, ...style } = recordOf(container.titleStyle);
  const others = Object.entries(style).filter(([key]) => !TITLE_FONT_KEYS.includes(key as never));
  return {
    ...container,
    title: {
      ...container.title,
      ...{ text, content: text, textAlign: editor.textAlign, autoSyncSourceName: false },
      fieldBinding: listTitleFields(richText)[0] ?? null,
      richText: hasTitleFormatting(richText) ? richText : '',
    },
    titleStyle: {
      ...Object.fromEntries(others),
      ...(hasFont
        ? {
            fontFamily: editor.fontFamily,
            fontSize: `${toTitleFontSize(editor.fontSize)}px`,
            fontWeight: editor.bold ? '700' : 'normal',
            fontStyle: editor.italic ? 'italic' : 'normal',
            textDecoration: editor.underline ? 'underline' : 'none',
            color: editor.color,
          }
        : { color: { mode: 'auto' } }),
    },
  };
}
