import type { ReactNode } from 'react';
import * as ReactDOM from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';

const roots = new WeakMap<Element, Root>();

/** The framework's page renderer, with the entries that scripts written for its older versions call. */
export const pageRenderer = {
  ...ReactDOM,
  createRoot,
  render(element: ReactNode, container: Element): null {
    const root = roots.get(container) ?? createRoot(container);
    roots.set(container, root);
    root.render(element);
    return null;
  },
  unmountComponentAtNode(container: Element): boolean {
    const root = roots.get(container);
    root?.unmount();
    return roots.delete(container);
  },
  findDOMNode: (value: unknown): Element | null => (value instanceof Element ? value : null),
};
