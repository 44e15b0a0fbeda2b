/*
 * Checks how questions in Chinese and English are understood and answered, on a sample server with
 * a fixed clock. Most tests send a question through one helper, which reads it and has it answered
 * only if it is fully understood. Expected figures are added up straight from the rows of the
 * orders, so that a mistake in the queries cannot hide in the expectation. Other tests look at the
 * words reported as unknown, since a question must not be answered while ignoring part of it. All
 * tests share the one server, including a sheet that one of them adds.
 */
import { afterAll, expect, test } from 'vitest';
import { conversationSeeds } from '../../data/agentConversations';
import { accounts } from '../../data/company';
import { salesOrders } from '../../data/tables/orders';
import { createSampleServer } from '../../server';
import { date, number, text } from '../../store/tables';
import { type FigureQuestion, figuresFor, languageOf, otherName } from '.';

/**
 * Months count from 0, so it is 15 July 2026: "last month" is June 2026, "this quarter" begins in
 * July, and "last year" is 2025. The dates and fixed figures expected below depend on this.
 */
const server = createSampleServer({ now: new Date(2026, 6, 15, 10) });
afterAll(() => server.close());

const figuresOf = (username: string) =>
  figuresFor(server, { account: accounts.find((one) => one.username === username)!, organisationId: 1 });
/**
 * Places in a row of the orders. Place 0 is the date.
 */
const [REGION, CITY, CATEGORY, PRODUCT, CUSTOMER, QUANTITY, AMOUNT] = [1, 2, 3, 4, 5, 6, 7];

/** What the orders come to, added up here without any of the server's own ways. */
function totals(by: number, month = '', [field, value] = [0, ''], figure = AMOUNT): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const row of salesOrders.rows(server.now)) {
    // The month is compared as the beginning of the date's text: "2026-06" takes a month,
    // "2026-07-15" a day, and an empty text takes everything. Field 0, the default, stands for no
    // filter.
    if (!String(row[0]).startsWith(month) || (field && row[field] !== value)) continue;
    sums[String(row[by])] = (sums[String(row[by])] ?? 0) + Number(row[figure]);
  }
  return sums;
}

/**
 * The largest figures first, cut to the count. The result is compared as an object, so the order
 * itself is not checked.
 */
const best = (sums: Record<string, number>, count: number) =>
  Object.fromEntries(
    Object.entries(sums)
      .sort(([, one], [, other]) => other - one)
      .slice(0, count),
  );
const sumOf = (sums: Record<string, number>) => Object.values(sums).reduce((sum, one) => sum + one, 0);

async function ask(message: string, username = 'demo', before?: FigureQuestion) {
  const figures = figuresOf(username);
  const question = await figures.read(message, { before });
  // Nothing is answered without a measure or with a word left over. The answer is then undefined
  // and the rows are empty, which lets tests look at the question alone.
  const isClear = question?.measures.length && question.unknown.length === 0;
  const answer = isClear ? await figures.answer(question, languageOf(message)) : undefined;
  // Takes the first two cells of each listed row as name and figure, which suits questions with
  // one dimension. In a comparison the second cell is the current period.
  return { question, answer, rows: Object.fromEntries(answer?.table?.rows.map(([key, value]) => [key, value]) ?? []) };
}

// The expected sums are functions, so they are added up inside the test and not while this table
// is built.
test.each([
  ['上个月各大区的销售额', () => totals(REGION, '2026-06')],
  ['本月各大区销售额排名', () => totals(REGION, '2026-07')],
  ['前 5 名产品', () => best(totals(PRODUCT), 5)],
  ['the 3 best customers in Shanghai in May', () => best(totals(CUSTOMER, '2026-05', [CITY, '上海']), 3)],
  ['units sold by category last month', () => totals(CATEGORY, '2026-06', undefined, QUANTITY)],
  ['华东和华南六月卖了多少', () => ({ 华东: totals(REGION, '2026-06').华东, 华南: totals(REGION, '2026-06').华南 })],
])('"%s" is answered from the orders', async (message, expected) => {
  const { rows } = await ask(message);
  // English answers name regions and products in English, while the totals use the names in the
  // rows. So only the figures are compared there. The plain sort orders them as text, which does
  // no harm as both sides are sorted alike.
  const english = languageOf(message) === 'en';
  const found = Object.values(rows).sort();
  expect(english ? found : rows).toEqual(english ? Object.values(expected()).sort() : expected());
});

test('quarters are called so', async () => {
  const keys = Object.keys((await ask('今年各季度的销售额')).rows);
  // By 15 July the third quarter has begun, so it is listed with the few days it has.
  expect(keys).toEqual(['2026-Q1', '2026-Q2', '2026-Q3']);
});

test('names of columns and values are understood and said in the language of the question', async () => {
  const { answer } = await ask("last month's sales by region");
  expect(answer?.table?.columns).toEqual(['Region', 'Revenue']);
  // The order of the names is part of the check.
  expect(answer?.table?.rows.map(([name]) => name)).toEqual(['East', 'South', 'North', 'Central', 'Southwest']);
  expect(answer?.text).toMatch(/^June 2026: /);
});

test('a question goes on from the one before, and compares', async () => {
  const first = await ask('上个月各大区的销售额');
  const next = await ask('和五月对比', 'demo', first.question);
  const [june, may] = [totals(REGION, '2026-06'), totals(REGION, '2026-05')];
  // The comparison adds columns but leaves June as the current period, so the rows are the same as
  // before.
  expect(next.rows).toEqual(june);
  // The line is checked up to the earlier figure; the change that follows is left open.
  expect(next.answer?.text).toContain(
    `| 华东 | ${june.华东!.toLocaleString('en-US')} | ${may.华东!.toLocaleString('en-US')} |`,
  );
  const asked = await ask("compare last month's sales by region with the month before");
  expect(asked.answer?.text).toContain('| Region | Revenue (June 2026) | Revenue (May 2026) | Change |');
  expect(asked.answer?.table?.columns).toEqual(['Region', 'Revenue (June 2026)', 'Revenue (May 2026)', 'Change']);
  // A filter on top of the comparison: June stays the period, and what is left adds up to
  // Shanghai's sales in June.
  const city = await ask('只看上海', 'demo', next.question);
  expect(sumOf(city.rows)).toBe(totals(CITY, '2026-06').上海);
  // The orders begin in August 2025: there is nothing to compare with, and no figure in its place.
  const year = await ask('compared with the same month last year', 'demo', first.question);
  expect(year.answer?.text).toContain('nothing to compare with in June 2025');
});

test.each([
  ['华东上个月的毛利率是多少', '2026年6月，华东大区：毛利率'],
  ['销售明细表里上个月各产品线的销售额', '2026年6月：销售额'],
  ['sales by product line last month in the sheet Sales details', 'June 2026: Revenue'],
  ['What was the gross margin in the East last month?', 'June 2026, East region: Gross margin'],
  ['what did we sell by product line last month', 'June 2026: Revenue'],
])('"%s" names a region and sales as people do', async (message, start) => {
  // The expected start becomes a pattern as it stands, so signs with a meaning in patterns would
  // have to be escaped in new rows. It ends before the figures, which are not the point here.
  expect((await ask(message)).answer?.text).toMatch(new RegExp(`^${start}`));
});

// The end is the first day that no longer belongs to the period, so the first quarter ends at
// 2026-04. "12月到2月" runs across the new year, from 2025-12 to 2026-03.
test.each([
  ['今年第一季度的销售额', '2026-01', '2026-04'],
  ['去年12月卖了多少', '2025-12', '2026-01'],
  ['sales in Q4 last year', '2025-10', '2026-01'],
  ['second quarter sales', '2026-04', '2026-07'],
  ['May sales', '2026-05', '2026-06'],
  ['12月到2月的销售额', '2025-12', '2026-03'],
  ['sales from March to May 2026', '2026-03', '2026-06'],
  ['4月和5月的销售额', '2026-04', '2026-06'],
  ['sales in May and June 2026', '2026-05', '2026-07'],
  ['上半年销售额', '2026-01', '2026-07'],
  ['any new orders in June', '2026-06', '2026-07'],
  ['compare East and South in May', '2026-05', '2026-06'],
])('"%s" asks for the time from %s to %s', async (message, start, end) => {
  const { question } = await ask(message);
  const { period, base, unknown } = question!;
  // With a time but no zone the text is read as local time. A date alone would be read as UTC and
  // would differ from the expected start in most zones.
  const [first, last] = [start, end].map((month) => new Date(`${month}-01T00:00`));
  // The base has to be undefined as well: "compare East and South in May" compares regions, not
  // times.
  expect([unknown, base, period?.start, period?.end]).toEqual([[], undefined, first, last]);
});

// The first month is the period and the second the one it is compared with. Undefined marks
// questions whose comparison is not understood: these must leave exactly one part unknown instead
// of being answered with a guess.
test.each([
  ['6月和5月的销售额对比', undefined],
  ['6月与5月对比', ['2026-06', '2026-05']],
  ['compare this month with last month', ['2026-07', '2026-06']],
  ['compare sales in June 2026 with May 2025', ['2026-06', '2025-05']],
  ['sales in May compared to the month before', ['2026-05', '2026-04']],
  ['本季度销售额同比', ['2026-07', '2025-07']],
  ['sales in June vs May 2025', undefined],
  ['compare sales in Q1 with May', undefined],
  ['sales by month compared with last year', undefined],
  ['本月比上月增长多少', ['2026-07', '2026-06']],
  ['sales growth from May to June', undefined],
])('"%s" compares %j', async (message, months) => {
  const { period, base, unknown } = (await ask(message)).question!;
  expect(unknown.length).toBe(months ? 0 : 1);
  if (months) expect([period?.start, base?.start]).toEqual(months.map((month) => new Date(`${month}-01T00:00`)));
});

// A short second question changes only what it names. "五月呢" keeps the ranking of the worst
// customers and moves it to May, and "by orders" ranks the same products by another figure. "库存呢"
// after the products below their stock limit gives the plain total again.
test.each([
  ['上个月各大区的销售额', '订单数呢？', '2026年6月：订单数 **990**。'],
  ['sales in June compared with May', 'in the East', 'June 2026, East: Revenue **160,890** (May 2026: '],
  ['sales in the East last month', 'by region', 'June 2026: Revenue **565,036**'],
  ['上个月卖得最差的5个客户', '五月呢', '2026年5月：销售额最低的是'],
  ['top 5 products last month', 'by orders', 'first by Order count'],
  ['哪些产品低于安全库存', '库存呢', '库存 **6,493**。'],
  ['上个月各大区的销售额', '成本呢', '2026年6月：成本'],
])('after "%s" the question "%s" means "%s"', async (first, next, start) => {
  const { question } = await ask(first);
  expect((await ask(next, 'demo', question)).answer?.text).toContain(start);
});

test('a comparison and its file name those, too, who have bought nothing since', async () => {
  const { answer } = await ask('compare orders by customer today with yesterday');
  const [now, before] = ['2026-07-15', '2026-07-14'].map((day) => totals(CUSTOMER, day));
  // Customers of either day count once, so the expected length is that of both days' names
  // together. The full list is checked, as the shown rows may be cut.
  expect(answer?.table?.all).toHaveLength(new Set([...Object.keys(now!), ...Object.keys(before!)]).size);
  // Someone who bought only yesterday has null for today and a fall of 100%. The sign is a true
  // minus, not a hyphen.
  expect(answer?.table?.all.at(-1)).toEqual([expect.any(String), null, expect.any(Number), '−100.0%']);
});

test.each([
  [
    '上个月华东的销售额',
    '不含上海|超过1000元|新客户|5月31日|2026-05-31|3月起|截至5月|到5月|从5月|5月底|下个月|前年|上上个月|每年5月|累计|预计|利润|平均|周末|增加|最近的|前3个月',
  ],
  [
    'sales in the East last month',
    'not|except Shanghai|over 1000|of new customers|on 31 May|since March|by May|to May|at the end of May|next month|last May|every May|the month before last|per order|running|expected|profit|average|on Mondays|why|than in May|so far',
  ],
])('"%s" is not answered as if more had not been said', async (message, words) => {
  // Each addition is tried before and after the question, as its place may change how it is read.
  const said = words.split('|').flatMap((more) => [`${message} ${more}`, `${more} ${message}`]);
  const figures = figuresOf('demo');
  // Collects the texts that left nothing unknown, so a failure lists exactly those. A question
  // that is not read at all counts as one of them. The sheet is fixed, so that no other sheet can
  // explain the added words.
  const answered = await Promise.all(
    said.map(async (text) => ((await figures.read(text, { sheets: [salesOrders.id] }))?.unknown.length ? [] : text)),
  );
  expect(answered.flat()).toEqual([]);
});

// Where a phrase has several readings, it is reported as unknown and none is chosen. Often that is
// the whole phrase, but in "top 10% customers" only "10%".
test.each([
  ['最好的客户和产品', '最好的客户和产品'],
  ['the best product in each region', 'the best product in each region'],
  ['sales by product category', 'sales by product category'],
  ['sales in the East and in Beijing', 'sales in the East and in Beijing'],
  ['share of the East in sales', 'share of the East in sales'],
  ['上个月卖了多少办公椅', '多少'],
  ['how many products did we sell', 'how many products did we sell'],
  ['过去一年的销售额', '过去一年的销售额'],
  ['top 10% customers', '10%'],
])('"%s" may mean several things', async (message, word) => {
  const question = await figuresOf('demo').read(message, { sheets: [salesOrders.id] });
  expect(question?.unknown).toEqual([word]);
});

test.each(['各大区毛利率', '上个月毛利率最高的大区'])('who may not see costs is told so: "%s"', async (message) => {
  // The whole text is compared, so neither a figure nor a note may slip in beside the refusal.
  expect((await ask(message, 'visitor')).answer?.text).toBe('您没有查看“毛利率”的权限。');
});

test('stored conversations tell what the data sheets say, in both languages', async () => {
  // Questions stored without an answer. Each is asked as written and under its other name, so a
  // new one needs an entry that otherName finds, and both must lead to a table.
  const open = conversationSeeds.flatMap(({ turns }) => turns.filter(({ answer }) => answer === undefined));
  for (const text of open.flatMap(({ question }) => [question, otherName(question)!])) {
    const { question, answer } = await ask(text);
    expect([text, question?.unknown, answer?.table?.rows.length]).toEqual([text, [], expect.any(Number)]);
  }
  const [first] = server.areas.agentService.conversations.values();
  await first?.addFigures?.(figuresOf('demo'));
  // Once the figures are added, the conversation's second message must hold the total of June.
  expect(first?.messages[1]?.content).toContain(sumOf(totals(REGION, '2026-06')).toLocaleString('en-US'));
});

// A sheet named in the question goes before the one its words would lead to: "各客户的金额" goes to
// 销售订单, but with "订单表里" in front it goes to 订单. Only the sheet and the unknown words are checked,
// so a question without a figure will do.
test.each([
  ['订单表里各客户的金额', '订单'],
  ['amount by customer in the sheet orders', 'orders'],
  ['各客户的金额', '销售订单'],
  ['top 3 months by sales', '销售订单'],
  ['how many employees do we have', '部门'],
  ['compare East with South', '销售订单'],
])('"%s" asks the sheet "%s"', async (text, name) => {
  const { question } = await ask(text);
  expect([question?.sheet.name, question?.unknown]).toEqual([name, []]);
});

test('customers may be called May, or Total', async () => {
  // Powers of ten show which rows were added up. Apple in May is 100; all customers in May would
  // give 111, and Apple in both months 300.
  const rows = ['May', 'Total', 'Apple'].flatMap((name, place) => [
    ['2026-05-01', name, 10 ** place],
    ['2026-06-01', name, 2 * 10 ** place],
  ]);
  const columns = [date('Day'), text('Client'), number('Sales')];
  // The sheet stays in the shared server for the tests that follow.
  server.store.add({ id: 990, name: 'Clients', folder: '销售', columns, rows: () => rows });
  const { answer } = await ask('total sales to Apple in May in the sheet Clients');
  expect(answer?.text).toMatch(/^May 2026, Apple: Sales \*\*100\*\*/);
});

test('everybody gets the figures of what he may see', async () => {
  // The same question as below, but this account sees the rows of one region only, so the others
  // are absent and not zero.
  expect((await ask('各大区的销售额', 'wangfang')).rows).toEqual({ 华东: totals(REGION).华东 });
  expect((await ask('各大区的销售额', 'demo')).rows).toEqual(totals(REGION));
});

// The usual figure must not stand in for one that no sheet has: asking for profit has to report
// the word, not give the revenue.
test.each([
  ['上个月的利润', ['利润']],
  ['sales of spaceships last month', ['spaceships']],
  ["last month's profit by region", ['profit']],
  ['how much did we spend last month', ['spend']],
  ['how much does a printer cost', ['how much does a printer cost']],
])('"%s" asks for what no sheet has', async (message, unknown) => {
  expect((await ask(message)).question?.unknown).toEqual(unknown);
});

test.each(['zh', 'en'] as const)('what an agent says that one can ask is answered, in "%s"', async (language) => {
  const figures = figuresOf('demo');
  // Undefined in the loop below stands for a description without a given sheet; its example is
  // then read without being tied to one either.
  const sheets = server.areas.dataAssets.of(1, accounts[0]!).slice(0, 12);
  for (const sheet of [undefined, ...sheets]) {
    // Takes the last quoted part at the end of the description, with or without a full stop after
    // the quote. If the wording there changes, the example comes out empty and the test fails.
    const [, example = ''] = /“([^“”]+)”\.?。?$/.exec(figures.describe(language, sheet)) ?? [];
    const question = await figures.read(example, { sheets: sheet && [sheet.id] });
    // The example is part of both sides only to show up in a failure. It must name exactly one
    // measure and leave nothing unknown.
    expect([example, question?.measures.length, question?.unknown]).toEqual([example, 1, []]);
  }
});
