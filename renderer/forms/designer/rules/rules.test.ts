/*
 * Checks the rule modules mainly by round trips: linkage rules and formulas are built into
 * reactions, parsed or cut back into what they came from, and linkage templates are also run
 * through evaluateTemplate. Writer, reader and runtime therefore have to agree, not just each
 * match a fixed text. The schema and its field options are shared and only read. The last test
 * covers how a built reaction is merged into a handwritten one and taken out again.
 */
import { expect, test } from 'vitest';
import type { FormField, FormSchema, ReactionRule } from '../../../contracts/form';
import { evaluateTemplate } from '../../render/reactions/templates';
import { collectFieldOptions, withDependencyNames } from './fields';
import {
  buildFormulaReaction,
  completeFormula,
  fieldToken,
  printFormula,
  readFormula,
  tokenizeFormula,
  tokensOfTyping,
} from './formula';
import {
  buildLinkageReaction,
  LINKAGE_EFFECTS,
  LINKAGE_OPERATORS,
  type LinkageCondition,
  type LinkageEffect,
  type LinkageRule,
  parseLinkageReaction,
  takesOperand,
} from './linkage';
import { mergeReactions, removeBuiltReaction } from './merge';

/**
 * Two groups hold a field named 金额, so their dependency names clash. The blank in "unit price"
 * cannot stand in a name used as $deps.name. Both orders and kinds are arrays of objects, but only
 * the columns of orders become options.
 */
const schema: FormSchema = {
  properties: {
    age: { type: 'number', title: '年龄' },
    code: { type: 'string' },
    trip: { type: 'object', title: '差旅', properties: { 金额: { type: 'number', title: '金额' } } },
    hotel: { type: 'object', title: '住宿', properties: { 金额: { type: 'number', title: '金额' } } },
    orders: { type: 'array', items: { type: 'object', properties: { 'unit price': { type: 'number' } } } },
    kinds: { type: 'array', widget: 'checkboxes', items: { type: 'object', properties: { no: {} } } },
  },
};
const fields = collectFieldOptions(schema);
const stateOf = (rule: ReactionRule | undefined) => rule?.fulfill?.state;

test('all fields but the edited one can be read, each under a name of its own', () => {
  // The edited hotel.金额 is missing here while its group hotel stays. A field without a title is
  // labelled by its path alone.
  expect(collectFieldOptions(schema, 'hotel.金额').map(({ label }) => label)).toEqual([
    ...[
      '年龄 (age)',
      'code',
      '差旅 (trip)',
      '金额 (trip.金额)',
      '住宿 (hotel)',
      'orders',
      'orders[].unit price',
      'kinds',
    ],
  ]);
  // A dependency that a rule already has keeps its name, so hotel.金额 stays 金额 and trip.金额 has to
  // become 金额2, although it comes first in the schema. Otherwise templates already written with
  // that name would read another field.
  const known = [{ source: 'hotel.金额', property: 'value' as const, name: '金额' }];
  const names = withDependencyNames(fields, known).map(({ value, depName }) => [value, depName]);
  expect(names).toContainEqual(['hotel.金额', '金额']);
  expect(names).toContainEqual(['trip.金额', '金额2']);
  expect(names).toContainEqual(['orders[].unit price', 'unit_price']);
});

// The operand of the number field age is written bare, that of the text field code in quotes, so
// 007 keeps its zeros. "hide" swaps the two results and leaves the condition as it is. For
// notEmpty a 0 counts as filled.
test.each<[string, LinkageEffect, LinkageCondition[], string]>([
  ['a number', 'show', [{ source: 'age', operator: 'gt', operand: '18' }], '{{ $deps.age > 18 ? true : false }}'],
  [
    'a text that looks like one',
    'hide',
    [{ source: 'code', operator: 'eq', operand: '007' }],
    "{{ $deps.code === '007' ? false : true }}",
  ],
  ['no operand', 'show', [{ source: 'age', operator: 'eq' }], "{{ $deps.age === '' ? true : false }}"],
  [
    'several',
    'required',
    [
      { source: 'age', operator: 'notEmpty' },
      { source: 'code', operator: 'eq', operand: "it's \\" },
    ],
    "{{ ((!!$deps.age || $deps.age === 0) && $deps.code === 'it\\'s \\\\') ? true : false }}",
  ],
  [
    'fields of one name',
    'disabled',
    [
      { source: 'trip.金额', operator: 'gt', operand: '1' },
      { source: 'hotel.金额', operator: 'gt', operand: '2', negate: true },
    ],
    '{{ ($deps["金额"] > 1 && !($deps["金额2"] > 2)) ? true : false }}',
  ],
])('a rule with %s is written as a template', (_name, effect, conditions, template) => {
  // One effect must fill exactly one state entry; a second entry would make this list longer and
  // fail.
  const rule = buildLinkageReaction([{ conditions, conditionLogic: 'and', effect }], { fields });
  expect(Object.values(stateOf(rule) ?? {})).toEqual([template]);
});

/** The same sequence in every run. */
function randomly(seed: number) {
  // Each step keeps the state below 2147483648, so the quotient is at least 0 and below 1. From
  // seed 42 the first state is 1250496027, about 0.582; picking from three entries gives
  // floor(1.747) = 1, the second one.
  let state = seed;
  const next = () => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return state / 2147483648;
  };
  // The index stays within the list, but an empty list would give undefined in spite of the
  // assertion.
  return <Entry>(list: readonly Entry[]): Entry => list[Math.floor(next() * list.length)]!;
}

/**
 * Texts that are hard to quote or to read back: quotes, a trailing backslash, a line break,
 * operators, and one that looks like the end of a template. The numbers are texts too.
 */
const OPERANDS = [
  '0',
  '12',
  '-3.5',
  '007',
  ' ',
  '',
  'abc',
  "a'b",
  'x\\',
  '(1 && 2) || "3"',
  '? true : false }}',
  '其他\n',
];

/** What a condition says, in plain words. */
function holds({ operator, operand = '', negate }: LinkageCondition, value: unknown): boolean {
  const isEmpty = !value && value !== 0;
  // Without this, '' >= '' would be true, while gte and lte must fail as soon as either side is
  // empty.
  const isComparable = value !== '' && operand !== ''; // nothing is neither more nor less than anything
  const meaning: Record<LinkageCondition['operator'], () => boolean> = {
    eq: () => value === operand,
    ne: () => value !== operand,
    // Compared as text, since the random test declares both fields as strings: '12' is more than
    // '007' because '1' comes after '0'.
    gt: () => isComparable && String(value) > operand,
    lt: () => isComparable && String(value) < operand,
    gte: () => isComparable && String(value) >= operand,
    lte: () => isComparable && String(value) <= operand,
    // An empty operand is contained in every text, so this is true even for an empty value.
    contains: () => String(value).includes(operand),
    empty: () => isEmpty,
    notEmpty: () => !isEmpty,
    // The text '0' is true here, being a string that is not empty.
    true: () => Boolean(value),
    false: () => !value,
  };
  // A missing negate counts as false and leaves the meaning unchanged. With negate, a comparison
  // against an empty text becomes true.
  return meaning[operator]() !== Boolean(negate);
}

test('random rules come back as they were, and the form takes them as they were meant', () => {
  const pick = randomly(42);
  for (let count = 0; count < 500; count += 1) {
    // The check at the end expects true whenever the conditions hold. An effect written the other
    // way round, as "hide" is with "? false : true", would fail it.
    const effects = (Object.keys(LINKAGE_EFFECTS) as LinkageEffect[]).filter((effect) => LINKAGE_EFFECTS[effect].value);
    const rules = effects.slice(0, pick([1, 2, 4])).map((effect): LinkageRule => {
      const conditions = Array.from({ length: pick([1, 2, 3]) }, (): LinkageCondition => {
        const operator = pick(LINKAGE_OPERATORS);
        const operand = takesOperand(operator) ? { operand: pick(OPERANDS) } : {};
        return { source: pick(['code', 'other.code']), operator, ...operand, negate: pick([true, false]) };
      });
      // A single condition has nothing to join, so its template could not tell "or" from "and"
      // when read back.
      return { conditions, conditionLogic: conditions.length > 1 ? pick(['and', 'or']) : 'and', effect };
    });
    // Both paths end in code, so the two dependencies need different names whenever a reaction
    // uses both.
    const types = ['code', 'other.code'].map((value) => ({ value, label: value, type: 'string' }));
    const reaction = buildLinkageReaction(rules, { fields: types });
    expect(parseLinkageReaction(reaction)).toEqual(rules);
    const values: Record<string, string> = { code: pick(OPERANDS), 'other.code': pick(OPERANDS) };
    // Values are kept by source, templates read them by name; the reaction's own dependencies
    // translate one into the other.
    const $deps = Object.fromEntries(reaction?.dependencies?.map(({ source, name }) => [name, values[source]]) ?? []);
    for (const { conditions, conditionLogic, effect } of rules) {
      const template = stateOf(reaction)?.[LINKAGE_EFFECTS[effect!].key];
      const each = conditions.map((condition) => holds(condition, values[condition.source!]));
      const isTrue = conditionLogic === 'or' ? each.some(Boolean) : each.every(Boolean);
      // The template stands on both sides only so that a failure shows it next to the wrong
      // result.
      expect([template, evaluateTemplate(template, {}, [], { $deps })]).toEqual([template, isTrue]);
    }
  }
});

test('what was written by hand in another form is left out', () => {
  const dependencies = [{ source: 'a', property: 'value' as const, name: 'a' }];
  // Only the first entry is read, despite its tight spacing and bracketed name. The others use
  // formData, hold a plain boolean, or set title.
  const state = {
    visible: '{{ $deps["a"]>=1 ? true:false }}',
    disabled: '{{ formData.x ? true : false }}',
    readOnly: true,
    title: '{{ $deps.a ? true : false }}',
  };
  expect(parseLinkageReaction({ dependencies, fulfill: { state } })).toMatchObject([
    { effect: 'show', conditions: [{ source: 'a', operator: 'gte', operand: '1' }] },
  ]);
  // Without the dependencies nothing says which field $deps["a"] stands for, so the first entry is
  // dropped as well.
  expect(parseLinkageReaction({ fulfill: { state } })).toEqual([]);
});

test('a formula is put together from pieces, and cut into the same again', () => {
  // With no known names the schema order decides: trip.金额 gets 金额 and hotel.金额 gets 金额2, the
  // reverse of the first test.
  const named = withDependencyNames(fields);
  const field = (value: string) => fieldToken(named.find((one) => one.value === value)!);
  const typed = (text: string) => tokensOfTyping(text, ['SUM', 'IF']);
  // Small letters, the signs ≥ and ×, an apostrophe and a backslash all have to survive printing
  // and cutting.
  const tokens = [
    ...typed('if('),
    field('trip.金额'),
    ...typed('≥ 2.5'),
    ...typed(','),
    ...typed('sum('),
    field('hotel.金额'),
    ...typed('× 2), it\'s "\\"'),
    ...typed(')'),
  ];
  const text = printFormula(tokens)!;
  // Labels are not compared, because no field titles are passed to the tokenizer here.
  expect(tokenizeFormula(text).map(({ type, value }) => [type, value])).toEqual(
    tokens.map(({ type, value }) => [type, value]),
  );
  expect(buildFormulaReaction(tokens, named)).toEqual({
    dependencies: [
      { source: 'trip.金额', property: 'value', name: '金额' },
      { source: 'hotel.金额', property: 'value', name: '金额2' },
    ],
    fulfill: { state: { value: text } },
  });
  expect(tokenizeFormula('{{ $deps.price * 2 + "x" }}', { price: '单价' }).map(({ label }) => label)).toEqual([
    ...['单价', '×', '2', '+'],
  ]);
  // No pieces give no reaction at all, rather than one that sets an empty value.
  expect([tokenizeFormula('{{ }}'), buildFormulaReaction([], named)]).toEqual([[], undefined]);
});

// The longer title 单价（含税） wins over 单价, a word that merely begins with a title is not split, and a
// title in quotes stays text.
test.each([
  ['单价*数量', '单价 × 数量'],
  ['sum(单价, 单价（含税） * 2) > 2024', 'SUM( 单价 , 单价（含税） × 2 ) > 2024'],
  ["单价合计 & '单价'", "'单价合计 & '单价''"],
  ["IF(数量 = 1, '单价', 数量)", "IF( 数量 = 1 , '单价' , 数量 )"],
  ['', ''],
])('typing %s gives the pieces %s', (text, labels) => {
  // The labels carry the path in brackets, yet typing the bare title has to find the field.
  const options = ['单价', '单价（含税）', '数量', '2024'].map((title, place) => ({
    ...{ label: `${title} (f${place})`, value: `f${place}`, type: 'number' },
  }));
  const tokens = tokensOfTyping(text, ['SUM', 'IF'], withDependencyNames(options));
  expect(tokens.map(({ label }) => label).join(' ')).toBe(labels);
});

test.each([
  '{{ $deps.days > 3 ? "long" : formData.trip.kind }}',
  "{{ $deps['days'] % 7 + items[0].qty * .5 ?? 'a b' }}",
  '{{ $deps.金额.filter((one) => one?.x !== null).length }}',
])('%s, written by hand, comes out of the editor with the same meaning', (text) => {
  const tokens = readFormula(text);
  // Brings $deps.days and $deps['days'] to one spelling and drops blanks, as the editor may change
  // both without changing the meaning.
  const same = (formula: string) =>
    formula.replace(/\$deps(?:\.([\p{L}\w]+)|\[["'](.+?)["']\])/gu, '$$deps.$1$2').replace(/\s/g, '');
  expect(same(printFormula(tokens)!)).toBe(same(text));
  // Even without known fields the name read from the text stays a dependency. The list must have
  // exactly one entry.
  expect(buildFormulaReaction(tokens, [])?.dependencies).toMatchObject([
    { name: text.includes('金额') ? '金额' : 'days' },
  ]);
});

// The operand is text even where the choices are numbers, so '1' must match 1. For arrays
// "contains" means a whole entry: 选项10 does not contain 选项1.
test.each<
  [field: FormField, operator: LinkageCondition['operator'], operand: string | undefined, yes: unknown, no: unknown]
>([
  [{ type: 'string', enum: [1, 2] }, 'eq', '1', 1, 2],
  [{ type: 'boolean' }, 'eq', 'true', true, false],
  [{ type: 'array', enum: ['选项1', '选项10'] }, 'contains', '选项1', ['选项2', '选项1'], ['选项10']],
  [{ type: 'array', enum: [1, 10] }, 'contains', '1', [1], [10]],
  [{ type: 'array' }, 'empty', undefined, [], ['a']],
  [{ type: 'array' }, 'notEmpty', undefined, [{}], undefined],
])('of %o a rule with "%s" %s is true and false where it should be', (field, operator, operand, yes, no) => {
  // negate is spelled out because toEqual tells false from a missing entry, and the parsed rule
  // has to equal this one.
  const condition: LinkageCondition = { source: 'f', operator, ...(operand && { operand }), negate: false };
  const rules: LinkageRule[] = [{ conditions: [condition], conditionLogic: 'and', effect: 'show' }];
  const reaction = buildLinkageReaction(rules, { fields: collectFieldOptions({ properties: { f: field } }) });
  const shows = (f: unknown) => evaluateTemplate(stateOf(reaction)?.visible, {}, [], { $deps: { f } });
  expect([shows(yes), shows(no)]).toEqual([true, false]);
  expect(parseLinkageReaction(reaction)).toEqual(rules);
});

test('a rule names choices that follow from another field, and finds their values', () => {
  // The choices depend on region, so the labels of both branches are offered, and the field's own
  // enum is not.
  const dataSource =
    "{{ $deps.region === 'east' ? [{ label: '上海', value: 'sh' }] : [{ label: '广州', value: 'gz' }] }}";
  const city: FormField = {
    ...{ type: 'string', widget: 'select', enum: ['选项1'] },
    reactions: {
      dependencies: [{ source: 'region', property: 'value', name: 'region' }],
      fulfill: { state: { dataSource } },
    },
  };
  const options = collectFieldOptions({ properties: { region: { type: 'string', enum: ['east', 'south'] }, city } });
  expect(options[1]?.choices?.map(({ label }) => label)).toEqual(['上海', '广州']);
  // The operand is the label 广州, but the template has to match the stored value gz.
  const conditions: LinkageCondition[] = [{ source: 'city', operator: 'eq', operand: '广州' }];
  const reaction = buildLinkageReaction([{ conditions, conditionLogic: 'and', effect: 'show' }], { fields: options });
  expect(evaluateTemplate(stateOf(reaction)?.visible, {}, [], { $deps: { city: 'gz' } })).toBe(true);
});

// Missing closing brackets are added, one for each still open: ROUND with a closed SUM inside
// needs one. A bracket within quotes does not count. A dangling operator, a surplus bracket or two
// neighbouring values cannot be completed.
test.each([
  ['$fn.SUM( $deps.amount', '{{ $fn.SUM( $deps.amount ) }}'],
  ['$fn.ROUND( $fn.SUM( $deps.amount ) , 2', '{{ $fn.ROUND( $fn.SUM( $deps.amount ) , 2 ) }}'],
  ["lines[].price + '('", "{{ lines[].price + '(' }}"],
  ['$deps.amount *', undefined],
  ['$deps.amount )', undefined],
  ['$deps.amount $deps.price', undefined],
])('the formula %s becomes %s', (text, expected) => {
  const tokens = completeFormula(readFormula(text));
  expect(tokens && printFormula(tokens)).toBe(expected);
});

test('an editor takes out what it had put in, and nothing else', () => {
  const dependencies = [{ source: 'a', property: 'value' as const, name: 'a' }];
  const built = { dependencies, fulfill: { state: { value: '{{ 1 }}', title: 'old' } } };
  const byHand = { fulfill: { state: { visible: false }, run: 'x' }, otherwise: { run: 'y' } };
  const merged = mergeReactions(byHand, built);
  // The built entries join the state; run and otherwise stay, since the built rule has neither.
  expect(merged).toEqual({
    dependencies,
    fulfill: { state: { visible: false, value: '{{ 1 }}', title: 'old' }, run: 'x' },
    otherwise: { run: 'y' },
  });
  // A second merge finds the same source and name already there and adds no further dependency.
  expect(mergeReactions(merged, built)?.dependencies).toHaveLength(1);
  // Only title differs from what was built, so removal drops value and keeps title. The
  // dependencies stay, as removal only filters the state.
  const changed = { ...merged, fulfill: { ...merged?.fulfill, state: { ...merged?.fulfill?.state, title: 'new' } } };
  expect(removeBuiltReaction(changed, built)).toEqual({
    ...byHand,
    dependencies,
    fulfill: { state: { visible: false, title: 'new' }, run: 'x' },
  });
  // Once its state is empty, a rule without run or otherwise is dropped whole, dependencies
  // included.
  expect(removeBuiltReaction(built, built)).toBeUndefined();
});
