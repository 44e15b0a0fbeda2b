/*
 * Carries out a task by posting its prompt to the server's own chat route in the name of the
 * conversation's owner. `workOn` reads the streamed answer, finds the run it started and looks at
 * it until it is over, then turns its status into a `TaskResult`. Where `questionIn` finds a
 * question inside the prompt, only that is asked, and `leaveFile` afterwards delivers the
 * conversation's last file and reports on it in a further message.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { SampleServer } from '../server';
import type { Item } from './Catalog';
import { languageOf } from './figures';
import { fileNameIn, questionIn } from './fileWish';
import type { SampleConversation } from './records';
import { type Say, sayIn } from './stage';

const LOOK_MS = 300;

export interface TaskResult {
  status: 'success' | 'failed' | 'cancelled';
  error_message?: string;
}

/** Works on a task by the road of any message, so that it can do what a conversation can, and waits for its user there. */
export async function workOn(server: SampleServer, task: Item, conversation: SampleConversation): Promise<TaskResult> {
  const prompt = String(task.prompt ?? '');
  const say = sayIn(languageOf(prompt));
  const owner = server.areas.accounts.everybody.find(({ id }) => id === conversation.owner);
  if (!owner || !prompt.trim()) return { status: 'failed', error_message: say('任务没有内容', 'The task is empty') };
  const question = questionIn(prompt);
  const token = server.login(owner);
  const headers = { authorization: `token ${token}`, 'content-type': 'application/json' };
  const message = { message: question ?? prompt, conversation_id: conversation.id, agent_id: task.agent };
  const body = JSON.stringify({ ...message, llm_model_id: task.llm_model });
  const answer = await fetch(`${server.url}/api/agents/chat/stream/`, { method: 'POST', headers, body });
  conversation.title = String(task.name); // a first message gives its own
  // The stream is read to its end before the token made for this one request expires.
  await answer.text();
  server.expire(token);
  // Runs are matched by the identity of the conversation object, and the last match is the newest
  // in the map.
  const run = [...server.areas.agentChat.runs.values()].findLast((one) => one.conversation === conversation);
  // There is no time limit here. `ref: false` keeps the timer from holding the Node process open.
  while (run && !run.isOver) await wait(LOOK_MS, undefined, { ref: false });
  if (run?.status === 'cancelled') return { status: 'cancelled' };
  if (run?.status !== 'completed') {
    // A call that started no run ends here too; with no error frame to quote, the HTTP status text
    // is the reason.
    const failure = run?.frames.findLast(({ type }) => type === 'error')?.message;
    return { status: 'failed', error_message: String(failure ?? answer.statusText) };
  }
  if (question === undefined) return { status: 'success' };
  // The run was given the bare question, so the user's message gets the whole prompt back.
  conversation.messages.find(({ role }) => role === 'user')!.content = prompt;
  // What is left beside `text` and `isRefused`, namely `file_links` if present, becomes the
  // message's metadata.
  const { text: content, isRefused, ...metadata } = await leaveFile(server, task, conversation, say);
  const told = { id: `${run.id}-file`, role: 'assistant' as const, content, content_type: 'text', metadata };
  conversation.messages.push({ ...told, created_at: new Date().toISOString(), turn_id: run.turn });
  // Whoever looks at the list of runs alone must not take the file for written.
  return isRefused ? { status: 'failed', error_message: content } : { status: 'success' };
}

/** The table behind the answer as a file: beside the answer, or where the task runs. Says so where there is none. */
async function leaveFile(
  server: SampleServer,
  task: Item,
  { id, owner, files = {} }: SampleConversation,
  say: Say,
): Promise<{ text: string; isRefused?: true; file_links?: object[] }> {
  const refused = (reason: string) => {
    return { text: `${say('没有写入文件：', 'No file was written: ')}${reason}`, isRefused: true } as const;
  };
  const [path = '', content] = Object.entries(files).at(-1) ?? [];
  // Only `undefined` means that there is no file, so an empty one still counts.
  if (content === undefined) return refused(say('没有找到可以写入的数据。', 'there are no data for it.'));
  // Keeps what follows the last slash: "out/q1.csv" becomes "q1.csv".
  const made = path.replace(/^.*\//, '');
  if (task.execution_target !== 'client') {
    return { text: say(`文件“${made}”在上面的回答里。`, `The file “${made}” is in the answer above.`) };
  }
  const { devices, call } = server.areas.localTools;
  const isOnline = [...devices.values()].some(({ accountId, stream }) => accountId === owner && stream);
  if (!isOnline) return refused(say('您的电脑没有连接。', 'your computer is not connected.'));
  const name = fileNameIn(String(task.prompt)) ?? made;
  // Waits until the call on the owner's computer is finished. Its expiry lies 300,000 ms, five
  // minutes, ahead, and only full access leaves out the confirmation.
  const { action, payload } = await call({
    ...{ tool_name: 'Write', arguments: { path: name, content }, conversation_id: id, accountId: owner },
    automation_task_id: task.id,
    requires_confirmation: task.access_mode === 'full' ? undefined : true,
    local_access_mode: String(task.access_mode ?? 'default'),
    expires_at: new Date(Date.now() + 5 * 60_000).toISOString(),
  }).finished;
  // Any other outcome is a refusal, explained by its message or else by the bare action name.
  if (action !== 'completed') return refused(String(payload.error_message ?? action));
  const { artifact } = payload as { artifact?: { artifact_id: string; name: string; size: number } };
  const links = artifact && [
    { filename: artifact.name, storage: 'local_device', artifact_id: artifact.artifact_id, size: artifact.size },
  ];
  return { text: say(`已写入文件“${name}”。`, `“${name}” is written.`), ...(links && { file_links: links }) };
}
