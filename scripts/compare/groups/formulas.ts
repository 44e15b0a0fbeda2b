/** What the formulas of reports and forms give. */
import { chance, dice, pick } from '../../../e2e/kit/plainFigures';
import { formulaFunctions } from '../../../renderer/forms/render/reactions/functions';
import { evaluateTemplate } from '../../../renderer/forms/render/reactions/templates';
import '../../../renderer/report/formula';
import { functionTable } from '../../../renderer/report/formula/library/functionTable';
import { sheetOf, workbookOf } from '../../../renderer/report/grid/fixtures';
import { valueOfCell } from '../../../renderer/report/grid/reader';
import { comparison } from '../Comparison';
import { VALUES } from '../values';

/** Some functions count up to any number that they are given. */
const SMALL = VALUES.filter((value) => !(Math.abs(Number(value)) > 50_000));
/**
 * Writes a value as a literal inside a formula: text gets quotes and escapes, 3 stays `3`, and
 * null or undefined becomes `""`, since a bare `null` would read as a name.
 */
const written = (value: unknown) => (typeof value === 'string' ? JSON.stringify(value) : String(value ?? '""'));

/** As many arguments as the function takes, and sometimes what another one gives. */
function call(name: string, depth = 0): string {
  // The third entry of a function's row lists its parameters, parted by commas. Without one, up to
  // three nameless arguments are made.
  const parameters = functionTable[name]?.[2]?.split(',') ?? ['', '', ''].slice(dice(3));
  // A bracket marks an optional parameter, which is left out at times; the others stay.
  const needed = parameters.filter((one) => !one.includes('[') || chance(2));
  const argument = (parameter: string) => {
    if (/range|array|#|\.\.\./.test(parameter) && !chance(3)) return pick(['A1:A4', 'B1:B4', 'A1:B4']);
    // Only the outermost call may take another call as an argument. The inner one runs at depth 1,
    // which ends the recursion.
    if (depth === 0 && chance(4)) return call(pick(['LEFT', 'MID', 'TEXT', 'DATE', 'IF', 'VALUE', 'SUM']), 1);
    // The choices are functions, so just the picked one runs, by the call at the end.
    return pick([() => written(pick(SMALL)), () => String(1 + dice(4)), () => pick(['A1', 'A2', 'B1'])])();
  };
  return `${name}(${needed.map(argument).join(', ')})`;
}

/** Each function as its own example has it, over such values or what another function makes of them. */
const formsOf = (values: readonly unknown[], inner: () => string) =>
  comparison({
    names: () => formulaFunctions.map(({ name }) => name),
    times: 400,
    input: (name) => {
      const { example } = formulaFunctions.find((one) => one.name === name)!;
      // Only the first `a` gives way to `inner`. The next line then fills every lone a, b or c,
      // also those that came in with an inner example.
      const whole = example.replace(/\ba\b/, inner);
      return whole.replace(/\b[abc]\b/g, () => written(pick(values)));
    },
    // Functions are reached through `$fn`, so `LEFT("x", 1)` becomes `$fn.LEFT("x", 1)` before it
    // is evaluated.
    output: (formula) => evaluateTemplate(`{{ ${formula.replace(/[A-Z]+(?=\()/g, '$fn.$&')} }}`, {}),
  });

export default {
  'formulas of reports': comparison({
    // Random numbers and the current time differ from one run to the next, so they cannot be
    // compared.
    names: () => Object.keys(functionTable).filter((name) => !/^(\$|RAND|NOW$|TODAY$)/.test(name)),
    times: 100,
    input: (name) => ({
      formula: `=${call(name)}`,
      cells: Array.from({ length: 4 }, () => [pick(SMALL), pick(SMALL)]),
    }),
    output: ({ formula, cells }) => {
      // The formula goes into the row below the values. With four rows that is A5, outside A1:B4,
      // so its arguments never point at itself.
      const [data] = workbookOf(sheetOf('A', [...cells, [formula]])).datas;
      return valueOfCell(data!, data!.getCell(cells.length, 0)!, cells.length, 0);
    },
  }),

  'formulas of forms': formsOf(VALUES, () => 'a'),
  'formulas of forms with parts of dates': formsOf(
    VALUES.filter((value) => /\d[-:年]\d/.test(String(value))),
    () => pick(formulaFunctions).example,
  ),
};
