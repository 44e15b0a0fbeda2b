/*
 * Builds a sample catalogue of model providers and derives a usage history with token counts and
 * costs from it. Small factories fill in the defaults of a model or provider, and whatever the
 * caller passes replaces them. The history crosses 90 days with the chat models of the first two
 * providers and the first five accounts, and takes its prices from the catalogue, so a price
 * changed there changes the costs of every past day. Its random figures are drawn one after
 * another from a single generator, so adding a model or an account shifts the figures that follow.
 */
import { repeatable } from '../random';
import { accounts } from './company';

/**
 * The overrides are spread last and win over any default, model_type included. Prices are per
 * million tokens, as usageUntil divides by 1e6. The two casts widen the types so that special can
 * put null there and its result still fits the model list of a provider.
 */
const chat = (id: string, model_name: string, display_name: string, more: Record<string, unknown> = {}) => ({
  id,
  model_name,
  display_name,
  model_type: 'chat',
  api_protocol: 'inherit',
  lifecycle: 'active',
  is_default: false,
  is_planner_default: false,
  thinking_enabled: true,
  is_active: true,
  supports_vision: false,
  input_price: 2,
  output_price: 8,
  cached_price: 0.5,
  currency: 'CNY',
  context_size: 64000 as number | null,
  summary_threshold: 70 as number | null,
  ...more,
});

/**
 * Starts from a chat model and then clears the two context fields; the nulls have to follow the
 * spread, or the chat defaults would stand. Each result is the default for its own model_type.
 */
const special = (id: string, model_name: string, display_name: string, model_type: string) => ({
  ...chat(id, model_name, display_name, { model_type, is_default: true, thinking_enabled: false }),
  context_size: null,
  summary_threshold: null,
});

/**
 * A provider that passes no api_key has no such property at all, as with provider-2.
 */
const provider = (
  id: string,
  name: string,
  base_url: string,
  models: ReturnType<typeof chat>[],
  more: { api_key?: string; is_active?: boolean } = {},
) => ({
  id,
  name,
  provider_type: 'openai_compatible',
  access_mode: 'proxy',
  default_api_protocol: 'chat_completions',
  base_url,
  is_active: true,
  models,
  ...more,
});

const ours = [
  chat('model-1', 'yl-chat-plus', '云岭对话 增强版', {
    is_default: true,
    is_planner_default: true,
    supports_vision: true,
    context_size: 128000,
  }),
  chat('model-2', 'yl-chat-fast', '云岭对话 快速版', { context_size: 32000, input_price: 0.5, output_price: 2 }),
  special('model-4', 'yl-embed', '云岭向量', 'embedding'),
  special('model-5', 'yl-speech', '云岭语音', 'asr'),
];

/** A provider's key never leaves the server. */
export const models = [
  provider('provider-1', '集团模型中心', 'https://models.yunling.example/v1', ours, { api_key: 'sk-yunling-1' }),
  provider('provider-2', '本地推理集群', 'http://gpu.yunling.example/v1', [
    chat('model-3', 'yl-code', '云岭代码', { input_price: 0, output_price: 0, cached_price: 0 }),
  ]),
  provider(
    'provider-3',
    '备用云服务',
    'https://standby.yunling.example/v1',
    [chat('model-6', 'standby-chat', '备用对话', { is_default: true, lifecycle: 'deprecated' })],
    { api_key: 'sk-yunling-3', is_active: false },
  ),
];

/**
 * One record stands for one day, one model and one person.
 */
export interface UsageRecord {
  date: string;
  provider_type: string;
  model_name: string;
  user_id: number;
  user: { id: number; name: string };
  prompt_tokens: number;
  /**
   * Part of prompt_tokens, not an addition to it, which is why total_tokens leaves it out.
   */
  cached_tokens: number;
  completion_tokens: number;
  total_tokens: number;
  cost: number;
}

/**
 * Counts today as well, so the oldest record is 89 days back.
 */
const DAYS = 90;
const DAY = 24 * 3600_000;

/** What five colleagues have used, day by day; nobody works much at weekends. */
export function usageUntil(now: Date): UsageRecord[] {
  const random = repeatable(15);
  // The slice leaves out the third provider, which is inactive, and the filter drops the embedding
  // and speech models; three chat models remain.
  const chats = models
    .slice(0, 2)
    .flatMap(({ provider_type, models: own }) =>
      own.filter(({ model_type }) => model_type === 'chat').map((model) => ({ provider_type, ...model })),
    );
  // Days run from today backwards, so the records come newest first.
  return Array.from({ length: DAYS }, (_, ago) => new Date(now.getTime() - ago * DAY)).flatMap((day) => {
    // getDay gives 0 for Sunday and 6 for Saturday, and both leave 0 after % 6; the other days
    // leave 1 to 5 and count in full.
    const effort = day.getDay() % 6 ? 1 : 0.1;
    const date = [day.getFullYear(), day.getMonth() + 1, day.getDate()].map((part) => String(part).padStart(2, '0'));
    return chats.flatMap(({ provider_type, model_name, input_price, output_price, cached_price }) =>
      accounts.slice(0, 5).map(({ id, name }) => {
        // Below 90,000 on a working day and a tenth of that at the weekend; at most 70% of it
        // counts as cached.
        const prompt_tokens = Math.round(random() * 90_000 * effort);
        const cached_tokens = Math.round(prompt_tokens * random() * 0.7);
        const completion_tokens = Math.round(prompt_tokens * 0.12);
        // Cached tokens are taken out of the prompt before pricing, so they are not charged twice.
        // With 50,000 prompt, 10,000 cached and 6,000 completion tokens at prices 2, 0.5 and 8:
        // (80,000 + 5,000 + 48,000) / 1e6 = 0.133.
        const cost =
          ((prompt_tokens - cached_tokens) * input_price +
            cached_tokens * cached_price +
            completion_tokens * output_price) /
          1e6;
        return {
          date: date.join('-'),
          provider_type,
          model_name,
          user_id: id,
          user: { id, name },
          prompt_tokens,
          cached_tokens,
          completion_tokens,
          total_tokens: prompt_tokens + completion_tokens,
          cost,
        };
      }),
    );
  });
}
