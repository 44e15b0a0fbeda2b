declare const isClean: unique symbol;

/**
 * Markup that may go into a page as it is, because nothing in it runs or leaves its place: a cleaner has made it, or a
 * drawing of our own. `h().html()` and `innerHtml` take nothing else. For all other texts there is `h().innerText()`.
 */
export type CleanHtml = string & { readonly [isClean]: true };

/** Markup as it stands in our own code: `ownHtml`<b>${count}</b>``. Texts of people don't fit into its places. */
export const ownHtml = (parts: TemplateStringsArray, ...values: (CleanHtml | number)[]): CleanHtml =>
  String.raw({ raw: parts }, ...values) as CleanHtml;

/** For elements of React: `<b dangerouslySetInnerHTML={innerHtml(markup)} />`. */
export const innerHtml = (markup: CleanHtml) => ({ __html: markup });

/** Elements that belong to no page: in them nothing runs or loads, whoever wrote them. */
function contentOf(markup: string): HTMLTemplateElement {
  const template = document.createElement('template');
  template.innerHTML = markup;
  return template;
}

/** Looks something up in markup of any kind. The elements themselves stay behind. */
export function readMarkup<Result>(
  markup: string,
  read: (content: DocumentFragment) => Result extends Node ? never : Result,
): Result {
  return read(contentOf(markup).content);
}

/** The same markup after a change. What was clean must be so afterwards, too. */
export function changeMarkup<Markup extends string>(
  markup: Markup,
  change: (content: DocumentFragment) => void,
): Markup extends CleanHtml ? CleanHtml : string {
  const template = contentOf(markup);
  change(template.content);
  return template.innerHTML as CleanHtml;
}

/** What somebody would read there. */
export const textOfMarkup = (markup: string): string => readMarkup(markup, (content) => content.textContent ?? '');
