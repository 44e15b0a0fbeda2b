import { createElement } from 'react';
import { cdp } from 'vitest/browser';
import { figure } from '../../../e2e/kit/bench';
import type { ChatStreamEvent, Message } from '../core/types';
import { MessageList } from './MessageList';
import { closeView, showChat, startAnswer } from './testChat';

const frame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));

const paragraph = `### 第 N 节

华东 1 月销售额 **120 万**，环比增长 8.2%，主要来自工业泵系列；西南小幅回落，两个大客户的订单推迟到下月[1]。

| 大区 | 销售额 | 环比 |
|---|---:|---:|
| 华东 | 1,286 | +8.2% |
| 西南 | 611 | −2.1% |

1. 由销售经理跟进逾期客户。
2. 每周一更新回款进度，见 \`report.xlsx\`。

\`\`\`sql
select region, sum(amount) from orders group by region;
\`\`\`

`;

const conversation = (turns: number): Partial<Message>[] =>
  Array.from({ length: turns }, (_, index): Partial<Message>[] => [
    { id: `q${index}`, role: 'user', content: `第 ${index} 个问题：各大区的回款进度怎么样？` },
    {
      id: `a${index}`,
      role: 'assistant',
      agent_name: 'Lumo',
      content: paragraph.replace('N', String(index)),
      tools: [{ name: 'fetch_data', call_id: `t${index}`, status: 'done', duration: 1 }],
    },
  ]).flat();

/** Runs `work` and gives the longest time that the page was busy at a stretch. */
async function longestTask(work: () => Promise<unknown>): Promise<string> {
  let longest = 0;
  const observer = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
  });
  observer.observe({ entryTypes: ['longtask'] });
  await work();
  await frame();
  observer.disconnect();
  return longest ? `${Math.round(longest)} ms` : 'below 50 ms';
}

/** The longest task while `text` arrives in a conversation that is open already. */
async function stream(text: string, pieces: number): Promise<string> {
  const manager = showChat(createElement(MessageList), conversation(20));
  await new Promise((resolve) => setTimeout(resolve, 1000));
  return longestTask(() => send(startAnswer(manager), text, pieces));
}

async function send(arrive: (event: ChatStreamEvent) => void, text: string, pieces: number): Promise<void> {
  const size = Math.ceil(text.length / pieces);
  for (let start = 0, sent = 0; start < text.length; start += size) {
    arrive({ type: 'agent_chunk', step_id: 's', content: text.slice(start, start + size) });
    sent += 1;
    if (sent % 25 === 0) await frame();
  }
  arrive({ type: 'done' });
  await frame();
}

const repeated = Array.from({ length: 150 }, (_, index) => paragraph.replace('N', String(index))).join('');
figure('longest task while an answer of 10,000 pieces arrives', {
  measure: () => stream(repeated, 10_000),
  goal: 'none above 50 ms',
});

const lines = Array.from({ length: 10_000 }, (_, index) => `第 ${index} 批订单已核对。\n`).join('');
figure('the same for 10,000 lines of plain text', {
  measure: () => stream(lines, 10_000),
  goal: 'none above 50 ms',
});

const code = `\`\`\`js\n${'const amount = rows.map((row) => row.amount); // 汇总\n'.repeat(1000)}`;
figure('the same for one block of code', {
  measure: () => stream(code, 10_000),
  goal: 'none above 50 ms',
});

figure('a conversation of 1,000 messages opens', {
  async measure() {
    const manager = showChat(createElement(MessageList), conversation(1));
    await new Promise((resolve) => setTimeout(resolve, 500));
    const messages = conversation(500);
    const start = performance.now();
    manager.loadConversation('long', messages);
    await frame(); // takes the new state
    await frame(); // has drawn it
    return `${Math.round(performance.now() - start)} ms`;
  },
  goal: 'within 500 ms',
});

figure('frames lost while it scrolls from end to start', {
  async measure() {
    showChat(createElement(MessageList), conversation(500));
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const list = document.querySelector('.chat-sdk-scroller')!;
    let last = await frame();
    let lost = 0;
    let frames = 0;
    while (list.scrollTop > 0) {
      list.scrollTop -= 120;
      const now = await frame();
      lost += Math.max(0, Math.round((now - last) / 16.7) - 1);
      last = now;
      frames += 1;
    }
    return `${lost} of ${frames}`;
  },
  goal: 'none',
});

async function heapSize(): Promise<number> {
  const session = cdp() as unknown as { send(method: string): Promise<{ usedSize: number }> };
  await session.send('HeapProfiler.collectGarbage');
  return (await session.send('Runtime.getHeapUsage')).usedSize;
}

figure('memory after ten long conversations were closed', {
  async measure() {
    const open = async () => {
      showChat(createElement(MessageList), conversation(300));
      await new Promise((resolve) => setTimeout(resolve, 300));
      closeView();
    };
    await open();
    const before = await heapSize();
    for (let count = 0; count < 10; count += 1) await open();
    return `${Math.round(((await heapSize()) / before - 1) * 100)} % more than before`;
  },
  goal: 'within 20 %',
});
