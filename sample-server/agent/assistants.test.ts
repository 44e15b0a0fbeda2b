/*
 * Sends requests in English and Chinese to a running sample server and checks what its assistants
 * do to dashboards, reports, forms and form records. `ask` posts one message with the context of
 * an editor and condenses the streamed events into the tool's input, output, first artifact and
 * the spoken words. The tests then compare these with the setting they sent: what was asked for
 * has to change, the rest has to stay, and a request that can't be met must leave no artifact and
 * say so.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { DashboardConfig } from '../../renderer/contracts/dashboard';
import type { FormField } from '../../renderer/contracts/form';
import type { ReportV2Config } from '../../renderer/contracts/reportTemplate';
import type { Json } from '../../renderer/contracts/widget';
import { monthlySales } from '../data/reports/monthlySales';
import { salesOverview } from '../data/reports/salesOverview';
import { createSampleServer } from '../server';

/**
 * All tests share this server, so claims entered by one are still there for the next. That is why
 * they count the ids that a call returns and not the records of the form.
 */
const server = createSampleServer();
let url: string;
beforeAll(async () => {
  // Without a pace the frames follow each other at once; otherwise every typed piece would add its
  // wait to the tests.
  server.areas.agentChat.pace = 0;
  url = `${await server.listen()}/api/agents/chat/stream/`;
});
afterAll(() => server.close());

/** What an assistant's tools do for a request, and what it says. */
async function ask(message: string, body: Json) {
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const answer = await fetch(url, { method: 'POST', headers, body: JSON.stringify({ message, ...body }) });
  // `text()` waits until the server closes the stream, so the events are complete here. Each
  // "data: " line holds the JSON of one event.
  const events = [...(await answer.text()).matchAll(/^data: (.*)$/gm)].map(([, data = '']) => JSON.parse(data));
  // The first event of each type counts. If no tool ran, both are undefined, and so are the input,
  // output and artifact below.
  const [call, result] = ['tool_start', 'tool_result'].map((type) => events.find((event) => event.type === type));
  const words = events.flatMap(({ type, content }) => (type === 'agent_chunk' ? content : '')).join('');
  return { input: call?.tool_input, output: result?.tool_output, artifact: result?.artifacts?.[0], words };
}

/**
 * Puts a setting where the assistant finds what is open in the editor; dashboards and reports both
 * go this way.
 */
const shown = (setting: unknown) => ({
  scope: 'report_editor',
  resources: [{ type: 'report', id: 1, meta: { current_setting: setting } }],
});

const dashboard = salesOverview.setting as DashboardConfig;

test.each([
  ['make the bars red', ['regions', 'products'], 'appearance.chart.palette', ['#d4380d']],
  ['把柱子改成红色', ['regions', 'products'], 'appearance.chart.palette', ['#d4380d']],
  ['change the pie chart to a bar chart', ['categories'], 'type', 'Bar'],
  ['把每月销售额的标题改成“走势”', ['trend'], 'container.title', { show: true, text: '走势' }],
])('"%s" changes these widgets alone', async (message, chart_ids, property_path, value) => {
  // The ids are compared in full, so a change that also reached another chart would fail.
  expect((await ask(message, shown(dashboard))).input).toEqual({ chart_ids, property_path, value });
});

// The expected fields have the names of the data, even for English requests: "by month" has to
// find 下单日期, and "orders" the 金额. A filter has its field as dimension and measure alike, a label
// has neither.
test.each([
  ['add a bar chart', { type: 'Bar', dimensions: ['大区'], measures: ['金额'] }],
  ['加一个按城市看数量的饼图', { type: 'Pie', dimensions: ['城市'], measures: ['数量'] }],
  ['add a line chart of orders by month', { type: 'Line', dimensions: ['下单日期'], measures: ['金额'] }],
  ['加标题“销售看板”', { type: 'Label', dimensions: [], measures: [] }],
  ['add a filter for the city', { type: 'TextDropDown', dimensions: ['城市'], measures: ['城市'] }],
])('"%s" keeps all that the dashboard has', async (message, expected) => {
  const { artifact } = await ask(message, shown(dashboard));
  const next = artifact.designer_config as DashboardConfig;
  // The new widget is expected at the end. Had nothing been added, this would cut off an old one
  // and fail.
  expect(next.charts.slice(0, -1)).toEqual(dashboard.charts);
  const { type, dimensions, measures, id } = next.charts.at(-1)!;
  const names = (fields: unknown[]) => fields.map((field) => (field as { field: string }).field);
  expect({ type, dimensions: names(dimensions), measures: names(measures) }).toEqual(expected);
  // Besides the chart, the layout needs an item under the same id, after the old ones.
  expect(Object.keys(next.layout.items)).toEqual([...Object.keys(dashboard.layout.items), id]);
});

// Covers a chart type, a field and a wish that can't be served, for a dashboard as well as a
// report.
test.each([
  ['make the radar blue', dashboard],
  ['add a chart of profit by region', dashboard],
  ['sing a song', dashboard],
  ['sing a song', monthlySales.setting],
  ['按月做一张利润表', monthlySales.setting],
])('"%s" changes nothing, and is told so', async (message, setting) => {
  const { input, artifact, words } = await ask(message, shown(setting));
  expect([input, artifact]).toEqual([undefined, undefined]);
  expect(words).toMatch(/nothing|没有改动/);
});

test('a report keeps its cells below a new title, and what names them', async () => {
  const { config } = monthlySales.setting as { config: ReportV2Config };
  const { artifact } = await ask('add a title "2027"', shown(monthlySales.setting));
  const [first, second] = (artifact.designer_config.config as ReportV2Config).sheets;
  const textsOf = ({ rows = [] }: ReportV2Config['sheets'][number]) =>
    rows.map(({ cells }) => cells.map(({ text }) => text));
  // The title is a row of one cell above all the old rows.
  expect(textsOf(first!)).toEqual([['2027'], ...textsOf(config.sheets[0]!)]);
  // The new row moves everything down by one, so whatever names cells must move along: an old
  // merge of A1:E1 becomes A2:E2, and the title takes A1:E1 for itself.
  expect(first).toMatchObject({ freeze: 'A4', merges: ['A2:E2', 'A1:E1'], groups: [{ range: 'A4:E6' }] });
  expect(first!.rows!.find(({ index }) => index === 5)!.cells[1]!.formula).toBe('=SUM(D4)');
  expect(second).toEqual(config.sheets[1]);
});

const tables = ['做一张各大区销售额的表', 'a table of sales by region with a total'];
test.each(tables)('"%s" gives one with a total, by the name that the dataset has in the report', async (message) => {
  const config = { sheets: [{ name: 'Sheet1' }] };
  // The dataset has two names here. The cells must be bound by `name`, not by `oname`.
  const dataConfig = [{ id: 101, name: 'rh15', oname: '销售订单', type: 2, source: 'datasheet' }];
  const { artifact } = await ask(message, shown({ config, data: { dataConfig } }));
  const [sheet] = (artifact.designer_config.config as ReportV2Config).sheets;
  const bound = sheet!.rows!.flatMap(({ cells }) => cells.flatMap(({ binding }) => binding?.source ?? []));
  // Two cells are bound, but their dataset is listed once.
  expect([bound, sheet!.dataSources?.map(({ name }) => name)]).toEqual([['rh15', 'rh15'], ['rh15']]);
  // The table already has its total, even where the request didn't mention one, so asking for a
  // total row changes nothing.
  expect((await ask('加合计行', shown(artifact.designer_config))).artifact).toBeUndefined();
});

// Rates can't be summed, so the table of margins gets no formula. Sales can, but "last month" is
// not applied, and the answer has to admit that it shows all data.
test.each([
  ['做一张各大区毛利率的表', [], '已做好“大区毛利率”。'],
  ['a table of sales by region last month', ['=SUM(B3)'], 'It has all data'],
])('"%s" adds up only what can be added, and says what it leaves out', async (message, sums, said) => {
  const { artifact, words } = await ask(message, shown({ config: { sheets: [{ name: 'Sheet1' }] } }));
  const [sheet] = (artifact.designer_config.config as ReportV2Config).sheets;
  expect(sheet!.rows!.flatMap(({ cells }) => cells.flatMap(({ formula }) => formula ?? []))).toEqual(sums);
  expect(words).toContain(said);
});

test('a form keeps its fields', async () => {
  const { schema } = server.areas.forms.find(701).form;
  // Every call starts from the same schema, so the changes don't pile up from one message to the
  // next.
  const send = async (message: string): Promise<Record<string, FormField>> =>
    (await ask(message, { scope: 'form_editor', context_code: JSON.stringify(schema) })).artifact.form_config
      .properties;
  const phone = await send('add a phone number');
  // Allows the additional phone field but no loss or change among the old ones.
  expect(phone).toMatchObject(schema.properties);
  expect(phone.phone?.title).toBe('Phone number');
  expect(Object.keys(await send('生成一个请假单'))).toEqual(expect.arrayContaining(Object.keys(schema.properties)));
  expect((await send('把备注设为必填')).remark?.required).toBe(true);
});

const records = (context: Json) => ({
  scope: 'form_data_management',
  context_code: JSON.stringify({ form_id: 701, ...context }),
});
const enter = async (message: string): Promise<number[]> => {
  const { output } = await ask(message, records({ operation_intent: 'fill' }));
  // Without a tool call there is no output, which counts as nothing entered.
  return output ? JSON.parse(output).result.ids : [];
};

// Approval needs a clear order and ticked records. A question, a condition, a "not yet" or the
// mere wish to review must not approve anything.
test.each([
  ['Approve the selected records.', 2, true],
  ['请把选中的单据审核通过', 2, true],
  ['审核通过', 1, true],
  ['Approve', 0, false],
  ['Which of these should I review before I approve them?', 2, false],
  ['Approve those below 500', 2, false],
  ['这些先不要通过', 2, false],
  ['审核选中的单据', 2, false],
])('"%s" with %i records ticked approves them: %s', async (message, count, isMeant) => {
  const ids = await enter('高铁 120 元，酒店 300 元');
  // The page lists both claims even when fewer are ticked, so a count of 1 shows that the ticks
  // decide and not the page.
  const context = { selectedRowKeys: ids.slice(0, count), currentPageData: ids.map((id) => ({ id, total: 9000 })) };
  const { output, words } = await ask(message, records({ operation_intent: 'audit', ...context }));
  expect(output && JSON.parse(output).result.count).toBe(isMeant ? count : undefined);
  if (!isMeant) expect(words).toContain('没有通过');
});

// A message is entered as a whole or not at all: one amount that can't be read, such as "1,300" or
// 三百, also keeps out the 120 beside it. A stated sum stops the entry too, although 120 + 300 is
// 420, and two nights for 600 are one claim.
test.each([
  ['高铁 120 元，酒店 300 元', 2],
  ['昨天打车去机场', 0],
  ['不要录入高铁 120 元', 0],
  ['高铁 120 元，酒店 1,300 元', 0],
  ['高铁 120 元，酒店三百元', 0],
  ['高铁 120 元，酒店 300 元，合计 420 元', 0],
  ['酒店两晚 600 元', 1],
  ['I took a taxi to the airport, 45 dollars', 0],
])('"%s" enters %i claims', async (message, count) => {
  expect(await enter(message)).toHaveLength(count);
});

test('an entry that cannot be read is answered with one that can', async () => {
  const { words } = await ask('train 553 CNY', records({ operation_intent: 'fill' }));
  // The reply itself is sent as the next message, so the example in it must really work and yield
  // two claims.
  expect(await enter(words)).toHaveLength(2);
});
