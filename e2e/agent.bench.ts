/*
 * Measures how the client copes with long conversations, a long answer and a large file. Before
 * the figures are taken, the sample server gets ten conversations of 1000 messages, the client
 * logs in, and an observer in the page begins to keep the longest task in the global `longest`.
 * All figures share this one page and run in order: the scrolling needs the conversation that the
 * figure before it has opened.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';
import { heapSize } from './kit/pageBench';

const CONVERSATIONS = 10;
const MESSAGES = 1000;

const server = createSampleServer();
const client = new Client();
let page: Page;
beforeAll(async () => {
  // The conversations are put in before the server listens, so the client finds them at its first
  // request.
  const { conversations } = server.areas.agentService;
  const [first] = conversations.values();
  if (!first) throw new Error('The sample server has no conversations');
  for (let number = 1; number <= CONVERSATIONS; number++) {
    // The messages of the first conversation repeat until there are enough: of 4 messages, index 5
    // takes the second. Each copy needs an id of its own, such as "long-3-5", as the page finds
    // messages by it.
    const messages = Array.from({ length: MESSAGES }, (_, index) => ({
      ...first.messages[index % first.messages.length]!,
      id: `long-${number}-${index}`,
    }));
    const id = `long-${number}`;
    conversations.set(id, { ...first, id, title: `长会话 ${number}`, is_pinned: true, messages, artifacts: [] });
  }
  await server.listen();
  page = await client.logIn(server);
  // Lets the work of the start pass. The observer reports only tasks that come after it was set
  // up.
  await page.waitForTimeout(2000);
  await page.evaluate(`
    window.longest = 0;
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    }).observe({ entryTypes: ['longtask'] });
  `);
}, 60_000);
afterAll(async () => {
  await client.close();
  await server.close();
});

const newConversation = () => page.getByRole('button', { name: '新对话' }).first().click();

figure('longest task while an answer of 10,000 pieces arrives', {
  goal: 'none above 50 ms',
  async measure() {
    await page.getByRole('textbox', { name: '消息' }).click();
    await page.keyboard.insertText('长文');
    // Tasks caused by typing should be over before `longest` is set back, or they would count for
    // the answer.
    await page.waitForTimeout(500);
    await page.evaluate('longest = 0');
    await page.keyboard.press('Enter');
    // Looking for its end in the page would be work for the page.
    const { runs } = server.areas.agentChat;
    // A map keeps the order of insertion, so the last run is the newest. While there is none yet,
    // the loop goes on waiting.
    while (![...runs.values()].at(-1)?.isOver) await page.waitForTimeout(100);
    // The page may still be drawing the last pieces when the server is done.
    await page.waitForTimeout(1000);
    const longest = Number(await page.evaluate('longest'));
    // Browsers report only tasks above 50 ms as long ones, so 0 means that there was none.
    return longest ? `${Math.round(longest)} ms` : 'below 50 ms';
  },
});

figure(`a conversation of ${MESSAGES} messages opens`, {
  goal: 'within 500 ms',
  async measure() {
    // Not awaited yet, as it ends only after the click below. The listener catches the click
    // before the page's own handlers, so their work counts. Once all messages are there, one more
    // frame passes before the clock stops. The hyphen after "long-1" keeps out the messages of
    // "long-10".
    const opened = page.evaluate(`new Promise((done) => {
      addEventListener('click', () => {
        const start = performance.now();
        const isThere = () => document.querySelectorAll('[data-message-id^="long-1-"]').length === ${MESSAGES};
        const look = () => requestAnimationFrame(isThere() ? () => done(performance.now() - start) : look);
        look();
      }, { capture: true, once: true });
    })`);
    // Without `exact`, "长会话 10" would match as well.
    await page.getByTitle('长会话 1', { exact: true }).first().click();
    return `${Math.round(Number(await opened))} ms`;
  },
});

figure('frames lost while it scrolls from end to start', {
  goal: 'none more than on a page that stands still',
  async measure() {
    // Counts the frames of 16.7 ms that are missing between two callbacks: a gap of 50 ms is 3
    // frames long, so 2 were lost. A step of 0 does the same without moving the list, which gives
    // the figure to compare with.
    const lostFrames = (step: number) =>
      page.evaluate(`(async () => {
        const list = document.querySelector('.chat-sdk-scroller');
        const frame = () => new Promise(requestAnimationFrame);
        let last = await frame();
        let lost = 0;
        for (let frames = 0; frames < 1500; frames++) {
          list.scrollTop -= ${step};
          const now = await frame();
          lost += Math.max(0, Math.round((now - last) / 16.7) - 1);
          last = now;
        }
        return lost;
      })()`);
    await page.waitForTimeout(1000);
    // Must come before the scrolling, while the list still stands at its end.
    const still = await lostFrames(0);
    return `${await lostFrames(120)} of 1500, standing still ${still}`;
  },
});

figure(`memory after ${CONVERSATIONS} conversations of ${MESSAGES} messages were closed`, {
  goal: 'at most 20 % above the start',
  async measure() {
    // Leaves the conversation that is still open, so that its messages do not count as memory at
    // the start.
    await newConversation();
    await page.waitForTimeout(1000);
    const before = await heapSize(page);
    for (let number = 1; number <= CONVERSATIONS; number++) {
      const title = `长会话 ${number}`;
      await page.getByTitle(title, { exact: true }).first().click();
      // The heading tells that this conversation is really open before the next one takes its
      // place.
      await page.getByRole('heading', { name: title, exact: true }).waitFor();
      await page.waitForTimeout(500);
    }
    await newConversation();
    await page.waitForTimeout(1000);
    const after = await heapSize(page);
    // From 50 MB to 58 MB is a change of 16 %.
    const change = Math.round((after / before - 1) * 100);
    return `${after.toFixed(1)} MB, ${change} % above the ${before.toFixed(1)} MB before`;
  },
});

figure('longest wait of a window for its host while a tool reads a file of 16 MB', {
  goal: 'at most 50 ms',
  async measure() {
    const call = (tool_name: string, args: Record<string, unknown>) =>
      server.areas.localTools.call({
        tool_name,
        arguments: args,
        conversation_id: 'c1',
        requires_confirmation: false,
      });
    // Makes a file of 16 million line breaks, one byte each. It must be complete before the
    // reading starts, and the limit below covers all its lines.
    await call('Bash', { command: "head -c 16000000 /dev/zero | tr '\\0' '\\n' > lines.txt" }).finished;
    // Not awaited: the loop below asks the host again and again while the reading goes on.
    const reading = call('Read', { path: 'lines.txt', limit: 16_000_000 });
    let longest = 0;
    while (!reading.outcome) {
      const asked = performance.now();
      // The time includes the way from the test to the page and back, so the figure is slightly
      // above the wait of the window itself.
      await page.evaluate(() => window.DesktopBridge?.server.getActive());
      longest = Math.max(longest, performance.now() - asked);
    }
    return `${Math.round(longest)} ms`;
  },
});
