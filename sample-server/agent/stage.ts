import type { Account } from '../data/company';
import type { FormRecords } from '../data/formRecords';
import type { Passage } from '../routes/knowledgeBases';
import type { AgentRun } from './AgentRun';
import type { Resource } from './dashboards';
import type { WrittenCode } from './editors';
import type { Figures, Language } from './figures';

/** What the actors of a run may do besides writing. */
export interface Stage {
  message: string;
  scope: string;
  scopeContext: Record<string, unknown>;
  /** What the page names beside the question. */
  resources?: Resource[];
  /** What stands in the editor beside the assistant. */
  contextCode: string;
  /** Whoever has asked. */
  account: Account;
  /** The data that whoever has asked may see. */
  figures: Figures;
  /** What the documents say that this agent may use. Either it has bases of its own, or the user has chosen some. */
  passages(question: string): { found: Passage[]; isChosen: boolean };
  /** The records of a form. */
  form(id: unknown): FormRecords;
  /** The code of the assistants beside the editors of data sheets. */
  writeCode(): Promise<WrittenCode>;
  /** Runs a tool on the user's device and gives the members of its result event. */
  runOnDevice(tool: string, input: Record<string, unknown>): Promise<DeviceResult>;
  /** Waits for the user's answer to a question, or for the decision on a tool call. */
  ask(event: Record<string, unknown> & { type: string }, limitMs?: number): Promise<string>;
  /** What the user has answered to the last question, by the id of its parts. */
  answers: Record<string, { values?: string[]; text?: string }>;
}

/** A text in both languages of the client. */
export type Texts = Record<'zh' | 'en', string>;

/** The one of both that the user reads. */
export type Say = (zh: string, en: string) => string;

export const sayIn =
  (language: Language): Say =>
  (zh, en) =>
    ({ zh, en })[language];

export interface DeviceResult {
  status: 'success' | 'error';
  tool_output?: unknown;
  error_message?: string;
  /** The files that it made, or the only one. */
  artifact?: DeviceFile | DeviceFile[];
}

interface DeviceFile {
  artifact_id: string;
  name: string;
  size: number;
}

export type Script = (run: AgentRun, stage: Stage) => Promise<void>;

/** A digital employee answers in their own name, and so does each agent. */
export const speakerOf = ({ conversation: { digital_employee_info: employee, agent } }: AgentRun) =>
  String(employee?.nickname || employee?.name || agent?.name || 'Lumo');

export async function begin(run: AgentRun): Promise<string> {
  const step = run.idOf('s', 1);
  await run.emit({ type: 'session', conversation_id: run.conversation.id, run_id: run.id }, 0);
  await run.emit({ type: 'agent_pending', agent_display_name: speakerOf(run), message: '正在思考...' });
  await run.emit({ type: 'agent_start', step_id: step, agent_name: speakerOf(run), step_index: 0 });
  return step;
}

export const usage = (prompt: number, completion: number) => ({
  total_tokens: prompt + completion,
  prompt_tokens: prompt,
  completion_tokens: completion,
  context_size: 128000,
  detail: { history: Math.round(prompt * 0.62), tools: Math.round(prompt * 0.38) },
});

export async function finish(run: AgentRun, step: string, prompt = 2300, completion = 180): Promise<void> {
  await run.emit({ type: 'agent_end', step_id: step, content: '' });
  const metadata = { token_usage: usage(prompt, completion) };
  await run.end('completed', { message_id: `m-${run.number}-1`, final_step_id: step, metadata });
}

/** Questions that the user answers before the run goes on. `number` is one of its tool calls. */
export const questionEvent = (run: AgentRun, step: string, number: number, questions: object[]) => ({
  type: 'user_interaction_required',
  step_id: step,
  interaction_id: run.idOf('q', 1),
  kind: 'question',
  response_mode: 'resume',
  version: 1,
  status: 'pending',
  created_at: new Date().toISOString(),
  conversation_id: run.conversation.id,
  run_id: run.id,
  tool_call_id: run.idOf('t', number),
  payload: { questions },
});

/** Lets a tool run on the user's device and shows it in the answer, with the file that it made. */
export async function useDevice(
  run: AgentRun,
  { runOnDevice }: Stage,
  { step, number, tool, purpose, input }: DeviceCall,
): Promise<DeviceResult> {
  const call = { step_id: step, call_id: run.idOf('t', number), activity_id: run.idOf('a', number) };
  await run.emit({ type: 'tool_start', ...call, tool_name: tool, purpose, tool_input: JSON.stringify(input) });
  const started = Date.now();
  const { artifact, ...result } = await runOnDevice(tool, input);
  const duration = Math.round((Date.now() - started) / 100) / 10;
  await run.emit({ type: 'tool_result', ...call, ...result, duration });
  if (artifact) {
    const file_links = [artifact].flat().map(({ artifact_id, name, size }) => {
      return { filename: name, storage: 'local_device', artifact_id, size };
    });
    await run.emit({ type: 'message_files', step_id: step, file_links });
  }
  return result;
}

interface DeviceCall {
  step: string;
  /** Of the run's tool calls. */
  number: number;
  tool: string;
  purpose: string;
  input: Record<string, unknown>;
}
