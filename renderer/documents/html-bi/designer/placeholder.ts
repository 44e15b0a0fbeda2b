import { changeMarkup, readMarkup } from '../../../kernel/html/markup';
import { h } from '../../../widgets/base/h';

const selectorOf = (componentId: string) => `[data-component-id="${CSS.escape(componentId)}"]`;

/** The page with a place for a new component at its end. */
export const appendComponentPlaceholder = (bodyHtml: string | undefined, componentId: string): string =>
  changeMarkup(bodyHtml ?? '', (content) => {
    const place = h('div').attr('data-component-id', componentId);
    content.append(h('section', 'html-report-widget').child(place).el);
  });

export const hasPlaceholder = (bodyHtml: string, componentId: string): boolean =>
  readMarkup(bodyHtml, (content) => content.querySelector(selectorOf(componentId)) !== null);

/** The page with something else in the place of a component, or with nothing there. Without such a place it stays as it is. */
export function replaceComponentPlaceholder(bodyHtml: string, componentId: string, replacement = ''): string {
  if (!hasPlaceholder(bodyHtml, componentId)) return bodyHtml;
  return changeMarkup(bodyHtml, (content) => {
    const place = content.querySelector(selectorOf(componentId))!;
    readMarkup(replacement, ({ firstElementChild: next }) => {
      if (next) place.replaceWith(next);
      else place.remove();
    });
  });
}
