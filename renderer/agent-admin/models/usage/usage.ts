/** What is asked of the usage statistics, and how their figures read. */
import dayjs, { type ConfigType } from 'dayjs';
import { escapeHtml } from '../../../charts/core/base/html';
import type { TokenUsageQuery } from '../../../services/agent/models';
import type { Id } from '../../../services/agent/request';

export const DIMENSIONS = ['provider_type', 'model_name', 'user_id'] as const;
/** Usage begins with this many days. */
const FIRST_DAYS = 30;

interface UsageFilter {
  groupBy?: readonly string[];
  dateRange?: readonly ConfigType[] | null;
  providerType?: string;
  modelName?: string;
  userId?: Id | null;
}

/** With its zone: the server has a clock of its own. */
const time = (date: ConfigType) => dayjs(date).format();

/** The query, with only what has a value. */
export function buildParams({ groupBy, dateRange, providerType, modelName, userId }: UsageFilter): TokenUsageQuery {
  const [from, to] = dateRange ?? [];
  const name = modelName?.trim();
  return {
    ...(groupBy?.length && { group_by: groupBy.join(',') }),
    ...(from && { date_from: time(from) }),
    ...(from && to && { date_to: time(to) }),
    ...(providerType && { provider_type: providerType }),
    ...(name && { model_name: name }),
    ...(userId && { user_id: userId }),
  };
}

/** The whole of the last 30 days, by model. */
export const firstFilter = (now = dayjs()) => ({
  group_by: ['model_name'],
  date_from: time(now.subtract(FIRST_DAYS - 1, 'day').startOf('day')),
  date_to: time(now.endOf('day')),
});

/** How much of the input came from the cache, in percent. */
export function cachedShare(cached: unknown, prompt: unknown): number {
  const tokens = Number(cached) || 0;
  const input = Number(prompt) || 0;
  return input ? (tokens / input) * 100 : 0;
}

export const formatTokens = (tokens: unknown): string => (Number(tokens) || 0).toLocaleString();

interface HintPoint {
  axisValueLabel?: string;
  seriesName?: string;
  marker?: string;
  value?: unknown;
}

/** The hint over a day of the chart. */
export function trendHint(points: HintPoint | HintPoint[] | undefined, costName: string): string {
  const shown = [points ?? []].flat();
  const [first] = shown;
  if (!first) return '';
  const lines = shown.map(({ marker = '', seriesName = '', value }) => {
    const isCost = seriesName === costName && value !== undefined && value !== null;
    return `${marker}${seriesName} ${isCost ? Number(value).toFixed(2) : formatTokens(value)}`;
  });
  return [escapeHtml(first.axisValueLabel), ...lines].join('<br>');
}
