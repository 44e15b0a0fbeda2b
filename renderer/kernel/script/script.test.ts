/*
 * Compiles short texts as an author would write them, runs them on a few shared values and
 * compares what comes back. The first tables cover plain expressions and reckoning with missing,
 * written and listed amounts; then come whole scripts, refused texts, mistakes with their lines
 * and the limits on work. The last tests look at the border to the page: what an expression gives
 * out and what a script may change. The values are shared by reference between tests, so one that
 * altered them would disturb those that follow.
 */
import { expect, test, vi } from 'vitest';
import { compileExpression, compileScript, compileSum, type Names } from './compile';
import { make, ScriptHandle } from './members';

/**
 * The test of refused texts repeats this content in full, so a change here has to be made there as
 * well.
 */
const values = {
  name: '差旅',
  rows: [
    { price: 3, count: 2 },
    { price: 1, count: 5 },
  ],
  day: 'Mon',
  none: null,
};
/**
 * later answers with a promise, which the test of late work needs; SUM answers at once.
 */
const names: Names = {
  $deps: values,
  $fn: { SUM: (list: number[]) => list.reduce((sum, one) => sum + one, 0), later: async () => [3, 1] },
};

// Small numbers that can be followed by hand: price times count gives 3 * 2 = 6 and 1 * 5 = 5,
// together 11. The sort needs its function, as 10 would come before 3 in the order of texts.
test.each<[string, unknown]>([
  ["$deps.day === 'Mon' ? true : false", true],
  ["String($deps.name).indexOf('旅') >= 0 && !!$deps.day", true],
  ['$deps.rows[1].price * -2 + 7 % 4', 1],
  ["$deps.rows.map(row => row.price * row.count).join('+')", '6+5'],
  ['$fn.SUM($deps.rows.map((row) => { const all = row.price * row.count; return all; }))', 11],
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the script's own
  ['`${$deps.name}：${$deps.rows.length}条`', '差旅：2条'],
  ['$deps.none?.price.value ?? "无"', '无'],
  ['{ ...$deps.rows[0], total: 6 }', { price: 3, count: 2, total: 6 }],
  ['[3, 1, 10].sort((one, other) => one - other)', [1, 3, 10]],
  ["$deps.name.toString === undefined || '1' == 1", true],
])('%s', (text, result) => {
  expect(compileExpression(text)(names)).toEqual(result);
});

/**
 * prices and counts are columns of two rows and are computed row by row: 120 * 2 = 240, and the
 * missing price times 1 gives 0.
 */
const sums = {
  ...{ price: 100, discount: null, empty: undefined, typed: '', rate: 3, prices: [120, null], counts: [2, 1] },
  ...{ share: '35%', pasted: '1,250', week: '2026-9', start: '08:30:00', day: '2026-05-06', month: 5 },
};

// Beside the share of 35%, a plain 9 means 9% and 0.3 means 30%, so the share is greater than
// both. Weeks compare by year * 100 + number: 202609 comes before 202610, although "9" comes after
// "1" as text.
test.each<[string, unknown]>([
  ['price + discount + empty', 100], // an amount that is still missing
  ['price - discount', 100],
  ['discount * rate', 0],
  ['discount + empty', undefined],
  ['-empty', undefined],
  ['1.1 + 2.2', 3.3],
  ['1.1 + 2.2 > 3.3', false],
  ['0.3 - 0.1 - 0.2', 0],
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the script's own
  ['`第${empty}期` + discount + "张" + empty', '第期张'],
  ['String(empty).indexOf("e") >= 0', false],
  ['discount < 18 || empty >= 0 || typed <= 5', false],
  ['"2026-03-31 18:00" <= "2026-03-31" && !("2026-03-31 18:00" > "2026-03-31")', true],
  ['"2026-04-01 00:00" <= "2026-03-31"', false],
  ['prices > 100', true], // in any row
  ['prices > 200', false],
  ['prices == 120 && prices === 120 && !(prices !== 120)', true],
  ['prices == null || prices === null', false], // the column is there, and only one of its values is missing
  ['"2026-03-31 18:00" === "2026-03-31"', true],
  ['0.3 % 0.1', 0],
  ['[price * share, price + share, share + share]', [35, 100.35, 0.7]],
  ['"八折后" + share', '八折后35%'],
  ['[share + empty, discount + pasted]', ['35%', '1,250']],
  ['(discount + pasted).toFixed(2)', '1250.00'],
  ['"0" + month', '05'], // digits are put together
  ['price + pasted - pasted', 100],
  [
    '[share > "9%", share > 9, share > 0.3, share === "35", share === 35, share >= "100%"]',
    [true, true, true, true, true, false],
  ],
  [
    '[week < "2026-10", start > "8:30", start === "08:30", day < "2026/10/1", "9" < "35"]',
    [true, false, true, true, true],
  ],
  ['[day === "2026-05", "2026-1" === "2026-01", "1.0" === "1"]', [false, false, false]], // codes that look alike
  [
    '[prices * counts, counts - 1]',
    [
      [240, 0],
      [1, 0],
    ],
  ],
  ['"各行：" + counts', '各行：2,1'],
  ['prices * counts', undefined], // a single value is due
  ['[7] * 2', 14],
])('%s computes as people reckon', (text, result) => {
  expect(compileExpression(text)(sums)).toEqual(result);
});

test('where a number is due, texts that stand for one are added', () => {
  // The extra is plain digits in a text: a sum adds it to 70, an expression puts it behind 60 as
  // "6010". The note stands for no number, so even a sum can only append it.
  const chosen = { base: 60, extra: '10', note: '分' };
  expect([compileSum('base + extra')(chosen), compileExpression('base + extra')(chosen)]).toEqual([70, '6010']);
  expect(compileSum('base + extra + note')(chosen)).toBe('70分');
});

test('a script declares, branches, loops and returns', () => {
  // limit(2) gives 1, so the price 3 is dear, while the price 1 is not and adds its count of 5.
  // limit is declared after the return and must still be callable above it.
  const script = compileScript(`
    const dear = [];
    let sum = 0;
    for (const row of $deps.rows) {
      if (row.price > limit(2)) dear.push(row.price); else sum += row.count;
    }
    return { dear, sum };
    function limit(value) { return value - 1; }`);
  expect(script(names)).toEqual({ dear: [3], sum: 5 });
});

// What somebody would try who wants the page, the login or the values of the form.
test.each([
  'constructor',
  'window',
  'globalThis.fetch("/")',
  'document.cookie',
  'this',
  'new Date()',
  'import("x")',
  'eval("1")',
  '"".constructor',
  '""["con" + "structor"]',
  '$deps[["__proto__"]]',
  '({}).constructor.constructor("return 1")()',
  '(() => 1).call(1)',
  '$fn.SUM.constructor("return 1")()',
  '[].map.call',
  '{ __proto__: $deps }',
  '{ ["constructor"]: 1 }.x',
  '/a/.exec("a")',
  'async () => 1',
  'typeof $deps',
  '$deps.name = 1',
  '$deps.rows.push(1)',
  '$deps.rows[0].price = 0',
  '1)(2',
  '1); (2',
])('refuses %s', (text) => {
  // A text may fail when it is compiled or only when it runs; both count, so both happen inside
  // this function.
  expect(() => {
    const value = compileExpression(text)(names);
    // Reading something that isn't there may give undefined without an error. That is a refusal
    // too, so it is turned into one.
    if (value === undefined) throw new Error('nothing');
  }).toThrow();
  // Written out in full, because the shared object would equal itself even after a change.
  expect(values).toEqual({
    name: '差旅',
    rows: [
      { price: 3, count: 2 },
      { price: 1, count: 5 },
    ],
    day: 'Mon',
    none: null,
  });
});

test('a mistake is told with its line', () => {
  // The first line of each text is fine, so a count that starts anew or stops early would show.
  expect(() => compileScript('const a = 1;\nconst b = new Date();')).toThrow('Line 2');
  expect(() => compileExpression('$deps.\n a + new B()')).toThrow('Line 2');
});

/**
 * Two loops of 2000 turns each make 4 million comparisons, far more than the 100,000 steps of a
 * run. What is passed as more runs after each comparison.
 */
const compare = (more = '') =>
  `for (const _ of "x".repeat(2000)) for (const _ of "x".repeat(2000)) { one === other; ${more} }`;

// Sixty rounds of [all, all] make a list of only two entries that would have 2^60 values when
// written out, so lengths alone don't stop it. The impossible lengths must not add steps to the
// budget, or the loops after them would run on.
test.each([
  ['endless loops', 'const all = [1]; for (const one of all) all.push(one);'],
  ['endless calls', 'const again = () => again(); again();'],
  ['long texts', "let text = 'ab'; const more = () => { text = text + text; more(); }; more();"],
  ['texts of nested lists', 'let all = ["x"]; for (const _ of "x".repeat(60)) all = [all, all]; return String(all);'],
  [
    'repeated work on long lists',
    `const all = "x".repeat(90000).split(""); for (const one of all) { all.indexOf("y"); round(); }`,
  ],
  ['long paddings', "return 'x'.padStart(1e9).length;"],
  ['what began with an impossible length', `const one = "a".repeat("x"), other = "a".padStart(-1e12); ${compare()}`],
  [
    'comparisons of long texts',
    `const one = "x".repeat(9e5) + "a", other = "x".repeat(9e5) + "b"; ${compare('round();')}`,
  ],
  ['searches for what almost fits', 'return "a".repeat(9e5).lastIndexOf("a".repeat(4e5) + "b" + "a".repeat(9));'],
  ['results of nested lists', 'let all = [1]; for (const _ of "x".repeat(60)) all = [all, all]; return all;'],
])('ends %s soon', (_name, text) => {
  // New for each row, so the calls of one script don't count for the next.
  const round = vi.fn();
  // Endless calls may fill the platform's stack before the steps run out; either end will do.
  expect(() => compileScript(text)({ round })).toThrow(/^The script |call stack/);
  // An error alone could come after much work. The count shows how many costly rounds ran before
  // it; scripts without round pass here with 0.
  expect(round.mock.calls.length).toBeLessThan(100);
});

test('work that ends later goes on with what the script has left', async () => {
  const seen: unknown[] = [];
  // Each round starts from a finished promise, outside the call that began it. With a new budget
  // per round this would never end.
  const again = compileScript('const next = () => $fn.later().then(next); next().catch(note);');
  again({ ...names, note: ({ message }: Error) => seen.push(message) });
  // The call above returns before the steps are used up, so the message is waited for. It has to
  // arrive exactly once.
  await expect.poll(() => seen).toEqual(['The script takes too long']);
});

// The page would hand a function parts of its own, such as those that it draws.
test('an expression gives data to the page, and no functions', () => {
  const give = (text: string) => compileExpression(text)(names);
  expect([give('(menu) => menu'), give('$fn.SUM'), give('"a".trim')]).toEqual([undefined, undefined, undefined]);
  // toEqual treats an undefined entry like a missing one, so draw may stay behind as a key without
  // a value.
  expect(give('{ draw: (menu) => menu, rows: [{ draw: $fn.SUM, a: 1 }] }')).toEqual({ rows: [{ a: 1 }] });
  // toBe asks for the same object: what the page gave comes back uncopied.
  expect(give('$deps.rows')).toBe(values.rows);
});

test('a script changes only what is its own and what offers itself', () => {
  const written: unknown[] = [];
  class Handle extends ScriptHandle {
    /**
     * Answers with the key and a question mark, so title + 1 becomes "title?1" and shows that the
     * read went through the handle.
     */
    read = (key: string) => `${key}?`;
    write = (key: string, value: unknown) => written.push([key, value]);
  }
  const script = compileScript('$self.visible = $self.title + 1; mine.count += 1; return mine;');
  // Without make, the record would count as the page's, and raising count would throw.
  expect(script({ $self: new Handle(), mine: make({ count: 1 }) })).toEqual({ count: 2 });
  expect(written).toEqual([['visible', 'title?1']]);
});
