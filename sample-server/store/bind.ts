import type { ParamValues, SheetParam } from '../../renderer/contracts/data';
import { sqlPlaceholders } from '../../renderer/kernel/sqlParams';
import { RefusedRequest } from '../http';
import type { Select } from './Database';
import type { Cell } from './tables';

/**
 * Comments, quoted texts and quoted names, in which a placeholder means something else than outside. One outside may have
 * a quote of its own: "${name,O'Neil}".
 */
const QUOTED = /\$\{[^}]*\}|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)|'(?:[^']|'')*'|"(?:[^"]|"")*"|`[^`]*`|\[[^\]]*\]/g;

/**
 * A user's SQL text with its placeholders as bound values, so that no value becomes a part of the text. A list becomes as
 * many as it has entries. Within quotes, what stands around a placeholder is joined to it: '%${name}%'.
 */
export function bindSql(text: string, params: readonly SheetParam[] = [], given: ParamValues = []): Select {
  const values: Cell[] = [];
  const valuesOf = (name: string, usual: string): string[] => {
    const param = params.find((entry) => entry.name === name);
    const found = given.find((entry) => entry.name === name)?.value;
    const value = String(found ?? '') || param?.default || usual;
    if (!value && param?.required) throw new RefusedRequest(400, `缺少参数：${name}`);
    return (param?.value_type ?? (usual.includes(',') ? 2 : 1)) === 2 ? value.split(',') : [value];
  };
  const bind = (code: string) =>
    replacePlaceholders(code, ({ name, default: usual }) => {
      const list = valuesOf(name, usual);
      values.push(...list);
      return list.map(() => '?').join(', ');
    });

  /** One text for each value, with what stands around it in the quotes. */
  function bindQuoted(quoted: string): string {
    const inside = quoted.slice(1, -1).replaceAll("''", "'");
    const places = sqlPlaceholders(inside);
    if (places.length === 0) return quoted;
    const longest = Math.max(...places.map(({ name, default: usual }) => valuesOf(name, usual).length));
    const texts = Array.from({ length: longest }, (_, turn) =>
      replacePlaceholders(inside, ({ name, default: usual }) => {
        const list = valuesOf(name, usual);
        return list[turn] ?? list[0]!;
      }),
    );
    values.push(...texts);
    return texts.map(() => '?').join(', ');
  }

  let sql = '';
  let end = 0;
  for (const { 0: quoted, index } of text.matchAll(QUOTED)) {
    sql += bind(text.slice(end, index));
    sql += quoted.startsWith('$') ? bind(quoted) : quoted.startsWith("'") ? bindQuoted(quoted) : quoted;
    end = index + quoted.length;
  }
  return { sql: sql + bind(text.slice(end)), values };
}

function replacePlaceholders(
  text: string,
  replace: (placeholder: ReturnType<typeof sqlPlaceholders>[number]) => string,
): string {
  let result = '';
  let end = 0;
  for (const placeholder of sqlPlaceholders(text)) {
    result += text.slice(end, placeholder.start) + replace(placeholder);
    end = placeholder.end;
  }
  return result + text.slice(end);
}
