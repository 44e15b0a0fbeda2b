/** The rows of live pages. Components that ask for the same share one request, and for a minute its answer. */
import {
  type GuestAccess,
  postHtmlBiParameters,
  postHtmlBiQueries,
  postHtmlBiQuery,
  type RuntimeOptions,
} from '../../../services/htmlBi';
import type { ParameterDefinitions, RuntimeDataset, RuntimeResource } from '../types';
import type { SourceParams } from './parameters';
import { stableStringify } from './stableStringify';

export interface InteractionFilter {
  field: string;
  operator: 'eq' | 'gte' | 'lt';
  value: unknown;
}

export interface ComponentQuery {
  component_id: string;
  filters: InteractionFilter[];
  page: number;
  page_size: number;
}

interface Asked {
  resource: RuntimeResource;
  source_params: SourceParams;
}

interface Pending {
  promise: Promise<RuntimeDataset>;
  resourceId: string;
  controller: AbortController;
  subscribers: Set<object>;
}

const LIFETIME_MS = 60_000;
const MOST_ANSWERS = 100;

const answers = new Map<string, { value: RuntimeDataset; resourceId: string; expiresAt: number }>();
const pending = new Map<string, Pending>();

const canceled = () => Object.assign(new Error('canceled'), { name: 'CanceledError', code: 'ERR_CANCELED' });

export const isCanceled = (error: unknown): boolean => {
  const { name, code } = (error ?? {}) as { name?: unknown; code?: unknown };
  return name === 'CanceledError' || code === 'ERR_CANCELED';
};

/** Forgets what was answered, and what is still asked, for one page or for all. */
export function clearHtmlBiQueryCache(resourceId?: unknown): void {
  const isMeant = (own: string) => resourceId === undefined || own === String(resourceId);
  for (const [key, answer] of answers) if (isMeant(answer.resourceId)) answers.delete(key);
  for (const [key, request] of pending) {
    if (!isMeant(request.resourceId)) continue;
    pending.delete(key);
    request.controller.abort();
  }
}

/** The rows of one component. Those of another login are never given: this cache is emptied with it. */
export async function queryHtmlBiComponent(
  payload: Asked & ComponentQuery,
  { signal, useCache = true, ...access }: RuntimeOptions & { useCache?: boolean } = {},
): Promise<RuntimeDataset> {
  if (!useCache) return postHtmlBiQuery<RuntimeDataset>(payload, { signal, ...access });
  const { shareToken, authorization } = access;
  const authScope = shareToken ? `share:${shareToken}` : (authorization ?? 'user');
  const key = stableStringify({ payload, authScope });
  const known = answers.get(key);
  if (known && known.expiresAt > Date.now()) return known.value;
  return join(key, pending.get(key) ?? start(key, payload, access), signal);
}

function start(key: string, payload: Asked & ComponentQuery, access: GuestAccess): Pending {
  const controller = new AbortController();
  const resourceId = String(payload.resource.id ?? '');
  const promise = postHtmlBiQuery<RuntimeDataset>(payload, { signal: controller.signal, ...access });
  const request: Pending = { promise, resourceId, controller, subscribers: new Set() };
  pending.set(key, request);
  const settle = (value?: RuntimeDataset) => {
    if (pending.get(key) !== request) return; // called off, or forgotten with its login
    pending.delete(key);
    if (!value) return;
    answers.delete(key);
    answers.set(key, { value, resourceId, expiresAt: Date.now() + LIFETIME_MS });
    if (answers.size > MOST_ANSWERS) answers.delete(answers.keys().next().value!);
  };
  promise.then(settle, () => settle());
  return request;
}

/** The answer for one of those who wait for it. The request ends when the last of them has left. */
function join(key: string, request: Pending, signal?: AbortSignal): Promise<RuntimeDataset> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) {
      reject(canceled());
      return;
    }
    const subscriber = {};
    request.subscribers.add(subscriber);
    const leave = () => {
      signal?.removeEventListener('abort', cancel);
      request.subscribers.delete(subscriber);
    };
    const cancel = () => {
      leave();
      reject(canceled());
      if (request.subscribers.size > 0 || pending.get(key) !== request) return;
      pending.delete(key); // whoever asks from now on begins anew
      request.controller.abort();
    };
    signal?.addEventListener('abort', cancel);
    request.promise.then(
      (value) => {
        leave();
        resolve(value);
      },
      (error) => {
        leave();
        reject(error);
      },
    );
  });
}

/** The rows of many components at once. */
export const queryHtmlBiComponents = (payload: Asked & { queries: ComponentQuery[] }, how: RuntimeOptions = {}) =>
  postHtmlBiQueries<{ results?: Record<string, RuntimeDataset> }>(payload, how);

export const queryHtmlBiRuntimeParameters = (payload: Pick<Asked, 'resource'>, how: RuntimeOptions = {}) =>
  postHtmlBiParameters<ParameterDefinitions>(payload, how);
