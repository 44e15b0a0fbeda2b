import { type ComponentType, createElement, type Key, type ReactElement, useState } from 'react';

interface Made<Props> {
  props: Props;
  element: ReactElement;
}

const isSame = (one: object, other: object) =>
  Object.entries(one).every(([name, value]) => Object.is(value, (other as Record<string, unknown>)[name]));

/**
 * Makes the elements of a list that grows many times a second, and hands out the one that it has while the props are the
 * same: then nothing below it is even looked at.
 */
export function useSteadyElements<Props extends object>(Component: ComponentType<Props>) {
  const [made] = useState(() => new Map<Key, Made<Props>>());
  return (items: readonly { key: Key; props: Props }[]): ReactElement[] => {
    if (made.size > 2 * items.length + 100) made.clear(); // another list by now
    return items.map(({ key, props }) => {
      const known = made.get(key);
      if (known && isSame(props, known.props)) return known.element;
      const element = createElement(Component, { ...props, key });
      made.set(key, { props, element });
      return element;
    });
  };
}
