/** Data masking rules: how the values of a column are shown to those who may see it only masked. */
import type { Id } from '../contracts/widget';
import { http, pathOf, type Query, YBI_BASE } from '../shell/core/service';

export interface MaskingRule {
  id: Id;
  name: string;
  /** 0 masks characters, 1 replaces the whole value. */
  algorithm: number;
  keep_prefix: number;
  keep_suffix: number;
  replace_char: string;
  replace_value: string;
  show_full_on_hover: boolean;
  user?: string;
  update_time?: string;
}

export type MaskingRuleDraft = Omit<MaskingRule, 'id' | 'user' | 'update_time'>;

const RULES = `${YBI_BASE}/masking_rule/`;

type ListAnswer = MaskingRule[] | { results?: MaskingRule[]; data?: MaskingRule[] } | undefined;

/** All rules. */
export async function getList(query?: Query): Promise<MaskingRule[]> {
  const answer = await http.records<ListAnswer>(RULES, query);
  return Array.isArray(answer) ? answer : (answer?.results ?? answer?.data ?? []);
}

export const createThirdApp = (rule: MaskingRuleDraft) => http.post<MaskingRule>(RULES, rule, { listedAt: RULES });

export const updateThirdApp = (rule: Partial<MaskingRuleDraft> & { id: Id }) =>
  http.patch<MaskingRule>(RULES + pathOf`${rule.id}/`, rule);

export const deleteThirdApp = ({ id }: { id: Id }) => http.delete(RULES + pathOf`${id}/`, { data: { id } });
