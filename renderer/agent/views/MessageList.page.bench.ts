/*
 * Measures the longest task of the page while long answers stream into the message list or a
 * conversation opens with one. `stream` opens a finished conversation, lets it settle and then
 * times `send`, which feeds the text in pieces, up to the moment the manager no longer streams.
 * The figure for opening puts `showChat` itself inside the timed part. The long texts are built
 * while the module loads, outside all timing.
 */
import { createElement } from 'react';
import { figure, longestTask } from '../../../e2e/kit/bench';
import type { ChatStreamEvent, Message } from '../core/types';
import { MessageList } from './MessageList';
import { showChat, startAnswer } from './testChat';

const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));

const conversation = (turns: number): Partial<Message>[] =>
  Array.from({ length: turns }, (_, index): Partial<Message>[] => [
    { id: `q${index}`, role: 'user', content: `第 ${index} 个问题：各大区的回款进度怎么样？` },
    {
      id: `a${index}`,
      role: 'assistant',
      agent_name: 'Lumo',
      content: `### 第 ${index} 节\n\n华东 1 月销售额 **120 万**，环比增长 8.2%。`,
      tools: [{ name: 'fetch_data', call_id: `t${index}`, status: 'done', duration: 1 }],
    },
  ]).flat();

/** The longest task while `text` arrives in a conversation that is open already. */
async function stream(text: string, pieces: number): Promise<string> {
  const manager = showChat(createElement(MessageList), conversation(20));
  // Keeps the work of opening these 40 messages out of the measurement.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  return longestTask(async () => {
    await send(startAnswer(manager), text, pieces);
    // The last event does not end the timing by itself; it goes on until the snapshot says that
    // the answer is over.
    while (manager.getSnapshot().isStreaming) await frame();
  });
}

async function send(arrive: (event: ChatStreamEvent) => void, text: string, pieces: number): Promise<void> {
  // Rounded up, so there are never more chunks than `pieces`: 10 characters in 4 pieces give a
  // size of 3 and chunks of 3, 3, 3 and 1.
  const size = Math.ceil(text.length / pieces);
  for (let start = 0, sent = 0; start < text.length; start += size) {
    arrive({ type: 'agent_chunk', step_id: 's', content: text.slice(start, start + size) });
    sent += 1;
    // Lets the page draw after every 25 chunks; without this pause all of them would arrive in one
    // task.
    if (sent % 25 === 0) await frame();
  }
  arrive({ type: 'done' });
}

const lines = Array.from({ length: 10_000 }, (_, index) => `第 ${index} 批订单已核对。\n`).join('');
figure('longest task while 10,000 lines of plain text arrive', {
  measure: () => stream(lines, 10_000),
  goal: 'none above 50 ms',
});

/**
 * The fence is never closed, so the text stays a single block of code to its end.
 */
const code = `\`\`\`js\n${'const amount = rows.map((row) => row.amount); // 汇总\n'.repeat(1000)}`;
figure('the same for one block of code', {
  measure: () => stream(code, 10_000),
  goal: 'none above 50 ms',
});

const section = (place: number) =>
  `## 第 ${place} 节\n\n华东 1 月销售额 **120 万**，环比增长 *8.2%*，见[明细](https://example.com/${place})。\n\n- 上海 \`${place}\`\n- 杭州\n\n| 大区 | 销售额 |\n|---|---|\n| 华东 | ${place} |\n\n`;
const report = Array.from({ length: 8000 }, (_, place) => section(place)).join('');
figure('longest task while a conversation opens whose last answer has 1 MB', {
  async measure() {
    const answer = { id: 'a', role: 'assistant', agent_name: 'Lumo', content: report } as const;
    return longestTask(async () => {
      showChat(createElement(MessageList), [{ id: 'q', role: 'user', content: '问题' }, answer]);
      // A fixed time, which has to cover the opening and what is drawn after it.
      await new Promise((resolve) => setTimeout(resolve, 3000));
    });
  },
  goal: 'none above 100 ms',
});
figure('the same for one that arrives at once', {
  // Two chunks never reach the pause after 25, so the whole report arrives without a frame in
  // between.
  measure: () => stream(report, 2),
  goal: 'none above 100 ms',
});
