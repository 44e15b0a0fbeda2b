/*
 * Edits formatted text, and shows it read-only with a dash for an empty value. The display cleans
 * the HTML first and takes the plain words from the cleaned result.
 */
import { textOfMarkup } from '../../../kernel/html/markup';
import { RichText } from '../../../shell/ui/richText/RichText';
import { RichTextEditor } from '../../../shell/ui/richText/RichTextEditor';
import { sanitizeRichTextHtml } from '../../../shell/ui/richText/richTextCleaner';
import { registerWidget, type WidgetProps } from '../registry';

function RichTextWidget({ value, onChange, onBlur, id, placeholder, disabled, readOnly }: WidgetProps<string>) {
  return <RichTextEditor {...{ value, onChange, onBlur, id, placeholder }} disabled={disabled || readOnly} />;
}

/** The words without their looks; each paragraph keeps apart from the next. */
export function plainText(html: string): string {
  // Puts a space after each matched tag, so '<p>a</p><p>b</p>' reads 'a b' and not 'ab'; the next
  // line folds repeated spaces into one.
  const apart = html.replace(/<(\/(p|div|h\d|li|tr|td|th)|br)>/g, '$& ');
  return textOfMarkup(apart).replace(/\s+/g, ' ').trim();
}

registerWidget({
  widget: 'richText',
  component: RichTextWidget,
  readOnlyComponent: ({ value }: WidgetProps<string>) => (value ? <RichText value={value} /> : '-'),
  display: (value) => {
    const html = sanitizeRichTextHtml(String(value));
    return { text: plainText(html), html };
  },
});
