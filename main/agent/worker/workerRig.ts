/** A worker for tests: the host's real stores and tools in a folder of the test's own, and only the windows missing. */
import { mkdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import type { AutomationTask, LocalToolConfirmationChange } from '../../../bridge/records';
import type { SampleInvocation, ToolCall } from '../../../sample-server/routes/localTools';
import { createSampleServer, type SampleServer } from '../../../sample-server/server';
import { SecureStore } from '../../host/SecureStore';
import { ServerManager } from '../../host/ServerManager';
import { SettingsStore } from '../../host/SettingsStore';
import { httpFetch } from '../../platform/http';
import type { HttpFetch, KeyValueStore } from '../contracts';
import { makeTestFolder, storesIn, testEncryption, testFiles } from '../testHost';
import { Workspaces } from '../workspace/Workspaces';
import { LocalToolWorker } from './LocalToolWorker';
import { runTool } from './runTool';

export class WorkerRig {
  readonly folder = makeTestFolder('worker');
  /** A registered local space. */
  readonly space = path.join(this.folder, 'space');
  readonly changes: LocalToolConfirmationChange[] = [];
  readonly lines: string[] = [];
  readonly servers = new ServerManager(storesIn(this.folder)('servers'), () => {});
  readonly secrets = new SecureStore({
    store: storesIn(this.folder)('secrets'),
    encryption: testEncryption,
    servers: this.servers,
  });
  readonly settings = new SettingsStore(storesIn(this.folder)('settings'), [this.space]);
  readonly tasks = new Map<string, AutomationTask>();
  readonly files = testFiles();
  readonly workspaces: Workspaces;
  http: HttpFetch = httpFetch;
  isDiskFull = false;
  worker: LocalToolWorker;

  constructor(readonly server: SampleServer) {
    mkdirSync(this.space);
    this.servers.add({ name: 'sample', url: server.url });
    this.secrets.setToken(server.loginByName('demo'));
    this.workspaces = new Workspaces({
      store: storesIn(this.folder)('workspaces'),
      userDataDir: this.folder,
      servers: this.servers,
      secrets: this.secrets,
      settings: this.settings,
      tasks: { getTask: (id) => this.tasks.get(id) },
      files: this.files,
    });
    this.worker = this.createWorker();
  }

  /** Starts the worker, and waits until it holds a stream. */
  async connect(): Promise<void> {
    const streams = () => this.server.control.streams(/stream/);
    const earlier = streams();
    this.worker.start();
    await expect.poll(() => streams().some((stream) => !earlier.includes(stream))).toBeTruthy();
  }

  /** The worker of the next start of the client. */
  async restart(): Promise<void> {
    await this.worker.stop();
    this.worker = this.createWorker();
    await this.connect();
  }

  /** Asks for a tool in the conversation "c1". The server has decided that the user need not be asked. */
  call(tool_name: string, args: Record<string, unknown>, more?: Partial<ToolCall>): SampleInvocation {
    const call = { tool_name, arguments: args, conversation_id: 'c1', requires_confirmation: false };
    return this.server.areas.localTools.call({ ...call, ...more });
  }

  bash(command: string, more?: Partial<ToolCall>): SampleInvocation {
    return this.call('Bash', { command }, more);
  }

  /** A file in the folder of the conversation "c1". */
  async file(name: string): Promise<string> {
    return path.join((await this.workspaces.prepareConversationWorkspace('c1')).cwd, name);
  }

  async close(): Promise<void> {
    await this.worker.stop();
    rmSync(this.folder, { recursive: true });
  }

  private openStore(name: string): KeyValueStore {
    const store = storesIn(this.folder)(name);
    return {
      get: (key) => store.get(key),
      set: (key, value) => {
        if (this.isDiskFull) throw new Error('ENOSPC: no space left on device, write');
        store.set(key, value);
      },
    };
  }

  private createWorker(): LocalToolWorker {
    const write = (text: unknown) => void this.lines.push(String(text));
    const log = { warn: write, error: write };
    return new LocalToolWorker({
      userDataDir: this.folder,
      clientVersion: '1.0.0',
      servers: this.servers,
      secrets: this.secrets,
      settings: this.settings,
      http: (address, options) => this.http(address, options),
      records: { openStore: (name) => this.openStore(name), encryption: testEncryption },
      workspaces: this.workspaces,
      files: this.files,
      tasks: { findTask: async (id) => this.tasks.get(String(id)), asOwnWork: (_task, _runId, work) => work() },
      pythonHomes: [],
      runTool,
      announceConfirmation: (change) => this.changes.push(change),
      say: String,
      log,
    });
  }
}

/** A test with a sample server and a worker that is not started yet. */
export const workerTest = test.extend<{ rig: WorkerRig }>({
  // biome-ignore lint/correctness/noEmptyPattern: the fixture's first argument names what it needs
  rig: async ({}, use) => {
    const server = createSampleServer({ seed: 'empty' });
    await server.listen();
    const rig = new WorkerRig(server);
    await use(rig);
    await rig.close();
    await server.close();
  },
});
