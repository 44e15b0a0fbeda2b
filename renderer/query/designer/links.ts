import type { QueryParam } from '../../contracts/query';
import { layerOf } from '../records';

/** What parameters mean to each other. A change of one may have to change the others, in the list that comes back. */

export const NO_CASCADE: NonNullable<QueryParam['cascadeOption']> = { open: false, NumberLayers: '' };

const isSame = (one: QueryParam, other: QueryParam) => String(one.id) === String(other.id);

export const usesSheet = ({ optionsType, linkSheet }: QueryParam, sheet: string | undefined): boolean =>
  Number(optionsType) === 2 && Boolean(sheet) && linkSheet === sheet;

/** Those before a parameter; all of them before a new one. */
function before(param: QueryParam, all: readonly QueryParam[]): readonly QueryParam[] {
  const place = all.findIndex((other) => isSame(other, param));
  return place < 0 ? all : all.slice(0, place);
}

/** The layers on which a parameter can stand: below those before it that have the same dataset. */
export function layersFor(param: QueryParam, all: readonly QueryParam[]): number[] {
  const upper = before(param, all).filter((other) =>
    usesSheet(other, usesSheet(param, param.linkSheet) ? param.linkSheet : ''),
  );
  const layers = upper.map((_other, place) => place + 2);
  return layerOf(param) === 1 ? [1, ...layers] : layers;
}

/** Puts a parameter into the list, in its place or at the end, and brings the others in line with it. */
export function withParam(param: QueryParam, all: readonly QueryParam[]): QueryParam[] {
  const place = all.findIndex((other) => isSame(other, param));
  const old = all[place];
  let list = [...all];
  if (old && old.linkSheet !== param.linkSheet) {
    // The cascade that it stood in is broken from here on.
    const isBehind = (other: QueryParam, at: number) => at > place && usesSheet(other, old.linkSheet);
    list = list.map((other, at) => (isBehind(other, at) ? { ...other, cascadeOption: NO_CASCADE } : other));
  }
  if (layerOf(param) > 1 && !list.some((other) => usesSheet(other, param.linkSheet) && layerOf(other) === 1)) {
    // A new cascade begins with the nearest one above.
    const root = before(param, list).findLast((other) => usesSheet(other, param.linkSheet) && layerOf(other) === 0);
    const cascadeOption = { open: true, NumberLayers: 1 };
    list = list.map((other) => (other === root ? { ...other, cascadeOption } : other));
  }
  if (old) list[place] = param;
  else list.push(param);
  return old ? withPairs(list, old.name, param.name) : list;
}

/** Without some parameters, and without what others read with them. */
export const withoutParams = (gone: readonly QueryParam[], all: readonly QueryParam[]): QueryParam[] =>
  gone.reduce(
    (list, { name }) => withPairs(list, name),
    all.filter((param) => !gone.includes(param)),
  );

/** Lets the pairs that name a parameter follow its new name, or go with it, unless another one still has that name. */
function withPairs(list: QueryParam[], name: string, newName?: string): QueryParam[] {
  if (name === newName || list.some((param) => param.name === name)) return list;
  return list.map((param) => {
    const { associationParamsOption: option } = param;
    if (!option?.assParams?.some(({ paramsValue }) => paramsValue === name)) return param;
    const assParams = option.assParams.flatMap((pair) => {
      if (pair.paramsValue !== name) return pair;
      return newName === undefined ? [] : { ...pair, paramsValue: newName };
    });
    return { ...param, associationParamsOption: { ...option, assParams } };
  });
}

/** Moves the chosen ones a place up or down. At the ends they stay, in their order. */
export function moved(all: readonly QueryParam[], chosen: ReadonlySet<QueryParam>, step: 1 | -1): QueryParam[] {
  const list = step < 0 ? [...all] : all.toReversed();
  for (let place = 1; place < list.length; place++) {
    const [one, other] = [list[place - 1]!, list[place]!];
    if (chosen.has(other) && !chosen.has(one)) [list[place - 1], list[place]] = [other, one];
  }
  return step < 0 ? list : list.reverse();
}
