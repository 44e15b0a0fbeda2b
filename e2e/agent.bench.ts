import type { Page } from 'playwright-core';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';

const CONVERSATIONS = 10;
const MESSAGES = 1000;

/** Megabytes that the page's scripts hold after a clean-up. */
async function heapOf(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  for (let turn = 0; turn < 3; turn++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 1e6;
}

figure(`memory of the agent page after ${CONVERSATIONS} conversations of ${MESSAGES} messages were closed`, {
  goal: 'at most 20 % above the start',
  async measure() {
    const server = createSampleServer();
    const client = new Client();
    try {
      const { conversations } = server.areas.agentService;
      const [first] = conversations.values();
      if (!first) throw new Error('The sample server has no conversations');
      for (let number = 1; number <= CONVERSATIONS; number++) {
        const messages = Array.from({ length: MESSAGES }, (_, index) => ({
          ...first.messages[index % first.messages.length]!,
          id: `long-${number}-${index}`,
        }));
        const id = `long-${number}`;
        conversations.set(id, { ...first, id, title: `长会话 ${number}`, is_pinned: true, messages, artifacts: [] });
      }
      await server.listen();
      const page = await client.logIn(server);
      const open = async (title: string) => {
        await page.getByTitle(title, { exact: true }).first().click();
        await page.getByRole('heading', { name: title, exact: true }).waitFor();
        await page.waitForTimeout(500);
      };
      // What every conversation needs is loaded once.
      await open('长会话 1');
      await page.getByRole('button', { name: '新对话' }).first().click();
      await page.waitForTimeout(1000);
      const before = await heapOf(page);
      for (let number = 1; number <= CONVERSATIONS; number++) await open(`长会话 ${number}`);
      await page.getByRole('button', { name: '新对话' }).first().click();
      await page.waitForTimeout(1000);
      const after = await heapOf(page);
      const change = Math.round((after / before - 1) * 100);
      return `${after.toFixed(1)} MB, ${change} % above the ${before.toFixed(1)} MB before`;
    } finally {
      await client.close();
      await server.close();
    }
  },
});
