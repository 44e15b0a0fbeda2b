import { recordOf } from '../../../kernel/records';
import { RequestFailure } from '../../../shell/core/service';

export interface RuntimeError {
  code: string;
  message: string;
  /** What the server has by now, where that is why it refused. */
  currentContentHash: string;
}

const MESSAGES: ReadonlyMap<string, string> = new Map([
  ['content_conflict', '草稿已更新，请刷新后查看最新内容'],
  ['resource_forbidden', '没有权限查看此报表或其数据'],
  ['invalid_resources', '报表绑定的数据资源已失效或无权访问'],
  ['runtime_filter_forbidden', '报表筛选配置已失效，请重新生成或调整报表'],
  ['field_forbidden_or_missing', '报表字段已变更或无权访问'],
]);

const text = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined);

/** Why a page could not be read, for its reader. */
export function getRuntimeError(error: unknown): RuntimeError {
  const failure = (error ?? {}) as { response?: { data?: unknown }; message?: unknown };
  const payload = (failure.response ? (failure.response.data ?? {}) : failure) as Record<string, unknown>;
  const code = text(payload.code) ?? 'query_failed';
  // The client's own words for a failed request are for its log.
  const isRequest = error instanceof RequestFailure;
  const own = text(payload.message) ?? text(payload.detail) ?? (isRequest ? undefined : text(failure.message));
  const isUnanswered = isRequest && !error.response;
  return {
    code,
    message: MESSAGES.get(code) ?? (isUnanswered ? '网络连接失败，请检查网络' : own) ?? '报表数据查询失败',
    currentContentHash:
      text(payload.current_content_hash) ?? text(recordOf(payload.details).current_content_hash) ?? '',
  };
}
