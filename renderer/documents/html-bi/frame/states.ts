import { h } from '../../../widgets/base/h';

export type RenderState = 'loading' | 'error' | 'ready' | 'empty';

export function setState(element: HTMLElement, state: RenderState): void {
  element.dataset.runtimeState = state;
  element.toggleAttribute('aria-busy', false);
}

const stateOf = (className: string): RenderState => (className.includes('is-error') ? 'error' : 'loading');

/** Shows in the place of a component that it is loading, or why it can't be shown. */
export function renderState(container: HTMLElement, text: string, className = ''): HTMLElement {
  const block = h('div', `html-bi-runtime-state ${className}`.trim()).innerText(text).el;
  container.replaceChildren(block);
  setState(container, stateOf(className));
  return block;
}

export function renderNativeTableState(table: HTMLElement, text: string, className = ''): HTMLElement {
  const caption = h('caption', `html-bi-native-table-state ${className}`.trim()).innerText(text).el;
  table.replaceChildren(caption);
  setState(table, stateOf(className));
  return caption;
}

/** The place itself, where it is such an element already, else one with all its attributes. */
export function asElement<Name extends 'div' | 'table' | 'select' | 'input'>(
  element: HTMLElement,
  name: Name,
): HTMLElementTagNameMap[Name] {
  if (element.localName === name) return element as HTMLElementTagNameMap[Name];
  const own = document.createElement(name);
  for (const { name: attribute, value } of [...element.attributes]) own.setAttribute(attribute, value);
  element.replaceWith(own);
  return own;
}
