import { afterAll, expect, test } from 'vitest';
import { conversationSeeds } from '../../data/agentConversations';
import { accounts } from '../../data/company';
import { salesOrders } from '../../data/tables/orders';
import { createSampleServer } from '../../server';
import { type FigureQuestion, figuresFor, languageOf, otherName } from '.';

const server = createSampleServer({ now: new Date(2026, 6, 15, 10) });
afterAll(() => server.close());

const figuresOf = (username: string) =>
  figuresFor(server, { account: accounts.find((one) => one.username === username)!, organisationId: 1 });
const [REGION, CITY, CATEGORY, PRODUCT, CUSTOMER, QUANTITY, AMOUNT] = [1, 2, 3, 4, 5, 6, 7];

/** What the orders come to, added up here without any of the server's own ways. */
function totals(by: number, month = '', [field, value] = [0, ''], figure = AMOUNT): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const row of salesOrders.rows(server.now)) {
    if (!String(row[0]).startsWith(month) || (field && row[field] !== value)) continue;
    sums[String(row[by])] = (sums[String(row[by])] ?? 0) + Number(row[figure]);
  }
  return sums;
}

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
  const isClear = question?.measures.length && question.unknown.length === 0;
  const answer = isClear ? await figures.answer(question, languageOf(message)) : undefined;
  return { question, answer, rows: Object.fromEntries(answer?.table?.rows.map(([key, value]) => [key, value]) ?? []) };
}

test.each([
  ['上个月各大区的销售额', () => totals(REGION, '2026-06')],
  ['本月各大区销售额排名', () => totals(REGION, '2026-07')],
  ['前 5 名产品', () => best(totals(PRODUCT), 5)],
  ['the 3 best customers in Shanghai in May', () => best(totals(CUSTOMER, '2026-05', [CITY, '上海']), 3)],
  ['units sold by category last month', () => totals(CATEGORY, '2026-06', undefined, QUANTITY)],
  ['华东和华南六月卖了多少', () => ({ 华东: totals(REGION, '2026-06').华东, 华南: totals(REGION, '2026-06').华南 })],
])('"%s" is answered from the orders', async (message, expected) => {
  const { rows } = await ask(message);
  const english = languageOf(message) === 'en';
  const found = Object.values(rows).sort();
  expect(english ? found : rows).toEqual(english ? Object.values(expected()).sort() : expected());
});

test('names of columns and values are understood and said in the language of the question', async () => {
  const { answer } = await ask("last month's sales by region");
  expect(answer?.table?.columns).toEqual(['Region', 'Revenue']);
  expect(answer?.table?.rows.map(([name]) => name)).toEqual(['East', 'South', 'North', 'Central', 'Southwest']);
  expect(answer?.text).toMatch(/^June 2026: /);
});

test('a question goes on from the one before, and compares', async () => {
  const first = await ask('上个月各大区的销售额');
  const next = await ask('和五月对比', 'demo', first.question);
  const [june, may] = [totals(REGION, '2026-06'), totals(REGION, '2026-05')];
  expect(next.rows).toEqual(june);
  expect(next.answer?.text).toContain(
    `| 华东 | ${june.华东!.toLocaleString('en-US')} | ${may.华东!.toLocaleString('en-US')} |`,
  );
  const asked = await ask("compare last month's sales by region with the month before");
  expect(asked.answer?.text).toContain('| Region | Revenue (June 2026) | Revenue (May 2026) | Change |');
  const city = await ask('只看上海', 'demo', next.question);
  expect(sumOf(city.rows)).toBe(totals(CITY, '2026-06').上海);
  // The orders begin in August 2025: there is nothing to compare with, and no figure in its place.
  const year = await ask('compare with last year', 'demo', first.question);
  expect(year.answer?.text).toContain('nothing to compare with in June 2025');
});

test.each([
  ['华东上个月的毛利率是多少', '2026年6月，华东大区：毛利率'],
  ['销售明细表里上个月各产品线的销售额', '2026年6月：销售额'],
  ['sales by product line last month in the sheet Sales details', 'June 2026: Revenue'],
  ['What was the gross margin in the East last month?', 'June 2026, East region: Gross margin'],
  ['what did we sell by product line last month', 'June 2026: Revenue'],
])('"%s" names a region and sales as people do', async (message, start) => {
  expect((await ask(message)).answer?.text).toMatch(new RegExp(`^${start}`));
});

test.each([
  ['今年第一季度的销售额', ['2026-01', '2026-02', '2026-03']],
  ['去年12月卖了多少', ['2025-12']],
  ["last year's Q4 sales", ['2025-10', '2025-11', '2025-12']],
  ['12月到2月的销售额', ['2025-12', '2026-01', '2026-02']],
  ['sales from March to May', ['2026-03', '2026-04', '2026-05']],
  ['1月、2月和3月的销售额', ['2026-01', '2026-02', '2026-03']],
  ['2025年9月到11月的销售额', ['2025-09', '2025-10', '2025-11']],
  ['sales from December to February 2026', ['2025-12', '2026-01', '2026-02']],
  ['今年到现在卖了多少', ['2026-01', '2026-12']],
  ['May 2026 sales', ['2026-05']],
  ['sales in April, May, June 2026', ['2026-04', '2026-05', '2026-06']],
  ['any new orders in June', ['2026-06']],
  ['compare East and South in May', ['2026-05']],
])('"%s" asks for one time: %j', async (message, months) => {
  const { question } = await ask(message);
  const { start, end } = question!.period!;
  const [first, last] = [months[0]!, months.at(-1)!].map((month) => new Date(`${month}-01T00:00`));
  expect([question!.unknown, question!.base, start]).toEqual([[], undefined, first]);
  expect(end).toEqual(new Date(last!.getFullYear(), last!.getMonth() + 1));
});

test.each([
  ['5月和2025年5月的销售额', '2026-05', '2025-05'],
  ['sales in May 2025 and May', '2026-05', '2025-05'],
  ['5月和2025年4月的销售额', '2026-05', '2025-04'],
  ['sales in June compared to May 2025', '2026-06', '2025-05'],
  ['sales in May and April 2025', '2025-05', '2025-04'],
  ['sales in April vs May 2025', '2025-05', '2025-04'],
])('"%s" compares %s with %s', async (message, ...months) => {
  const { period, base } = (await ask(message)).question!;
  expect([period?.start, base?.start]).toEqual(months.map((month) => new Date(`${month}-01T00:00`)));
});

test.each([
  ['sales not in the East last month', 'not'],
  ['sales of new customers last month', 'new'],
  ['到5月的销售额', '到'],
  ['largest order', 'largest order'],
])('"%s" is not answered as if "%s" had not been said', async (message, word) => {
  expect((await ask(message)).question?.unknown).toEqual([word]);
});

test.each(['各大区毛利率', '上个月毛利率最高的大区'])('who may not see costs is told so: "%s"', async (message) => {
  expect((await ask(message, 'visitor')).answer?.text).toBe('您没有查看“毛利率”的权限。');
});

test('the mean of months is none of single orders', async () => {
  const months = new Set(Array.from(salesOrders.rows(server.now), ([day]) => String(day).slice(0, 7)));
  const mean = sumOf(totals(REGION)) / months.size;
  const text = mean.toLocaleString('en-US', { maximumFractionDigits: 2 });
  expect((await ask('average monthly sales')).answer?.text).toContain(`Average Revenue **${text}**`);
  expect((await ask('平均销售额')).answer?.text).toMatch(/^平均每条记录的销售额/);
});

test('stored conversations tell what the data sheets say, in both languages', async () => {
  const open = conversationSeeds.flatMap(({ turns }) => turns.filter(({ answer }) => answer === undefined));
  for (const text of open.flatMap(({ question }) => [question, otherName(question)!])) {
    const { question, answer } = await ask(text);
    expect([text, question?.unknown, answer?.table?.rows.length]).toEqual([text, [], expect.any(Number)]);
  }
  const [first] = server.areas.agentService.conversations.values();
  await first?.addFigures?.(figuresOf('demo'));
  expect(first?.messages[1]?.content).toContain(sumOf(totals(REGION, '2026-06')).toLocaleString('en-US'));
});

test.each([
  ['订单表里各客户的金额', '订单'],
  ['amount by customer in the sheet orders', 'orders'],
  ['各客户的金额', '销售订单'],
])('"%s" asks the sheet "%s"', async (text, name) => {
  const { question } = await ask(text);
  expect([question?.sheet.name, question?.unknown]).toEqual([name, []]);
});

test('everybody gets the figures of what he may see', async () => {
  expect((await ask('各大区的销售额', 'wangfang')).rows).toEqual({ 华东: totals(REGION).华东 });
  expect((await ask('各大区的销售额', 'demo')).rows).toEqual(totals(REGION));
});

test.each([
  ['上个月的利润', ['利润']],
  ['sales of spaceships last month', ['spaceships']],
  ["last month's profit by region", ['profit']],
])('"%s" asks for what no sheet has', async (message, unknown) => {
  expect((await ask(message)).question?.unknown).toEqual(unknown);
});

test.each(['zh', 'en'] as const)('what an agent says that one can ask is answered, in "%s"', async (language) => {
  const figures = figuresOf('demo');
  const sheets = server.areas.dataAssets.of(1, accounts[0]!).slice(0, 12);
  for (const sheet of [undefined, ...sheets]) {
    const [, example = ''] = /“([^“”]+)”\.?。?$/.exec(figures.describe(language, sheet)) ?? [];
    const question = await figures.read(example, { sheets: sheet && [sheet.id] });
    expect([example, question?.measures.length, question?.unknown]).toEqual([example, 1, []]);
  }
});
