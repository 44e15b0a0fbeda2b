/** The assistants beside the records of a form: one enters and approves them, the other checks one before it is saved. */
import type { Json } from '../../renderer/contracts/widget';
import { isRecord, listOf } from '../../renderer/kernel/records';
import { said } from './figures';
import { begin, finish, type Script } from './stage';

const AMOUNT = /([\u4e00-\u9fff]{2,12})[^\d\u4e00-\u9fff]{0,4}(\d+(?:\.\d+)?)\s*元/g;
const KINDS: [RegExp, string][] = [
  [/高铁|机票|火车|航班/, '交通'],
  [/酒店|住宿|宾馆/, '住宿'],
  [/餐|饭/, '餐饮'],
  [/打车|出租|地铁/, '市内交通'],
];

/** Nothing but the order to approve: a question, "not yet", "those below 500" or a mere "审核" (check) is none. */
const APPROVE = said({
  zh: '^请?(?:帮我)?[把将]?(?:(?:这些|所选|选中|勾选)的?)?(?:单据|记录|报销单)?[都全]?部?(?:(?:审核)?通过|批准)(?:(?:这些|所选|选中|勾选)的?)?(?:单据|记录|报销单)?吧?[。！]?$',
  en: '^(?:please )?(?:approve|accept)(?: all)?(?: (?:it|them|this|these|(?:the )?(?:chosen|selected|ticked)))?(?: (?:ones?|records?|claims?))?(?:,? please)?[.!]?$',
});

/** "Don't enter the train", "cancelled", or a total, which is no expense of its own */
const DENIED = said({
  zh: '不|别|取消|退|合计|总[共计]|一共|共计',
  en: "not|don[’']t|cancel(?:led)?|refund(?:ed)?|total|altogether",
});

/** What stands beside the amounts and changes them: "酒店 300 元，两晚", "三百元" */
const CHANGED = said({
  zh: '\\d|[一二两三四五六七八九十百千万]+\\s*[元块晚张次天]',
  en: 'each|per|twice|nights?|hundred|thousand',
});

/** A travel expense for each amount that is named; none where anything else says more about them. */
function expensesIn(message: string, traveller: string, today: string): Json[] {
  const rest = message.replace(AMOUNT, '').toLowerCase();
  if (DENIED.test(message.toLowerCase()) || CHANGED.test(rest)) return [];
  const named = [...message.matchAll(AMOUNT)].map(([, note = '', price]) => ({ note, price: Number(price) }));
  return named.map(({ note, price }) => {
    const kind = KINDS.find(([words]) => words.test(note))?.[1] ?? '其他';
    const cost = { date: today, kind, quantity: 1, price, amount: price, note };
    const trip = { traveller, start_time: today, end_time: today, trip_kind: 'visit' };
    return { ...trip, costs: [cost], total: price };
  });
}

export const recordAssistant: Script = async (run, { message, contextCode, form, account }) => {
  const step = await begin(run);
  const context = JSON.parse(contextCode || '{}') as Json;
  const records = form(context.form_id);
  const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  const tell = (tool_name: string, purpose: string) => run.emit({ type: 'tool_start', ...call, tool_name, purpose });
  const end = (result: object) =>
    run.emit({
      type: 'tool_result',
      ...call,
      status: 'success',
      duration: 0.4,
      tool_output: JSON.stringify({ result }),
    });

  if (context.operation_intent === 'audit') {
    const chosen = listOf(context.selectedRowKeys);
    const page = listOf(context.currentPageData).filter(isRecord);
    if (!APPROVE.test(message.trim().toLowerCase()) || !chosen.length) {
      const high = page.filter(({ total }) => Number(total) > 5000);
      await run.type(step, `本页 ${page.length} 条单据中，${high.length} 条合计超过 5000 元，建议核对票据。`);
      await run.type(step, '\n\n没有通过任何单据。要通过，请先勾选单据，再说“审核通过”。');
      return finish(run, step);
    }
    await tell('approve_form_data', '审核单据');
    const approved = chosen.filter((id) => records.approve(records.find(id), account, 'approve'));
    await end({ success: approved.length > 0, verified: approved.length > 0, count: approved.length });
    await run.type(
      step,
      approved.length ? `已审核 ${approved.length} 条单据。` : '这些单据您已经审核过，或者您不是审核人。',
    );
    return finish(run, step);
  }

  if (records.form.id !== 701) {
    await run.type(step, '演示中的助手会录入“差旅报销单”。');
    return finish(run, step);
  }
  const today = records.now().slice(0, 10);
  const expenses = expensesIn(message, String(account.id), today);
  if (!expenses.length) {
    await run.type(step, '没有读到金额，什么都没有录入。请这样写：高铁 553 元，酒店 300 元。');
    return finish(run, step);
  }
  await tell('submit_form_data', '写入表单');
  const source = { agent: '智能填报', conversation_id: run.conversation.id, text: message };
  const made = expenses.map((data) => records.create(data, account, { ...source, create_time: records.now() }));
  const ids = made.map(({ id }) => id);
  records.startFlows(ids, account);
  await end({ success: true, verified: true, ids });
  await run.type(step, `已录入 ${made.length} 条报销单，日期都是今天。请核对日期，并补充目的地和票据。`);
  return finish(run, step);
};

const MOST = 20_000;

/** Its verdict is about the total: above the limit somebody has to write why. */
export const recordCheck: Script = async (run, { message }) => {
  const step = await begin(run);
  const total = Number(/"total":(\d+(?:\.\d+)?)/.exec(message.slice(message.lastIndexOf('记录：')))?.[1] ?? 0);
  const isExplained = /"remark":"[^"]{4,}/.test(message.slice(message.lastIndexOf('记录：')));
  const errors =
    total > MOST && !isExplained
      ? [{ field: 'total', label: '合计金额（元）', message: 'total超过 20000 元，请在备注中说明原因' }]
      : [];
  await run.type(step, `\`\`\`json\n${JSON.stringify({ valid: errors.length === 0, errors })}\n\`\`\``);
  return finish(run, step);
};
