import { type ChildProcess, spawn } from 'node:child_process';
import type { Readable } from 'node:stream';
import { BoundedOutput } from './BoundedOutput';

/** How long a killed process may take to let go of its pipes. */
const KILL_GRACE_MS = 500;

export interface ProcessRun {
  /** One command line for the system's shell, or a program with its arguments. */
  command: string;
  args?: string[];
  cwd?: string;
  env: NodeJS.ProcessEnv;
  timeoutMs: number;
  signal?: AbortSignal;
  /** Written to the standard input, which is then closed; without it the input stays open. */
  input?: string;
}

export interface ProcessResult {
  exitCode: number | null;
  signal: NodeJS.Signals | null;
  stdout: string;
  stderr: string;
  timedOut: boolean;
}

/**
 * Runs a process to its end. A time-out or a cancellation kills it together with everything that it started; what it
 * printed until then is the result.
 */
export function runProcess(run: ProcessRun): Promise<ProcessResult> {
  return new Promise((resolve, reject) => {
    run.signal?.throwIfAborted();
    const inGroup = process.platform !== 'win32';
    const child = spawn(run.command, run.args ?? [], {
      cwd: run.cwd,
      env: run.env,
      shell: !run.args,
      detached: inGroup,
      windowsHide: true,
    });
    const stdout = collect(child.stdout);
    const stderr = collect(child.stderr);
    let timedOut = false;
    let grace: NodeJS.Timeout | undefined;
    let ended = false;

    const finish = (exitCode: number | null, signal: NodeJS.Signals | null) => {
      if (ended) return;
      ended = true;
      clearTimeout(timer);
      clearTimeout(grace);
      run.signal?.removeEventListener('abort', kill);
      for (const stream of child.stdio) stream?.destroy();
      resolve({ exitCode, signal, stdout: stdout(), stderr: stderr(), timedOut });
    };
    const kill = () => {
      killTree(child, inGroup);
      // A child that left the group may hold the pipes open for ever.
      grace ??= setTimeout(() => finish(null, 'SIGKILL'), KILL_GRACE_MS);
    };
    const timer = setTimeout(() => {
      timedOut = true;
      kill();
    }, run.timeoutMs);
    run.signal?.addEventListener('abort', kill, { once: true });
    child.once('close', finish);
    child.once('error', (error) => {
      ended = true;
      clearTimeout(timer);
      run.signal?.removeEventListener('abort', kill);
      reject(error);
    });
    // A process that ends without reading its input is no failure.
    child.stdin.on('error', () => {});
    if (run.input !== undefined) child.stdin.end(run.input);
  });
}

function killTree(child: ChildProcess, inGroup: boolean): void {
  if (child.pid === undefined) return;
  if (!inGroup) {
    spawn('taskkill', ['/pid', String(child.pid), '/t', '/f'], { windowsHide: true }).on('error', () => child.kill());
    return;
  }
  try {
    process.kill(-child.pid, 'SIGKILL');
  } catch {
    child.kill('SIGKILL'); // the group is gone already
  }
}

/** Reads a stream to its end, so that the process never waits for us. */
function collect(stream: Readable): () => string {
  const output = new BoundedOutput();
  stream.on('data', (part: Buffer) => output.add(part));
  return () => output.text + output.note;
}
