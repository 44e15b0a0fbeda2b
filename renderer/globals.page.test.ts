import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { publishPageGlobals } from './globals';

test('scripts of older pages render twice into one container, and unmount it', async () => {
  publishPageGlobals();
  const { React, ReactDOM } = window as unknown as {
    React: typeof import('react');
    ReactDOM: {
      render(element: ReactNode, container: Element): null;
      unmountComponentAtNode(container: Element): boolean;
      findDOMNode(value: unknown): Element | null;
    };
  };
  const container = document.body.appendChild(document.createElement('div'));
  expect(ReactDOM.unmountComponentAtNode(container)).toBe(false);
  ReactDOM.render(React.createElement('b', null, '一'), container);
  ReactDOM.render(React.createElement('b', null, '二'), container);
  await vi.waitFor(() => expect(container.innerHTML).toBe('<b>二</b>'));
  expect([ReactDOM.findDOMNode(container), ReactDOM.findDOMNode({})]).toEqual([container, null]);
  expect(ReactDOM.unmountComponentAtNode(container)).toBe(true);
  await vi.waitFor(() => expect(container.innerHTML).toBe(''));
});
