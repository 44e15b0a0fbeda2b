/**
 * The elements that a script of an author's page writes into that page. Only for what runs in its frame, where nothing of the
 * client is: there the markup may be any.
 */
export function pageElements(markup: string): DocumentFragment {
  const template = document.createElement('template');
  template.innerHTML = markup;
  return template.content;
}
