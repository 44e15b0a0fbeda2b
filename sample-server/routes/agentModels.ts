/*
 * Keeps model providers in a catalog collection and answers the pages that list, test and probe
 * them, along with a report of tokens used. Edits pass through take(), which merges what was sent
 * into the stored provider, and answers pass through tell(), which holds back the key. Tests and
 * probes contact no real service: their results follow from the sample data. The usage records are
 * made once at setup, then filtered and summed for each query.
 */
import { type Catalog, type Item, path } from '../agent/Catalog';
import { models, type UsageRecord, usageUntil } from '../data/agentModels';
import { notFound, reply } from '../http';
import { isWithin } from '../moments';

type Model = Record<string, unknown> & { id?: string };

/**
 * Only tells whether a key is stored, so a form has to treat a missing key as "unchanged"; take()
 * does the same.
 */
const tell = ({ api_key, ...provider }: Item) => ({ ...provider, has_api_key: Boolean(api_key) });

/** Model providers with their models, and what was used of them. */
export function agentModels(catalog: Catalog): void {
  const { server } = catalog;
  const providers = catalog.collection('llm-providers', models, {
    rights: { add: 'f_ai_llm_add', edit: 'f_ai_llm_edit', delete: 'f_ai_llm_delete' },
    tell,
    take({ api_key, deleted_model_ids, models: sent, ...fields }, before) {
      const deleted = new Set(((deleted_model_ids as unknown[]) ?? []).map(String));
      const stored = ((before?.models as Model[]) ?? []).filter(({ id }) => !deleted.has(String(id)));
      // Fields that were not sent keep their stored values. An id that is not among the stored
      // models, or was deleted by the same edit, is replaced by a new one.
      const change = (model: Model): Model => {
        const known = stored.find(({ id }) => id === model.id);
        return { ...known, ...model, id: known?.id ?? catalog.newId('model') };
      };
      // A key goes only to the address for which it was entered.
      const isElsewhere = fields.base_url !== undefined && fields.base_url !== before?.base_url;
      // A list that was sent replaces the stored one: models missing from it go, and an empty list
      // removes all. The stored key survives an edit without base_url or with the same one; a
      // different base_url without a new key leaves it empty.
      return {
        ...fields,
        models: sent ? (sent as Model[]).map(change) : stored,
        api_key: api_key || (isElsewhere ? '' : before?.api_key),
      };
    },
  });
  const modelsOf = (provider: Item) => provider.models as (typeof models)[number]['models'];

  server.get(path('llm-models/tree/'), () =>
    [...providers.values()]
      .filter(({ is_active }) => is_active)
      .map((provider) => ({
        title: provider.name,
        value: provider.id,
        selectable: false,
        children: modelsOf(provider)
          .filter(({ model_type, is_active }) => model_type === 'chat' && is_active)
          .map((model) => ({
            title: model.display_name || model.model_name,
            value: model.id,
            isDefault: model.is_default,
            supports_vision: model.supports_vision,
            context_size: model.context_size,
          })),
      })),
  );
  server.get(path('llm-providers/effective/'), () =>
    [...providers.values()].filter((provider) => provider.is_active).map(tell),
  );
  server.post(path('llm-providers/:id/test/'), ({ params }) => {
    if (!providers.has(params.id ?? '')) return notFound();
    if (params.id === 'provider-3') return reply(400, { error: '连接失败：服务地址没有响应' });
    return { message: '连接成功，延迟 42 毫秒' };
  });
  server.post(path('llm-providers/fetch-models/'), ({ body }) => {
    const known = providers.get(String(body.provider_id ?? ''));
    // The stored key is not used for another address; a request that leaves out base_url is
    // refused too.
    if (known && !body.api_key && body.base_url !== known.base_url) {
      return reply(400, { error: '服务地址已更换，请重新填写 API Key' });
    }
    const offered = models
      .flatMap((provider) => provider.models)
      .map(({ model_name, display_name, context_size }) => ({ name: model_name, display_name, context_size }));
    return { models: [...offered, { name: 'yl-chat-mini', display_name: '云岭对话 轻量版' }] };
  });
  // A model that does not answer is a normal reply with ok: false; only an unknown id is an error.
  server.post(path('llm-models/:id/probe/'), ({ params }) => {
    const model = [...providers.values()].flatMap(modelsOf).find(({ id }) => id === params.id);
    if (!model) return notFound();
    return model.lifecycle === 'deprecated'
      ? { ok: false, message: '模型没有响应' }
      : { ok: true, message: '模型可用' };
  });

  const usage = server.seed === 'demo' ? usageUntil(server.now) : [];
  server.get(path('token-usage/'), ({ query }) => {
    const { group_by = 'model_name', date_from, date_to, provider_type, model_name, user_id } = query;
    // Records carry just a date, and noon places them inside their day. The model name matches in
    // part, provider type and user exactly.
    const found = usage.filter(
      (record) =>
        isWithin(`${record.date}T12:00:00`, date_from, date_to) &&
        (!provider_type || record.provider_type === provider_type) &&
        (!model_name || record.model_name.includes(model_name)) &&
        (!user_id || String(record.user_id) === user_id),
    );
    const dimensions = group_by.split(',') as (keyof UsageRecord)[];
    // Grouping by user_id also adds the user, so that the rows carry it. summed() keeps the order
    // of first appearance, which the trend turns round.
    return {
      results: summed(found, [...dimensions, ...(dimensions.includes('user_id') ? ['user' as const] : [])]),
      trend: summed(found, ['date']).reverse(),
    };
  });
}

const METRICS = ['prompt_tokens', 'cached_tokens', 'completion_tokens', 'total_tokens', 'cost'] as const;

/**
 * Adds up the metrics of records that agree in all dimensions. By date, two records of one day
 * with 10 and 5 total_tokens become one row with 15.
 */
function summed(records: UsageRecord[], dimensions: (keyof UsageRecord)[]): Record<string, unknown>[] {
  const groups = new Map<string, UsageRecord[]>();
  for (const record of records) {
    // As JSON the values keep their borders: ["a,b","c"] and ["a","b,c"] stay different keys.
    const key = JSON.stringify(dimensions.map((name) => record[name]));
    groups.set(key, [...(groups.get(key) ?? []), record]);
  }
  // A group has at least one record, and its records agree in the dimensions, so the first can
  // speak for all.
  return [...groups.values()].map((group) => ({
    ...Object.fromEntries(dimensions.map((name) => [name, group[0]?.[name]])),
    ...Object.fromEntries(METRICS.map((name) => [name, group.reduce((sum, record) => sum + record[name], 0)])),
  }));
}
