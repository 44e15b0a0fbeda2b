import { setTimeout as wait } from 'node:timers/promises';
import type { EventStream } from '../streams';
import type { Frame, SampleConversation } from './records';
import { storedMessages } from './storedMessages';

export type RunStatus = 'running' | 'waiting' | 'completed' | 'failed' | 'cancelled';

export interface RunHost {
  /** Milliseconds between two frames. */
  pace: number;
  /** Sends one frame; tests cut and disturb it here. */
  write(stream: EventStream, frame: Frame): void;
  changed(run: AgentRun): void;
}

type Event = { type: string; [member: string]: unknown };

const STEP_ENDS = ['agent_end', 'sub_agent_done'];

/** One run of an agent: it goes on in memory, whoever listens. */
export class AgentRun {
  status: RunStatus = 'running';
  readonly frames: Frame[] = [];
  readonly #times = new Map<number, number>();
  readonly #streams = new Set<EventStream>();
  readonly #stop = new AbortController();
  #resumed?: () => void;

  constructor(
    readonly id: string,
    readonly number: number,
    readonly conversation: SampleConversation,
    readonly turn: number,
    readonly host: RunHost,
  ) {}

  get isOver(): boolean {
    return this.status === 'completed' || this.status === 'failed' || this.status === 'cancelled';
  }

  get signal(): AbortSignal {
    return this.#stop.signal;
  }

  /** An id that no other run has; the first run's are the shortest. */
  idOf(kind: string, number: number): string {
    return this.number === 1 ? `${kind}-${number}` : `${kind}-${this.number}-${number}`;
  }

  async emit(event: Event, pause = this.host.pace): Promise<void> {
    if (pause) await wait(pause, undefined, { signal: this.signal });
    this.signal.throwIfAborted();
    const frame: Frame = { ...event, event_id: this.frames.length + 1 };
    this.frames.push(frame);
    this.#times.set(frame.event_id, Date.now());
    if (STEP_ENDS.includes(event.type)) frame.timeline = this.#timelineOf(event.step_id);
    for (const stream of this.#streams) this.host.write(stream, frame);
  }

  /** With its times: who gets the answer all at once can't measure them. */
  #timelineOf(stepId: unknown): unknown {
    const messages = storedMessages(this.frames, '', this.turn, this.#times);
    return messages.find(({ step_id }) => step_id === stepId)?.metadata?.timeline;
  }

  async write(stepId: string, content: string, kind: 'text' | 'reasoning' = 'text', pause?: number): Promise<void> {
    await this.emit({ type: 'agent_chunk', step_id: stepId, kind, content }, pause);
  }

  /** Streams a longer text in small pieces, as a model does. */
  async type(stepId: string, content: string, kind?: 'text' | 'reasoning'): Promise<void> {
    for (const piece of content.match(/[\s\S]{1,6}/g) ?? []) {
      await this.write(stepId, piece, kind, Math.min(30, this.host.pace));
    }
  }

  /** Sends what came after an event, then whatever comes; a run that is over ends the stream. */
  attach(stream: EventStream, after = 0): void {
    const isStill = this.isOver || this.status === 'waiting';
    const last = this.frames.at(-1);
    for (const frame of this.frames) {
      // A "done" after which the run went on only paused it; sent again it would end the reading.
      const isPassed = frame.type === 'done' && !(isStill && frame === last);
      if (frame.event_id > after && !isPassed) this.host.write(stream, frame);
    }
    if (isStill) stream.close();
    else this.#listen(stream);
  }

  #listen(stream: EventStream): void {
    this.#streams.add(stream);
    stream.onClose(() => this.#streams.delete(stream));
  }

  /** Ends the present answer until `resume`. */
  async pause(metadata: Record<string, unknown>): Promise<void> {
    const resumed = new Promise<void>((resolve, reject) => {
      this.#resumed = resolve;
      this.signal.addEventListener('abort', () => reject(this.signal.reason), { once: true });
    });
    await this.end('waiting', { metadata });
    await resumed;
    await this.emit({ type: 'session', conversation_id: this.conversation.id, run_id: this.id });
  }

  /** Goes on; a client that asks for the rest gets it. */
  resume(stream?: EventStream): void {
    this.status = 'running';
    if (stream) this.#listen(stream);
    this.host.changed(this);
    this.#resumed?.();
  }

  async end(status: RunStatus, done: Record<string, unknown> = {}): Promise<void> {
    await this.emit({ type: 'done', run_id: this.id, ...done });
    this.status = status;
    this.#store();
    for (const stream of this.#streams) stream.close();
    this.host.changed(this);
  }

  /** Drops every connection as a lost network does. The run goes on. */
  cutStreams(): void {
    for (const stream of this.#streams) stream.cut();
  }

  cancel(): void {
    if (this.isOver) return;
    this.status = 'cancelled';
    this.#stop.abort();
    this.#store();
    for (const stream of this.#streams) stream.close();
    this.host.changed(this);
  }

  #store(): void {
    const { conversation, turn } = this;
    const earlier = conversation.messages.filter((message) => message.turn_id !== turn || message.role === 'user');
    const messages = storedMessages(this.frames, `m-${this.number}`, turn, this.#times);
    if (this.status === 'cancelled') {
      const notice = { interrupted: true, cancel_reason: '用户取消了本次对话' };
      const last = messages.findLast((message) => !message.parent_step_id);
      if (last) last.metadata = { ...last.metadata, ...notice };
      else {
        const created_at = new Date().toISOString();
        messages.push({
          id: `m-${this.number}`,
          role: 'assistant',
          content: '',
          created_at,
          turn_id: turn,
          metadata: notice,
        });
      }
    }
    // A run that was stopped late must not stand behind the next one.
    conversation.messages = [...earlier, ...messages].sort((one, other) => one.turn_id - other.turn_id);
    conversation.update_time = new Date().toISOString();
  }
}
