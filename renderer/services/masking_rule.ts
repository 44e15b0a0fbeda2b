/** Data masking rules. */
import { http, pathOf, type Query, YBI_BASE } from '../shell/core/service';

export interface SavedRule {
  id: string | number;
  [field: string]: unknown;
}

const RULES = `${YBI_BASE}/masking_rule/`;

export const getList = <Reply = unknown>(query?: Query) => http.get<Reply>(RULES, query);

export const createThirdApp = <Reply = SavedRule>(rule: object) => http.post<Reply>(RULES, rule);

export const updateThirdApp = <Reply = SavedRule>(rule: SavedRule) =>
  http.patch<Reply>(RULES + pathOf`${rule.id}/`, rule);

export const deleteThirdApp = <Reply = unknown>(rule: SavedRule) =>
  http.delete<Reply>(RULES + pathOf`${rule.id}/`, { data: rule });
