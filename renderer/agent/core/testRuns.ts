/** For tests: an agent service whose runs go on only when they are told to, with answers of random shape. */
import { vi } from 'vitest';
import type { Frame } from '../../../sample-server/agent/records';
import { storedMessages } from '../../../sample-server/agent/storedMessages';
import { repeatable } from '../../../sample-server/random';
import type { Message } from './types';

/**
 * All chance comes from one sequence, so a draw added, dropped or moved changes what follows it
 * for the same seed.
 */
export function diceOf(seed: number) {
  const next = repeatable(seed);
  const below = (limit: number) => Math.floor(next() * limit);
  return {
    below,
    chance: (share: number) => next() < share,
    pick: <Item>(list: readonly Item[]) => list[below(list.length)]!,
  };
}
export type Dice = ReturnType<typeof diceOf>;

/** The words of a text, each named by its run and its place in it: "r2.7". */
export const wordsOf = (text: unknown) => String(text ?? '').match(/r\d+\.\d+/g) ?? [];

/** All that one run sends: steps with text, thoughts, tools, sub-agents side by side, and questions to the user. */
export function composeRun(dice: Dice, run: string, conversation_id: string): Frame[] {
  const events: Omit<Frame, 'event_id'>[] = [];
  const told = { conversation_id, run_id: run };
  const steps = [{ id: `s-${run}-1`, text: '' }];
  const calls: { step_id: string; call_id: string }[] = [];
  // Counts through all steps of the run, so no two pieces carry the same word.
  let words = 0;
  const write = (step: { id: string; text: string }) => {
    words += 1;
    const content = `${run}.${words} `;
    const kind = dice.chance(0.7) ? 'text' : 'reasoning';
    if (kind === 'text') step.text += content;
    events.push({ type: 'agent_chunk', step_id: step.id, kind, content });
  };
  const call = (step: { id: string }) => {
    const started = { step_id: step.id, call_id: `t-${run}-${events.length}` };
    // The chance is drawn for the first step alone, so sub-agents start none of their own. Steps
    // stay in the list, which keeps their ids apart: with one step in run r1, the new one is
    // `s-r1-2`.
    const sub_step_id = step === steps[0] && dice.chance(0.4) ? `s-${run}-${steps.length + 1}` : undefined;
    events.push({
      type: 'tool_start',
      ...started,
      tool_name: 'x',
      ...(sub_step_id && { is_sub_agent: true, sub_step_id }),
    });
    calls.push(started);
    if (!sub_step_id) return;
    steps.push({ id: sub_step_id, text: '' });
    events.push({ type: 'agent_start', step_id: sub_step_id, parent_step_id: step.id });
  };
  // A question takes three frames. The `done` in the middle carries `waitsFor`, at which `TestRun`
  // stops; the `session` behind it is the first frame sent once the run goes on.
  const ask = (step: { id: string }) => {
    const interaction_id = `q-${run}-${events.length}`;
    const question = { interaction_id, kind: 'question', status: 'pending', step_id: step.id, ...told };
    events.push({ type: 'user_interaction_required', ...question, payload: { questions: [] } });
    events.push({ type: 'done', run_id: run, waitsFor: interaction_id, metadata: { awaiting_user_interaction: true } });
    events.push({ type: 'session', ...told });
  };

  events.push({ type: 'session', ...told });
  if (dice.chance(0.5)) events.push({ type: 'agent_pending' });
  events.push({ type: 'agent_start', step_id: steps[0]!.id });
  for (let left = 3 + dice.below(20); left > 0; left -= 1) {
    const step = dice.pick(steps);
    // Of thirty equal cases, 0 to 17 write, 18 to 23 start a call, 29 asks, and 24 to 28 end an
    // open call, or do nothing if none is open.
    const what = dice.below(30);
    if (what < 18) write(step);
    else if (what < 24) call(step);
    else if (what === 29) ask(step);
    else if (calls.length) {
      const [finished] = calls.splice(dice.below(calls.length), 1);
      events.push({ type: 'tool_result', ...finished, status: 'success', tool_output: 'o' });
    }
  }
  // Backwards, so that the sub-agents are done before the step that started them.
  for (const { id, text } of steps.toReversed()) {
    const type = id === steps[0]!.id ? 'agent_end' : 'sub_agent_done';
    events.push({ type, step_id: id, content: dice.chance(0.5) ? text : '' });
  }
  events.push({ type: 'done', run_id: run, final_step_id: steps[0]!.id });
  // Ids count from 1, so the id of the last frame received is also the number of frames that
  // `listen` has to skip: after id 3, `slice(3)` begins with id 4.
  return events.map((event, index) => ({ ...event, event_id: index + 1 }) as Frame);
}

/** What the server keeps of the frames sent so far. */
export const storedRun = (id: string, frames: readonly Frame[]) =>
  storedMessages(frames, `m-${id}`, 1, new Map()) as unknown as Message[];

type Stream = ReadableStreamDefaultController<Uint8Array>;

/**
 * The frames are fixed from the start and `sent` marks how far the run has come. It moves on
 * whether or not anyone listens; a late listener first gets the earlier frames. Cancelling merely
 * sets a flag: the next `advance` closes the streams.
 */
export class TestRun {
  sent = 0;
  isCancelled = false;
  /** The question that it waits for. */
  waitsFor?: string;
  /** The question has its answer; whoever gave it asks for the rest. */
  isAnswered = false;
  readonly #streams = new Set<Stream>();

  constructor(
    readonly id: string,
    readonly conversation: string,
    readonly frames: readonly Frame[],
    private readonly dice: Dice,
  ) {}

  get isStill(): boolean {
    return this.isCancelled || this.sent === this.frames.length || Boolean(this.waitsFor);
  }

  /** Sends so many frames more, unless it ends or has to wait. */
  advance(count: number): void {
    for (let left = count; left > 0 && !this.isStill; left -= 1) {
      const frame = this.frames[this.sent]!;
      this.sent += 1;
      // Set anew by each frame: the `done` of a question makes the run still and so ends the loop,
      // other frames clear it.
      this.waitsFor = frame.waitsFor as string | undefined;
      this.isAnswered = false;
      for (const stream of this.#streams) this.#write(stream, frame);
    }
    if (this.isStill) this.#end((stream) => stream.close());
  }

  /** Loses its listeners, with an error or, behind a proxy, in good order. */
  cut(): void {
    // Touches the listeners alone: `sent` stays, so a client can subscribe again and go on from
    // its last id.
    const isError = this.dice.chance(0.5);
    this.#end((stream) => (isError ? stream.error(new TypeError('network error')) : stream.close()));
  }

  listen(after: number, signal: AbortSignal | null | undefined): Response {
    const start = (stream: Stream) => {
      for (const frame of this.frames.slice(after, this.sent)) {
        // An answered question must not halt the client again, so the `done` that paused for it is
        // left out of the repeat. The question itself is still sent.
        const isPassed = frame.waitsFor && frame.waitsFor !== this.waitsFor;
        if (!isPassed) this.#write(stream, frame);
      }
      // A still run has nothing to send for now: the stream closes after the repeat and is not
      // kept.
      if (this.isStill) return stream.close();
      this.#streams.add(stream);
      // `delete` is false for a stream that has already ended, so only an open one fails with the
      // reason of the abort.
      signal?.addEventListener('abort', () => this.#streams.delete(stream) && stream.error(signal.reason));
    };
    return new Response(new ReadableStream({ start }));
  }

  /** In two pieces, and at times the whole frame twice. */
  #write(stream: Stream, frame: Frame): void {
    const bytes = new TextEncoder().encode(`data: ${JSON.stringify(frame)}\n\n`);
    // Neither piece is empty: for 10 bytes `below(9)` gives 0 to 8, and the cut lies at 1 to 9.
    const cut = 1 + this.dice.below(bytes.length - 1);
    stream.enqueue(bytes.subarray(0, cut));
    stream.enqueue(bytes.subarray(cut));
    if (frame.type !== 'done' && this.dice.chance(0.1)) stream.enqueue(bytes);
  }

  #end(end: (stream: Stream) => void): void {
    for (const stream of this.#streams) end(stream);
    this.#streams.clear();
  }
}

/** Takes the place of `fetch`. */
export class TestAgentService {
  readonly runs: TestRun[] = [];

  constructor(private readonly dice: Dice) {
    vi.stubGlobal('fetch', async (address: string, { body, signal }: RequestInit = {}) => {
      // Inside an async function this rejects the promise, as the real `fetch` does, instead of
      // throwing at the caller.
      signal?.throwIfAborted();
      const { pathname, searchParams } = new URL(address);
      const path = pathname.replace('/api/agents', '');
      const answer = this.#answer(path, searchParams, JSON.parse(String(body ?? '{}')), signal);
      // `undefined` from `#answer` becomes a 404; an empty list or object is truthy and goes out
      // with 200.
      return answer instanceof Response
        ? answer
        : Response.json(answer ?? { error: 'Run 不存在' }, { status: answer ? 200 : 404 });
    });
  }

  stored(conversation: string): Message[] {
    const runs = this.runs.filter((run) => run.conversation === conversation);
    return runs.flatMap(({ id, frames, sent }) => [
      { id: `u-${id}`, role: 'user', content: '问' },
      ...storedRun(id, frames.slice(0, sent)),
    ]);
  }

  #answer(path: string, query: URLSearchParams, body: Record<string, string>, signal: RequestInit['signal']): unknown {
    const [, family, id, what] = path.split('/');
    if (path === '/chat/stream/') {
      if (this.dice.chance(0.05)) return undefined;
      const run = `r${this.runs.length + 1}`;
      const conversation = body.conversation_id ?? `c-${run}`;
      this.runs.push(new TestRun(run, conversation, composeRun(this.dice, run, conversation), this.dice));
      return this.runs.at(-1)?.listen(0, signal);
    }
    if (path === '/chat/subscribe/') {
      const run = this.runs.find((entry) => entry.id === query.get('run_id'));
      // Without `last_event_id`, `Number(null)` is 0 and the repeat begins at the first frame.
      return run?.listen(Number(query.get('last_event_id')), signal);
    }
    if (path === '/chat/resume/') {
      const run = this.runs.find((entry) => entry.waitsFor === body.interaction_id && entry.isAnswered);
      // Must be cleared before `listen`: a run that waits counts as still, and its new stream
      // would close at once.
      if (run) run.waitsFor = undefined;
      return run?.listen(run.sent, signal);
    }
    if (path === '/chat/cancel/') {
      for (const run of this.runs) run.isCancelled ||= run.id === body.run_id;
      return {};
    }
    const waiting = this.runs.filter((run) => run.waitsFor && !run.isAnswered && !run.isCancelled);
    if (family === 'interactions') {
      const run = waiting.find((entry) => entry.waitsFor === id);
      if (run) run.isAnswered = true;
      // A question that has its answer, or whose run was cancelled, is not in `waiting` and gets a
      // 409.
      return run ? { status: 'submitted' } : Response.json({ status: 'submitted' }, { status: 409 });
    }
    if (what !== 'interactions') return [];
    // Finds the frame that put the question: the `done` after it bears the id as `waitsFor`, not
    // as `interaction_id`.
    return waiting
      .filter((run) => run.conversation === id)
      .map((run) => run.frames.find((frame) => frame.interaction_id === run.waitsFor));
  }
}
