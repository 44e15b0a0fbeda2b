import PubSub from 'pubsub-js';
import { deepCopy } from '../../../kernel/records';

/** What widgets tell their dashboard, wherever they stand: a filter control's values, a search, a jump. */
export const FILTER_EVENT = 'lm-filter';
export const SEARCH_EVENT = 'lm-search';
/** @public */
export const TRANSTION_EVENT = 'lm-transition';

const numbers = new WeakMap<object, number>();
let lastNumber = 0;

/** A topic as the widgets of one dashboard raise it. Two dashboards of a page may show the same widgets. */
export function topicOf(topic: string, dashboard: object): string {
  const number = numbers.get(dashboard) ?? ++lastNumber;
  numbers.set(dashboard, number);
  return `${topic}.${number}`;
}

/**
 * Tells the dashboard of a widget, and whoever listens to the plain topic. They hear of it in the next task, when the
 * widget may have changed its record already: so they get a copy.
 */
export function publishEvent(topic: string, payload: unknown, widget?: { readonly $parent?: object }): void {
  PubSub.publish(widget?.$parent ? topicOf(topic, widget.$parent) : topic, deepCopy(payload));
}

/** Returns the function that ends the subscription. */
export function subscribeEvent<Payload>(topic: string, listener: (payload: Payload) => void): () => void {
  const token = PubSub.subscribe(topic, (_topic, payload) => listener(payload));
  return () => {
    PubSub.unsubscribe(token);
  };
}
