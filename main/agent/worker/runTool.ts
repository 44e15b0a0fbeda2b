import { Worker } from 'node:worker_threads';
import { httpFetch } from '../../platform/http';
import type { LocalExecutionContext } from '../contracts';
import { buildToolMap, ServerBridge } from '../tools';
import { packResult, type ToolResult } from './toolResult';

/** One tool with all that it needs to run, in a form that passes from thread to thread. */
export interface ToolCall {
  id: string;
  toolName: string;
  input: Record<string, unknown>;
  context: LocalExecutionContext;
  server: { url: string; token: string; deviceName: string };
  /** Folders that may hold the client's "python" folder. */
  pythonHomes: string[];
  /** Where outputs stay that are too large to send. */
  outputFolder: string;
}

export type ToolAnswer = { result: ToolResult } | { error: string };

/** A tool that is stopped may end its processes; one that hears nothing any more is cut off after this time. */
const STOP_PATIENCE_MS = 2000;

/** Runs a tool in the thread that calls. */
export async function runTool(call: ToolCall, signal: AbortSignal): Promise<ToolResult> {
  const { context, server, toolName } = call;
  const bridge = new ServerBridge(server.url, server.token, {
    deviceName: server.deviceName,
    fetch: httpFetch,
    log: console,
  });
  bridge.conversationId = context.conversation_id;
  const tool = buildToolMap(context, bridge, call.pythonHomes).get(toolName);
  if (!tool) throw new Error(`未知的本地工具: ${toolName}`);
  return packResult(toolName, await tool.execute(call.id, call.input, signal), context, call.outputFolder);
}

/**
 * Runs a tool in a thread of its own. Nobody knows how large or how odd the files are that an agent looks at, and all
 * windows wait for the host's main thread.
 */
export function runToolInThread(call: ToolCall, signal: AbortSignal): Promise<ToolResult> {
  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    const thread = new Worker(new URL('./toolThread.js', import.meta.url), { workerData: call });
    let patience: NodeJS.Timeout | undefined;
    const stop = () => {
      thread.postMessage('stop');
      patience = setTimeout(() => void thread.terminate(), STOP_PATIENCE_MS);
    };
    signal.addEventListener('abort', stop, { once: true });
    thread.once('message', (answer: ToolAnswer) => {
      if ('error' in answer) reject(new Error(answer.error));
      else resolve(answer.result);
    });
    thread.once('error', reject);
    thread.once('exit', () => {
      clearTimeout(patience);
      signal.removeEventListener('abort', stop);
      reject(new Error('The tool has ended without a result'));
    });
  });
}
