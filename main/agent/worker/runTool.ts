import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { httpFetch } from '../../platform/http';
import type { LocalExecutionContext } from '../contracts';
import { buildToolMap, ServerBridge } from '../tools';
import { EarlierVersions } from '../tools/EarlierVersions';
import { packResult, type ToolResult } from './toolResult';

/** One tool with all that it needs to run: nothing else of the host reaches the process in which it does. */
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

/** A tool that is stopped may end what it has started; one that hears nothing any more is cut off after this time. */
export const STOP_PATIENCE_MS = 2000;

/** Runs a tool in the process that calls. */
export async function runTool(call: ToolCall, signal: AbortSignal): Promise<ToolResult> {
  const { server, toolName, outputFolder } = call;
  const { conversation_id, run_id = '' } = call.context;
  const versions = new EarlierVersions(join(outputFolder, 'replaced'), conversation_id || run_id);
  const context = { ...call.context, versions };
  const bridge = new ServerBridge(server.url, server.token, {
    deviceName: server.deviceName,
    fetch: httpFetch,
    log: console,
  });
  bridge.conversationId = context.conversation_id;
  const tool = buildToolMap(context, bridge, call.pythonHomes).get(toolName);
  if (!tool) throw new Error(`未知的本地工具: ${toolName}`);
  return packResult(toolName, await tool.execute(call.id, call.input, signal), context, outputFolder);
}

/**
 * Runs a tool in a process of its own. Nobody knows how large or how odd the files are that an agent looks at, and all
 * windows wait for the host's main thread; nor whether their drive still answers, and all threads of a process share the few
 * that wait for drives.
 */
export function runToolInProcess(call: ToolCall, signal: AbortSignal): Promise<ToolResult> {
  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    const child = spawn(process.execPath, [fileURLToPath(new URL('./toolProcess.js', import.meta.url))], {
      stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
      serialization: 'advanced',
      windowsHide: true,
    });
    let patience: NodeJS.Timeout | undefined;
    const stop = () => {
      child.send('stop', () => {});
      patience = setTimeout(() => {
        child.kill('SIGKILL');
        reject(new Error('The tool did not stop')); // a process that waits for a lost drive ends only when that is back
      }, STOP_PATIENCE_MS);
    };
    signal.addEventListener('abort', stop, { once: true });
    child.once('message', (answer: ToolAnswer) => {
      if ('error' in answer) reject(new Error(answer.error));
      else resolve(answer.result);
    });
    child.once('error', reject);
    // Its exit may be known before its last message.
    child.once('disconnect', () => {
      clearTimeout(patience);
      signal.removeEventListener('abort', stop);
      reject(new Error('The tool has ended without a result'));
    });
    child.send(call, () => {}); // the end of the connection tells of a process that has ended already
  });
}
