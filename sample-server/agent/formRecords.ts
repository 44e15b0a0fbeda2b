/** The assistants beside the records of a form: one enters and approves them, the other checks one before it is saved. */
import type { Json } from '../../renderer/contracts/widget';
import { isRecord, listOf } from '../../renderer/kernel/records';
import { begin, finish, type Script } from './stage';

const AMOUNT = /([\u4e00-\u9fff]{2,12})[^\d\u4e00-\u9fff]{0,4}(\d+(?:\.\d+)?)\s*元/g;
const KINDS: [RegExp, string][] = [
  [/高铁|机票|火车|航班/, '交通'],
  [/酒店|住宿|宾馆/, '住宿'],
  [/餐|饭/, '餐饮'],
  [/打车|出租|地铁/, '市内交通'],
];

/** A travel expense for each amount that is named, or one as an example. */
function expensesIn(message: string, traveller: string, today: string): Json[] {
  const named = [...message.matchAll(AMOUNT)].map(([, note = '', price]) => ({ note, price: Number(price) }));
  return (named.length ? named : [{ note: '高铁票', price: 553 }]).map(({ note, price }) => {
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
    const ids = chosen.length ? chosen : page.slice(0, 3).map(({ id }) => id);
    if (!/审核|通过|批准/.test(message) || !ids.length) {
      const high = page.filter(({ total }) => Number(total) > 5000);
      await run.type(step, `本页 ${page.length} 条单据中，${high.length} 条合计超过 5000 元，建议核对票据。`);
      return finish(run, step);
    }
    await tell('approve_form_data', '审核单据');
    const approved = ids.filter((id) => records.approve(records.find(id), account, 'approve'));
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
  await tell('submit_form_data', '写入表单');
  const source = { agent: '智能填报', conversation_id: run.conversation.id, text: message };
  const today = records.now().slice(0, 10);
  const made = expensesIn(message, String(account.id), today).map((data) =>
    records.create(data, account, { ...source, create_time: records.now() }),
  );
  const ids = made.map(({ id }) => id);
  records.startFlows(ids, account);
  await end({ success: true, verified: true, ids });
  await run.type(step, `已录入 ${made.length} 条报销单，请补充目的地和票据。`);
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
