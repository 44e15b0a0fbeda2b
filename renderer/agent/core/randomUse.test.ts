import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Frame } from '../../../sample-server/agent/records';
import { prepareStoredMessages } from '../chat/storedTools';
import { ChatStreamManager } from './ChatStreamManager';
import { EMPTY_CHAT_STATE, isMessageActive, sseEventReducer } from './reducer';
import { normalizeLoadedMessages } from './storedMessages';
import { composeRun, type Dice, diceOf, storedRun, TestAgentService, wordsOf } from './testRuns';
import { getMessageAnswerText, splitTimelineForDisplay } from './timelineDisplay';
import { EMPTY_METADATA } from './toolActivities';
import { isToolRunning } from './toolRecords';
import type { ChatConfig, ChatState, ChatStreamEvent, Message } from './types';

let now = Date.now();
beforeEach(() => void vi.spyOn(Date, 'now').mockImplementation(() => ++now)); // a user is never this fast
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const base = 'http://server/api/agents/chat';
const config: ChatConfig = {
  sseUrl: `${base}/stream/`,
  subscribeUrl: `${base}/subscribe/`,
  cancelUrl: `${base}/cancel/`,
};

/** What the user reads of a message: how the agent worked, and its answer. */
function shown(message: Message) {
  const answer = getMessageAnswerText(message);
  const { processNodes } = splitTimelineForDisplay(message.timeline, answer);
  const work = processNodes.map(({ kind, content, tool_call_id }) => `${kind} ${tool_call_id ?? content}`.trim());
  const tools = message.tools?.map(({ status, output, sub_tools = [] }) => [status, output, sub_tools.length]) ?? [];
  return { step: message.step_id, work, answer: answer.trim(), tools };
}

/** A user who does anything at any time, in the way of the agent page. */
class User {
  readonly manager = new ChatStreamManager();

  constructor(
    private readonly dice: Dice,
    private readonly service: TestAgentService,
  ) {
    this.manager.configure(config);
  }

  get state(): ChatState {
    return this.manager.getSnapshot();
  }

  running(conversation: string | null) {
    return this.service.runs.findLast((run) => run.conversation === conversation && !run.isStill);
  }

  open(conversation: string): void {
    if (this.state.conversationId === conversation) return;
    if (this.manager.restoreStreamState(conversation) && this.state.isStreaming) return;
    this.read(conversation);
  }

  read(conversation: string): void {
    this.manager.loadConversation(conversation, this.service.stored(conversation));
    const run = this.running(conversation);
    if (run) void this.manager.reconnect({ runId: run.id, lastEventId: 0 }, config);
  }

  send(): void {
    const { conversationId, isStreaming } = this.state;
    if (isStreaming || this.running(conversationId)) return;
    this.manager.appendMessage({ id: crypto.randomUUID(), role: 'user', content: '问' });
    void this.manager.connect({ message: '问', conversationId }, config);
  }

  answer(): void {
    const [question] = this.state.pendingInteractions;
    if (question?.kind !== 'question') return;
    this.manager.respondInteraction(question, { action: 'submitted', answers: {} }).catch(() => {}); // another one runs
  }

  /** Somebody answers in another window. */
  answerElsewhere(): void {
    const run = this.service.runs.find((entry) => entry.waitsFor && !entry.isAnswered && !entry.isCancelled);
    if (!run) return;
    const question = run.waitsFor;
    run.waitsFor = undefined;
    if (this.state.conversationId !== run.conversation) return;
    this.manager.clearPendingInteraction(question);
    if (!this.state.isStreaming) this.read(run.conversation);
  }

  doAnything(): void {
    const { dice, manager } = this;
    const { runs } = this.service;
    const what = dice.below(20);
    if (what < 9) runs.findLast((run) => !run.isStill && dice.chance(0.6))?.advance(1 + dice.below(6));
    else if (what < 12) this.send();
    else if (what < 15 && runs.length) this.open(dice.pick(runs).conversation);
    else if (what === 15) manager.detach();
    else if (what === 16 && runs.length) dice.pick(runs).cut();
    else if (what === 17) this.answer();
    else if (what === 18) this.answerElsewhere();
    else if (dice.chance(0.2)) void manager.cancelRun(config);
  }
}

const wordsSent = (frames: readonly Frame[]) =>
  frames.flatMap(({ type, content }) => (type === 'agent_chunk' ? wordsOf(content) : []));
const wordsIn = (messages: readonly Message[]) =>
  messages.flatMap(({ timeline }) => timeline?.flatMap(({ content }) => wordsOf(content)) ?? []);

function expectSound({ conversationId, messages, isStreaming }: ChatState, service: TestAgentService): void {
  const words = wordsIn(messages);
  expect(words, 'no word twice').toEqual([...new Set(words)]);
  const own = service.runs.filter((run) => !conversationId || run.conversation === conversationId).map(({ id }) => id);
  expect(own, 'no word of another conversation').toEqual(
    expect.arrayContaining(words.map((word) => word.split('.')[0])),
  );
  const ids = messages.map(({ id }) => id);
  expect(ids).toEqual([...new Set(ids)]);
  const isMoving = messages.some((message) => isMessageActive(message) || message.tools?.some(isToolRunning));
  expect(isMoving && !isStreaming, 'nothing moves after the end').toBe(false);
}

/** A window reads a run again when it knows that it hasn't all of it. */
function expectWhole({ manager, state }: User, service: TestAgentService): void {
  const run = service.runs.find(({ id }) => id === manager.lastEvent?.runId);
  if (!run || !state.isStreaming) return;
  const read = wordsIn(state.messages).filter((word) => word.startsWith(`${run.id}.`));
  expect(read.toSorted(), 'no word missing').toEqual(wordsSent(run.frames.slice(0, run.sent)).toSorted());
}

const settled = async () => {
  for (let turn = 0; turn < 12; turn += 1) await new Promise((resolve) => setImmediate(resolve));
};

test('whatever happens in two windows and to the network, each word stands once, and in its own conversation', async () => {
  for (let seed = 1; seed <= 40; seed += 1) {
    const dice = diceOf(seed);
    const service = new TestAgentService(dice);
    const windows = [new User(dice, service), new User(dice, service)];
    for (let step = 0; step < 60; step += 1) {
      dice.pick(windows).doAnything();
      const isSettled = dice.chance(0.8);
      if (isSettled) await settled();
      for (const user of windows) {
        expectSound(user.state, service);
        if (isSettled) expectWhole(user, service);
      }
    }
    await settled();
    for (const run of service.runs) run.advance(1000);
    await settled();
    const user = dice.pick(windows);
    for (const conversation of new Set(service.runs.map((run) => run.conversation))) {
      user.manager.detach();
      user.open(conversation);
      await settled();
      const runs = service.runs.filter((run) => run.conversation === conversation);
      const sent = runs.flatMap(({ frames, sent }) => wordsSent(frames.slice(0, sent)));
      expect(wordsIn(user.state.messages).toSorted(), `seed ${seed}`).toEqual(sent.toSorted());
    }
  }
});

test('an answer shows each word once, and reads the same when it is opened again', () => {
  for (let seed = 1; seed <= 200; seed += 1) {
    const frames = composeRun(diceOf(seed), 'r1', 'c-1').filter((frame) => !frame.waitsFor);
    const { messages } = frames.reduce((state, frame) => sseEventReducer(state, frame as ChatStreamEvent), {
      ...EMPTY_CHAT_STATE,
      isStreaming: true,
    });
    const live = messages.map(shown).filter(({ work, answer }) => work.length || answer);
    const read = live.flatMap(({ work, answer }) => wordsOf([...work, answer].join(' ')));
    expect(read.toSorted(), `seed ${seed}`).toEqual(wordsSent(frames).toSorted());
    const stored = normalizeLoadedMessages(prepareStoredMessages(storedRun('r1', frames), EMPTY_METADATA));
    expect(stored.map(shown), `seed ${seed}`).toEqual(live);
  }
});
