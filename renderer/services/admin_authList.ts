/** The modules of the system, for the administration console. */
import { ADMIN_BASE, type RequestOptions, serviceAdmin } from '../shell/core/service';

export interface ModuleList<Module> {
  results: Module[];
  count: number;
}

/** Older servers answer with the bare list. */
export async function getAuthList<Module = unknown>(options?: RequestOptions): Promise<ModuleList<Module>> {
  const reply = await serviceAdmin.get<Module[] | ModuleList<Module>>(`${ADMIN_BASE}/system/yqt_modules/`, options);
  return Array.isArray(reply) ? { results: reply, count: reply.length } : reply;
}
