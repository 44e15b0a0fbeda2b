/** Texts with slots to fill in, as the composer's editor holds them. */
import type { Descendant } from 'slate';
import { isToken, type ParagraphElement } from '../../shell/ui/editor/tokens';

const SLOT = /\{\{([^{}]*)\}\}/g;
/** Brackets and quotes that authors put around a label. */
const DECORATIONS = /^[\s[【<“"']+|[\s\]】>”"']+$/g;

export const createEmptySlateValue = (): Descendant[] => [{ type: 'paragraph', children: [{ text: '' }] }];

/** "分析{{大区}}的销售额" becomes one paragraph: a text, a token "大区", a text. */
export function parseTemplateToEditorValue(template: string | null | undefined): Descendant[] {
  if (!template) return createEmptySlateValue();
  const children: ParagraphElement['children'] = [];
  let end = 0;
  for (const slot of template.matchAll(SLOT)) {
    if (slot.index > end) children.push({ text: template.slice(end, slot.index) });
    children.push({ type: 'token', value: (slot[1] ?? '').replace(DECORATIONS, ''), children: [{ text: '' }] });
    end = slot.index + slot[0].length;
  }
  if (end < template.length) children.push({ text: template.slice(end) });
  return [{ type: 'paragraph', children }];
}

export { parseTemplateToEditorValue as parseTemplateToSlateValue };

/** What is sent: a slot left open stands in brackets, so that the agent can ask for it. */
export function editorText(value: readonly Descendant[]): string {
  return value.map(textOf).join('\n');
}

function textOf(node: Descendant): string {
  if ('text' in node) return node.text;
  if (isToken(node)) return `[${node.value}]`;
  return node.children.map(textOf).join('');
}

/** One paragraph, as the editor wants it: a text, and in the lines below what has been written since. */
export function joinTexts(text: string, since: readonly Descendant[] = []): Descendant[] {
  if (!editorText(since).trim()) return [{ type: 'paragraph', children: [{ text }] }];
  const children = since.flatMap((node) => ('children' in node ? (node as ParagraphElement).children : []));
  return [{ type: 'paragraph', children: [{ text: text && `${text}\n` }, ...children] }];
}

const PREVIEW_LENGTH = 60;

/** The beginning of a template for a card. */
export function previewTemplate(content: string): string {
  const text = content.replace(SLOT, '___');
  return text.length > PREVIEW_LENGTH ? `${text.slice(0, PREVIEW_LENGTH).trimEnd()}…` : text;
}
