import type { QueryParam, QueryParamValue } from '../../../contracts/query';
import type { NamedParameter } from '../../grid/cells/templates';

/** One of the questions of a batch: the values of all parameters, and what tells it from the others. */
export interface ParameterSet {
  values: NamedParameter[];
  name: string;
}

export interface BatchChoice {
  definition: QueryParam;
  values: readonly unknown[];
}

/** All combinations of the chosen values, in the order of the parameters. Others keep what the reader has asked with. */
export function parameterSets(
  choices: readonly BatchChoice[],
  current: readonly QueryParamValue[],
  definitions: readonly QueryParam[],
): ParameterSet[] {
  const named = current.map(
    (value): NamedParameter => ({
      ...value,
      showName: definitions.find(({ linkColumn }) => linkColumn === value.name)?.name,
    }),
  );
  const sets = choices.reduce<ParameterSet[]>(
    (known, { definition, values }) => known.flatMap((set) => values.map((value) => withValue(set, definition, value))),
    [{ values: named, name: '' }],
  );
  return choices.length > 0 ? sets : [];
}

function withValue(set: ParameterSet, definition: QueryParam, value: unknown): ParameterSet {
  const { id, name: showName, linkColumn, type, valueType, conditionType, ignoreCase, styleType } = definition;
  const own = set.values.find((entry) => String(entry.id) === String(id));
  const entry: NamedParameter = {
    ...{ id, name: linkColumn, realname: showName, type, valueType, conditionType, ignoreCase, styleType },
    ...own,
    showName,
    value,
  };
  return {
    values: [...set.values.filter((other) => other !== own), entry],
    name: [set.name, String(value)].filter(Boolean).join(' '),
  };
}

export const SHEET_TOKEN = 'sheet页签名称';
const LONGEST = 30;
const KEPT = 26;

/** The name of a sheet of one set: "$(客户)" stands for its value. What nobody knows stays as it is written. */
export function getParamsName(template: string, { values }: ParameterSet, sheet: string): string {
  const name = (template || sheet).replace(/\$\(((?!\$)[^)]*)\)/g, (token, key: string) => {
    if (key === SHEET_TOKEN) return sheet;
    const found = values.find(({ showName, realname }) => showName === key || realname === key);
    return found ? String(found.value ?? '') : token;
  });
  return name.length > LONGEST ? `${name.slice(0, KEPT)}~` : name;
}
