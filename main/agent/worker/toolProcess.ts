/** The entry of a process that runs one tool and ends with it. */
import { trustSystemCertificates } from '../../platform/systemCertificates';
import { runTool, STOP_PATIENCE_MS, type ToolAnswer, type ToolCall } from './runTool';

const stopping = new AbortController();
const stop = () => stopping.abort();

process.once('message', async (call: ToolCall) => {
  process.on('message', stop);
  const answer = await runTool(call, stopping.signal).then(
    (result): ToolAnswer => ({ result }),
    (error): ToolAnswer => ({ error: error instanceof Error ? error.message : String(error) }),
  );
  // A connection that is kept open would keep the process.
  if (process.connected) process.send?.(answer, () => process.exit());
  else process.exit();
});
// The client has ended, whatever the reason: what the tool has started ends too, and with it a tool that waits for a drive.
process.on('disconnect', () => {
  stop();
  setTimeout(() => process.kill(process.pid, 'SIGKILL'), STOP_PATIENCE_MS);
});
// The host decides when a tool is stopped, also when somebody ends the client at its terminal.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => {});
for (const output of [process.stdout, process.stderr]) output.on('error', () => {}); // nobody reads the log any more
trustSystemCertificates();
