/*
 * Fills in the wording that formula editing and evaluation show to people, and registers its
 * English side. `say` takes the Chinese sentence with its placeholders still in braces, has
 * `displayText` turn it into the text to show, and only then puts the values in. The table below
 * is registered once, as a side effect of loading the module. A message therefore needs the same
 * Chinese text, character by character, at its call and as a key here.
 */
import { displayText, extendDisplayTexts } from '../../../widgets/base/texts';
import { functionTable } from '../library/functionTable';

/** The words of a formula that a text names, by their place in it. */
export const say = (chinese: string, values: Record<string, string | number> = {}): string =>
  displayText(chinese).replace(/\{(\w+)\}/g, (whole, name: string) => String(values[name] ?? whole));

// Both sides of an entry must use the same placeholder names: a name missing from `values` stays
// in the text with its braces, while a 0 is written out. The function descriptions are spread in
// last, so one whose Chinese text equals a key above would replace that entry.
extendDisplayTexts({
  '文本缺少右引号。': 'This text has no closing quote.',
  '工作表名称缺少右引号。': 'The name of this sheet has no closing quote.',
  '缺少右括号。': 'A closing parenthesis is missing.',
  '多余的右括号。': 'There is one closing parenthesis too many.',
  '公式等号后缺少表达式。': 'Nothing follows the equals sign.',
  '公式末尾存在不完整的运算符或参数。': 'The formula ends in the middle of an operation or an argument.',
  '“{sign}”是全角符号，公式中请使用半角符号。': '"{sign}" is a wide character; formulas take the narrow one.',
  '公式无法识别。': 'This formula cannot be read.',
  '函数“{name}”不存在。': 'There is no function "{name}".',
  '函数 {name} 至少需要 {count} 个参数。': '{name} needs at least {count} arguments.',
  '函数 {name} 最多接受 {count} 个参数。': '{name} takes at most {count} arguments.',
  '函数 {name} 的参数必须成组出现。': 'The arguments of {name} come in groups.',
  '数据集“{name}”不存在。': 'There is no dataset "{name}".',
  '数据集 {dataset} 中未找到字段“{field}”。': 'The dataset {dataset} has no field "{field}".',
  '引用“{reference}”不存在。': 'There is no cell "{reference}".',
  '工作表“{name}”不存在。': 'There is no sheet "{name}".',
  '本工作表的整列或整行引用按 0 计算。': 'Whole columns and rows of this sheet count as 0.',
  '“{reference}”是报表生成后的这一格，数据行数变化后内容就不同。请按名称查找，例如 {example}':
    '"{reference}" is this cell of the finished sheet, where other rows may stand by then. Look it up by its name, as {example} does',
  '“{reference}”是报表生成后的这一列，横向扩展的列数变化后内容就不同。请把要引用的列放在扩展列左侧':
    '"{reference}" is this column of the finished sheet, where another one may stand by then. Put what you refer to on the left of the columns that grow',
  '“{name}”在每一行都只是本行的值。所有行写作 {all}':
    'On each row "{name}" is the value of that row alone. All rows are {all}',
  '参数 {parameter} 需要数值字段，但“{field}”是{kind}字段。':
    '{parameter} needs numbers, but "{field}" is a field of {kind}.',
  公式无效: 'This formula is not valid',
  '替换为“{text}”': 'Replace with "{text}"',
  '当前参数：': 'now: ',
  总页数: 'Number of pages',
  当前页码: 'Page number',
  查询参数: 'Query parameters',
  ...Object.fromEntries(Object.values(functionTable).map(([, , , chinese, english]) => [chinese, english])),
});
