/** What a caller may show: an element goes in unchanged, everything else as plain text. */
export type Content = Element | DocumentFragment | string | number | null | undefined;

export const hasContent = (content: Content): boolean => content != null && content !== '';

/** Adds content to an element. Text is never read as markup. */
export function renderContent(target: Element, content: Content): void {
  if (hasContent(content)) target.append(content instanceof Node ? content : String(content));
}

export function replaceContent(target: Element, content: Content): void {
  target.replaceChildren();
  renderContent(target, content);
}
