/** Extension attributes of users. The pages report failures themselves. */
import { reading, service, YBI_BASE } from '../shell/core/service';

const quiet = { skipErrorMessage: true };

export const getUserExtensionConfig = <Reply = unknown>() =>
  service.get<Reply>(`${YBI_BASE}/user/extension_config/`, quiet);

export const updateUserExtensionConfig = <Reply = unknown>(data: object) =>
  service.put<Reply>(`${YBI_BASE}/user/extension_config/`, data, quiet);

/**
 * `reading` is spread after `quiet`, so its value wins for an option that both name.
 */
export const getUserExtensionPreview = <Reply = unknown>(data: object) =>
  service.post<Reply>(`${YBI_BASE}/user/extension_preview/`, data, { ...quiet, ...reading });

/**
 * With `fieldsOnly` false, or no argument at all, the spread adds nothing and the request has no
 * `params`; with true it asks for `fields_only=true`.
 */
export const getUserExtensionContext = <Reply = unknown>({ fieldsOnly }: { fieldsOnly?: boolean } = {}) =>
  service.get<Reply>(`${YBI_BASE}/user/extension_context/`, {
    ...quiet,
    ...(fieldsOnly && { params: { fields_only: true } }),
  });
