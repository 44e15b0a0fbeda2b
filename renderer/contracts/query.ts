import type { Id, Json } from './widget';
export interface ParamsConfig {
  panelStyles: Json;
  paramsManagement: { paramsConfig: QueryParam[] };
}
export interface QueryParam extends Json {
  id: Id;
  name: string;
  type: 1 | 2;
  linkColumn: string;
}
export interface QueryParamValue extends Json {
  name: string;
  value: unknown;
  type?: 1 | 2;
}
export interface QueryPlan {
  id?: Id;
  name: string;
  plan: Json[];
  Ftype?: string;
  active?: boolean;
}
