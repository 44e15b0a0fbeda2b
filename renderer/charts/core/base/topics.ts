import PubSub from 'pubsub-js';

/** What widgets tell their dashboard, wherever they stand: a filter control's values, a search, a jump. */
export const FILTER_EVENT = 'lm-filter';
export const SEARCH_EVENT = 'lm-search';
export const TRANSTION_EVENT = 'lm-transition';

export function publishEvent(topic: string, payload: unknown): void {
  PubSub.publish(topic, payload);
}

/** Returns the function that ends the subscription. */
export function subscribeEvent<Payload>(topic: string, listener: (payload: Payload) => void): () => void {
  const token = PubSub.subscribe(topic, (_topic, payload) => listener(payload));
  return () => {
    PubSub.unsubscribe(token);
  };
}
