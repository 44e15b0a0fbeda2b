import type { QueryParam } from '../../contracts/query';
import type { DataBlock, Id } from '../../contracts/widget';
import { kindOf, STYLE_TYPE, takesDatasetOptions } from '../records';

/** Reads the rows of a dataset with other values for its parameters. Hosts that can't may answer nothing. */
export type OptionLoader = (
  id: Id,
  names: [],
  params: { name: string; value: unknown; rangeType?: unknown }[],
  row: Record<string, never>,
  limit: 0,
  name: string,
) => Promise<{ response_data?: Partial<DataBlock> } | undefined> | undefined;

/** Only lists are read anew, when they open. */
const hasList = (param: QueryParam): boolean =>
  takesDatasetOptions(param) && [STYLE_TYPE.SELECT, STYLE_TYPE.MULTI_SELECT].some((kind) => kind === kindOf(param));

/** The parameters of its dataset that a parameter fills with the values of others, which it names. */
export function pairsOf(param: QueryParam) {
  const { open, assParams } = param.associationParamsOption ?? {};
  return (open && hasList(param) && assParams) || [];
}

/** Whether the choices of one parameter are read with the value of another. */
export const isReadWith = (param: QueryParam, { name }: QueryParam): boolean =>
  pairsOf(param).some(({ paramsValue }) => paramsValue === name);
