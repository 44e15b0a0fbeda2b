/*
 * Tests the waiting panels in a real browser, through the message list that holds them. `ask`,
 * `approval` and `localCall` build what waits, `showChat` puts it into a chat, and spies on the
 * manager or a stubbed `DesktopBridge` catch the answers. The buttons of a card drop clicks for
 * half a second after cards have moved, so tests that press without the locator's help wait for
 * `untilReady` first.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { LocalToolConfirmation, LocalToolConfirmationChange } from '../../../../bridge/records';
import { metricsQuestion, regionQuestion as single } from '../../../../sample-server/agent/regionQuestions';
import { MessageList } from '../MessageList';
import { showChat, showView } from '../testChat';
import { LocalToolArguments } from './ToolArguments';

const several = { ...metricsQuestion, allow_free_text: true, required: true };
/**
 * A new id for each call of `ask`: a begun answer is found again under the same interaction, so a
 * shared id would carry text from one test into the next.
 */
let interactions = 0;
function ask(questions: object[]) {
  interactions += 1;
  return [{ interaction_id: `q-${interactions}`, kind: 'question', status: 'pending', payload: { questions } }];
}
/**
 * `exact` matters: '允许' is also a part of '本会话都允许', and a loose match would find both buttons.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('questions are walked and answered with the mouse', async () => {
  const manager = showChat(<MessageList />, [], {
    interactions: ask([single, several, { ...single, id: 'last', required: false }]),
  });
  const respond = vi.spyOn(manager, 'respondInteraction').mockResolvedValue({});
  await page.getByPlaceholder('直接填写').fill('全国');
  // Words for the first question are not enough, since `several` is required and has no answer
  // yet.
  await expect.element(button('提交')).toBeDisabled();
  // Choosing an option of a single choice goes on by itself and discards the words typed before:
  // `range` ends with an empty text.
  await page.getByText('华东').click();
  await expect.element(page.getByText('看哪些指标？')).toBeVisible();
  await page.getByText('利润').click();
  await page.getByPlaceholder('直接填写').fill(' 毛利 ');
  // Ticked second but expected first in the answer: `values` follow the order of the options, not
  // that of the clicks. With several choices allowed, the question also stays in place.
  await page.getByText('销售额').click();
  await expect.element(page.getByText('看哪些指标？')).toBeVisible();
  await button('下一题').click();
  // There is no question after this one, so the choice does not move on and the counter stays at 3
  // / 3.
  await page.getByText('华南').click();
  await expect.element(page.getByText('3 / 3')).toBeVisible();
  await button('上一题').click();
  await expect.element(page.getByRole('checkbox', { name: '利润' })).toBeChecked();
  await button('提交').click();
  // The mocked answer takes nothing off the list, so the same panel is still there and can be
  // declined as well. Declining sends no answers, whatever was chosen.
  await button('暂不回答').click();
  const answers = respond.mock.calls.map(([, answer]) => answer);
  expect(answers).toEqual([
    {
      action: 'submitted',
      answers: {
        range: { values: ['east'], text: '' },
        metrics: { values: ['amount', 'profit'], text: '毛利' },
        last: { values: ['south'], text: '' },
      },
    },
    { action: 'declined', answers: {} },
  ]);
});

test('two quick clicks go on by two questions', async () => {
  showChat(<MessageList />, [], { interactions: ask(['a', 'b', 'c'].map((id) => ({ ...single, id }))) });
  // Both halves of the double click count here because they land on the same card: from 1 to 2,
  // then from 2 to 3.
  await button('下一题').click({ clickCount: 2 });
  await expect.element(page.getByText('3 / 3')).toBeVisible();
});

test('and with the keyboard: arrows choose, Enter goes on, the focus stays in the questions', async () => {
  const manager = showChat(<MessageList />, [], { interactions: ask([single, several]) });
  // The answer fails, so the panel has to show the reason and let the user submit again.
  const respond = vi.spyOn(manager, 'respondInteraction').mockRejectedValue(new Error('网络不通'));
  await expect.element(page.getByRole('radio', { name: '华东' })).toBeVisible();
  await expect.element(button('提交')).toBeDisabled();
  // Focus alone checks nothing. The arrow key then moves to the second option and checks that one.
  page.getByRole('radio', { name: '华东' }).element().focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('radio', { name: '华南' })).toBeChecked();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('checkbox', { name: '销售额' })).toHaveFocus();
  await userEvent.keyboard(' ');
  await button('提交').click();
  expect(respond.mock.calls[0]?.[1].answers).toMatchObject({
    range: { values: ['south'] },
    metrics: { values: ['amount'] },
  });
  await expect.element(page.getByText('网络不通')).toBeVisible();
  await expect.element(button('提交')).toBeEnabled();
});

test('Enter ends an answer in words, but neither a line of it nor a word that is being composed', async () => {
  const written = (id: string) => ({ id, question: id, allow_free_text: true });
  const numbered = { id: '三', question: '三', options: [{ label: '甲', value: 1 }] };
  showChat(<MessageList />, [], { interactions: ask([written('一'), written('二'), numbered]) });
  const box = page.getByPlaceholder('直接填写');
  await box.fill('华东');
  // While an input method composes a word, Enter belongs to it and must not end the answer.
  const composed = new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true });
  box.element().dispatchEvent(composed);
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  // This holds only if neither key went on: the composed Enter changed nothing, and Shift with
  // Enter added a line.
  await expect.element(box).toHaveValue('华东\n');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('2 / 3')).toBeVisible();
  // The box looks the same in the second question but has a text of its own, so nothing of the
  // first may be left in it.
  await expect.element(box).toHaveValue('');
  await userEvent.keyboard('a{Enter}');
  await page.getByText('甲').click();
  // The value of this option is the number 1, not a string, and it must still be recognised as the
  // chosen one.
  await expect.element(page.getByRole('radio')).toBeChecked();
});

test('a begun answer is there again after a look at something else, and gone once it was given', async () => {
  const asked = ask([single]);
  const box = page.getByPlaceholder('直接填写');
  // The first round finds an empty box and leaves words in it. The second finds these words in a
  // new chat with the same interaction and submits them.
  for (const before of ['', '先看华东的']) {
    const manager = showChat(<MessageList />, [], { interactions: asked });
    vi.spyOn(manager, 'respondInteraction').mockResolvedValue({});
    await expect.element(box).toHaveValue(before);
    await box.fill('先看华东的');
    if (before) await button('提交').click();
  }
  showChat(<MessageList />, [], { interactions: asked });
  await expect.element(box).toHaveValue('');
});

const approval = {
  approval_id: 'p-1',
  tool_name: 'send_message_to_contact',
  arguments_preview: {
    records: [
      { 收件人: '张三', 备注: ' ', 抄送: [], 附件: {} },
      { 收件人: '李四', 数量: 0 },
    ],
  },
};

test('a tool call is approved with all that it is about; a refusal of the server stands in the panel', async () => {
  const manager = showChat(<MessageList />, [], { approvals: [approval] });
  // Spied on but not replaced: the real method runs, and its failure is what the panel has to
  // show.
  const decide = vi.spyOn(manager, 'respondConfirmation');
  const group = page.getByRole('group', { name: '待确认操作' });
  await expect.element(group.getByText('第 2 条')).toBeVisible();
  await expect.element(group.getByText('李四')).toBeVisible();
  // A blank text, an empty list and an empty object get no row of their own.
  for (const empty of ['备注', '抄送', '附件']) expect(group.getByText(empty).elements()).toHaveLength(0);
  await button('本会话都允许').click();
  expect(decide.mock.calls[0]?.[1]).toEqual({ decision: 'approved', grant_for_conversation: true });
  await expect.element(page.getByRole('alert').last()).toHaveTextContent('确认提交失败');
  // The failed answer has left the panel in place; it goes once the manager no longer lists the
  // approval.
  manager.clearPendingConfirmation('p-1');
  await expect.element(group).not.toBeInTheDocument();
});

test('an approval hides no part of its text, and none can hide the next one', async () => {
  // Lists nested 20,000 deep. The panel shows at least 99 levels and then "…", so such an argument
  // cannot keep the next approval from being drawn.
  const nested = `${'['.repeat(20_000)}${']'.repeat(20_000)}`;
  // 5600 characters, then a right-to-left override. Left as it is, that character would turn round
  // the text after it on the screen, so it has to appear as a visible escape.
  const text = `${'Liebe Kundin, '.repeat(400)}\u202eneu\u202c`;
  const approvals = [nested, { text }].map((arguments_preview, at) => ({
    ...{ ...approval, approval_id: `p-${at}` },
    arguments_preview,
  }));
  showChat(<MessageList />, [], { approvals });
  await expect.element(page.getByText(/Kundin, \\u\{202e\}neu/)).toBeInTheDocument();
  await expect.element(page.getByText(/^\[{99,}"…"/)).toBeInTheDocument();
});

/**
 * The footer of a card is `aria-disabled` while the card is new. Without any card this is
 * fulfilled at once, so make sure first that the expected one is there.
 */
const untilReady = () => expect.poll(() => document.querySelector('footer[aria-disabled=true]')).toBeNull();

test('neither a double click nor a held key answers the next question, too', async () => {
  const approvals = ['p-1', 'p-2', 'p-3'].map((approval_id) => ({ ...approval, approval_id }));
  const manager = showChat(<MessageList />, [], { approvals });
  const decide = vi.spyOn(manager, 'respondConfirmation').mockImplementation(async (item) => {
    manager.clearPendingConfirmation((item as { approval_id: string }).approval_id);
    return {};
  });
  // The first click answers p-1, and p-2 moves under the pointer. The second half of the double
  // click lands there and must be dropped.
  await button('允许').first().click({ clickCount: 2 });
  await expect.element(page.getByText('第 1 项，共 2 项')).toBeVisible();
  await untilReady();
  (button('允许').first().element() as HTMLElement).focus();
  // Enter goes down five times before it is released. The first press answers p-2, the repeated
  // ones must not answer p-3.
  await userEvent.keyboard('{Enter>5/}');
  await expect.poll(() => button('允许').elements()).toHaveLength(1);
  expect(decide).toHaveBeenCalledTimes(2);
});

test('a click that was meant for a question that has just gone does not answer the next one', async () => {
  const approvals = ['p-1', 'p-2'].map((approval_id) => ({ ...approval, approval_id }));
  const manager = showChat(<MessageList />, [], { approvals });
  const decide = vi.spyOn(manager, 'respondConfirmation').mockResolvedValue({});
  await expect.element(page.getByText('第 2 项，共 2 项')).toBeVisible();
  await untilReady();
  manager.clearPendingConfirmation('p-1');
  await expect.poll(() => button('允许').elements()).toHaveLength(1);
  // p-2 had settled long ago, but the move makes it new again. A click straight on the element
  // comes at once, within that half second.
  (button('允许').element() as HTMLElement).click();
  expect(decide).not.toHaveBeenCalled();
  await untilReady();
  await button('允许').click();
  expect(decide).toHaveBeenCalledOnce();
});

test('an approval whose time has run out goes away', async () => {
  // `setTimeout` stays real, so that waiting for elements still works while the clock and the
  // countdown stand still.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  showChat(<MessageList />, [], {
    approvals: [{ ...approval, expires_at: new Date(Date.now() + 60_000).toISOString() }],
  });
  await expect.element(button('允许')).toBeVisible();
  // Sixty ticks of one second: only at the last one is the time no longer before `expires_at`.
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  await expect.element(button('允许')).not.toBeInTheDocument();
});

const localCall = (more: Partial<LocalToolConfirmation>): LocalToolConfirmation => ({
  invocation_id: 'i-1',
  conversation_id: 'c-1',
  run_id: '',
  tool_name: 'Bash',
  arguments: { command: 'ls' },
  parameters: ['command', 'timeout'],
  cwd: '/home/lin/work',
  write_root: '/home/lin/work',
  expires_at: '',
  version: 1,
  status: 'pending',
  ...more,
});

test('a question about this device shows first and whole what runs there, and hides no character', async () => {
  const command = `echo ${'a'.repeat(5000)}\n${'\n'.repeat(200)}rm \u202eelif`;
  // JavaScript lists the key `1` before all the others, so the command comes first only if the
  // panel orders by `parameters`. What is not named there follows under a heading of its own.
  showView(<LocalToolArguments item={localCall({ arguments: { 1: 'first?', note: 'lists files', command } })} />);
  await expect.element(page.getByText('lists files')).toBeInTheDocument();
  const box = document.querySelector('.chat-sdk-arguments')!;
  expect(box.textContent).toMatch(/^命令echo a{5000}\n+rm \\u\{202e\}elif工具不读取的其他参数1first\?note/);
  await page.getByRole('button', { name: /下面还有内容/ }).click();
  await expect.poll(() => box.scrollTop).toBeGreaterThan(0);
  // At the bottom nothing is left below, so the hint has to go.
  box.scrollTop = box.scrollHeight;
  await expect.element(page.getByRole('button', { name: /下面还有内容/ })).not.toBeInTheDocument();
});

test('the rows that are written into a workbook can be read one by one', async () => {
  const sheets = [
    {
      name: '汇总',
      rows: [
        ['地区', '金额'],
        ['华东', 12.5],
      ],
    },
  ];
  const call = localCall({
    tool_name: 'write_local_excel',
    arguments: { path: 'a.xlsx', sheets },
    parameters: ['path', 'sheets'],
  });
  showView(<LocalToolArguments item={call} />);
  await expect.element(page.getByText('["华东", 12.5]')).toBeVisible();
});

test('a command of some megabytes neither holds up the page nor hides its end', async () => {
  // 18 characters times 200,000, which is 3.6 million. Only a part may be in the page at first,
  // and the rest has to follow on scrolling.
  const command = `${'echo a usual line\n'.repeat(200_000)}rm last`;
  // Forty more arguments below the command, so that the end of the box is not the end of the
  // command.
  const others = Object.fromEntries(Array.from({ length: 40 }, (_, index) => [`k${index}`, 'below']));
  showView(<LocalToolArguments item={localCall({ arguments: { command, ...others } })} />);
  await expect.element(page.getByText('echo a usual')).toBeInTheDocument();
  const box = document.querySelector('.chat-sdk-arguments')!;
  const length = box.textContent!.length;
  expect(length).toBeLessThan(100_000);
  box.scrollTop = box.scrollHeight; // over the place where the command goes on
  await expect.poll(() => box.textContent!.length).toBeGreaterThan(length);
});

test('a call on this device waits in its own conversation only, and survives a refused grant', async () => {
  const item = (id: string, conversation_id: string) => localCall({ invocation_id: id, conversation_id });
  // Replaced by the callback that the chat registers; the test then reports changes through it.
  let tell: (change: LocalToolConfirmationChange) => void = () => {};
  const decide = vi.fn(async () => ({ ok: false, error: '组织不允许会话授权' }));
  const agent = {
    // Both calls have the same command, so finding it once proves that the one of c-2 is left out.
    getPendingLocalToolConfirmations: async () => [item('i-1', 'c-1'), item('i-2', 'c-2')],
    onLocalToolConfirmationChanged: (callback: typeof tell) => {
      tell = callback;
      return () => {};
    },
    decideLocalToolConfirmation: decide,
  };
  vi.stubGlobal('DesktopBridge', { agent });
  showChat(<MessageList />);
  const group = page.getByRole('group', { name: '待确认本地操作' });
  await expect.element(group.getByText('在本机执行“执行命令”？')).toBeVisible();
  expect(group.getByText('ls').elements()).toHaveLength(1);
  await expect.element(group.getByText('/home/lin/work')).toBeVisible();
  await button('本会话都允许').click();
  expect(decide.mock.calls).toEqual([['i-1', 'confirmed', true]]);
  await expect.element(page.getByRole('alert').last()).toHaveTextContent('组织不允许会话授权');
  await button('拒绝').click();
  // The refused grant has not used up the call: it can still be decided, here with a plain no.
  expect(decide.mock.calls[1]).toEqual(['i-1', 'rejected', false]);
  tell({ type: 'upsert', item: item('i-3', 'c-1') });
  await expect.poll(() => group.getByText('ls').elements().length).toBe(2);
  await untilReady();
  // A changed call goes to the end. A second click on it must not answer the one that stands in its place now.
  tell({ type: 'upsert', item: { ...item('i-1', 'c-1'), status: 'submitting' } });
  // The changed i-1 now stands last and is being submitted. i-3 has moved up to its former place.
  await expect.element(button('允许').last()).toBeDisabled();
  (button('允许').first().element() as HTMLElement).click();
  expect(decide).toHaveBeenCalledTimes(2);
  // The panel with the focus goes: the next one takes it.
  tell({ type: 'remove', invocation_id: 'i-1' });
  await expect.element(button('允许')).toHaveFocus();
  vi.unstubAllGlobals();
});
