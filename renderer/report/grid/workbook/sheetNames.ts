import { isSameName } from '../../../kernel/cells/references';

const LONGEST = 31;
const FORBIDDEN = [':', '\\', '/', '?', '*', '[', ']'];

/** Whether a sheet may have this name. The limits are those of workbook files. */
export function validateSheetName(name: unknown): { ok: true } | { ok: false; reason: string } {
  const refuse = (reason: string) => ({ ok: false, reason }) as const;
  if (typeof name !== 'string' || name === '') return refuse('名称不能为空');
  if (name.length > LONGEST) return refuse(`名称不能超过 ${LONGEST} 个字符`);
  if (FORBIDDEN.some((sign) => name.includes(sign))) return refuse(`名称不能包含特殊字符 ${FORBIDDEN.join(' ')}`);
  return { ok: true };
}

/** The name itself when it is free, otherwise with the next free number. Without a name: "Sheet1", "Sheet2". */
export function freeName(name: string | undefined, taken: readonly string[]): string {
  const isFree = (candidate: string) => !taken.some((other) => isSameName(other, candidate));
  if (name && isFree(name)) return name;
  const numbered = name ? (number: number) => `${name}(${number})` : (number: number) => `Sheet${number}`;
  let number = 1;
  while (!isFree(numbered(number))) number++;
  return numbered(number);
}
