/*
 * Carries tool calls from agents to a user's device and brings the outcome back. A call is stored
 * and announced on the device's stream; the device then claims it, sends heartbeats and progress,
 * and reports an outcome, which settles the promise the caller waits on. A device must register
 * and open its stream first, because requests are matched against its token, worker and connection
 * epoch. Each claim raises a fencing token, so a report from an earlier claim is refused. The
 * returned control shares its maps and settings with the routes, so changes to it take effect at
 * once.
 */
import { createHash, randomUUID } from 'node:crypto';
import { type Reply, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import type { EventStream } from '../streams';

export interface DeviceRegistration {
  device_name: string;
  client_version: string;
  tool_names: string[];
  tool_schemas: { name: string; schema: Record<string, unknown> }[];
}

export interface SampleDevice {
  id: string;
  token: string;
  accountId: number;
  /** The worker that registered or opened the stream last, and the number of its connection. */
  worker: string;
  /**
   * Goes up whenever a stream is opened or renewEpochs runs. Registering again carries it over, so
   * the number of an earlier connection does not come back.
   */
  epoch: number;
  registration: DeviceRegistration;
  stream?: EventStream;
}

export interface ToolCall {
  /** Made up when it is absent. */
  id?: string;
  tool_name: string;
  arguments: Record<string, unknown>;
  conversation_id?: string;
  run_id?: string;
  automation_task_id?: string;
  local_access_mode?: string;
  requires_confirmation?: boolean;
  expires_at?: string;
  /**
   * When absent, the call belongs to no account: it is announced to all connected devices, and any
   * registered one may claim it.
   */
  accountId?: number;
  /**
   * Whoever asks sits at another machine: the user of this one is asked, whatever he has allowed. Everybody in the network
   * knows the password of the demo.
   */
  isFromAfar?: boolean;
}

export interface SampleOutcome {
  action: string;
  payload: Record<string, unknown>;
}

export interface SampleInvocation extends ToolCall {
  id: string;
  /**
   * Begins as pending, becomes awaiting_confirmation or claimed with a claim and running with the
   * first progress, and ends as the action of the outcome. A request to cancel does not change it.
   */
  status: string;
  cancel_requested: boolean;
  /** Counts the claims; only the holder of the last one may report. */
  fencing_token: number;
  version: number;
  /**
   * In milliseconds like Date.now(); the 0 it starts with means that nobody holds the invocation.
   */
  leaseUntil: number;
  claimedEpoch: number;
  progress: unknown[];
  /** The one outcome that counts. */
  outcome?: SampleOutcome;
  /** Settles with the outcome. */
  finished: Promise<SampleOutcome>;
}

export interface LocalToolsControl {
  /** Asks for a tool on the device of the account, as a running agent does. */
  call(call: ToolCall): SampleInvocation;
  /**
   * Only asks: the promise stays open until the device reports an outcome.
   */
  cancel(invocationId: string): void;
  /** Gives every connected device a new connection epoch on its open stream. */
  renewEpochs(): void;
  /** A claim holds for so long without a heartbeat. */
  leaseMs: number;
  /** Refuses outcomes of claims from before the device's current connection. */
  refusesOldClaims: boolean;
  invocations: Map<string, SampleInvocation>;
  devices: Map<string, SampleDevice>;
}

const OUTCOMES = ['completed', 'failed', 'rejected', 'cancelled'];
const refused = (status: number, error_code: string) =>
  reply(status, { error: `调用被拒绝：${error_code}`, error_code });

/** The services by which agents reach the tools on a user's device. */
export function localToolRoutes(server: SampleServer): LocalToolsControl {
  const devices = new Map<string, SampleDevice>();
  const invocations = new Map<string, SampleInvocation>();
  // The resolve functions of the promises, by invocation id; call puts them in and the outcome
  // route uses them.
  const settle = new Map<string, (outcome: SampleOutcome) => void>();

  const deviceOf = ({ query, headers, account }: SampleRequest): SampleDevice | undefined => {
    const device = devices.get(query.device_id ?? '');
    // The token alone is not enough, the account must match too. An unknown device, an old token
    // and a foreign account all give undefined.
    const isKnown = device?.token === headers['x-local-device-token'] && device?.accountId === account.id;
    return isKnown ? device : undefined;
  };
  const announce = (accountId: number | undefined, event: { type: string; invocation_id: string }) => {
    for (const device of devices.values()) {
      // A device without an open stream misses the event and has to find the invocation in the
      // pending list.
      if (accountId === undefined || device.accountId === accountId) device.stream?.send(event);
    }
  };
  const publish = (device: SampleDevice, type: string, { id, conversation_id }: SampleInvocation) =>
    server.areas.userEvents.publish(device.accountId, { type, conversation_id, invocation_id: id });

  /** Answers only the worker that holds the device's current connection. */
  const forDevice =
    (handler: (request: SampleRequest, device: SampleDevice) => unknown) =>
    (request: SampleRequest): unknown => {
      const device = deviceOf(request);
      if (!device) return refused(401, 'STALE_DEVICE_SESSION');
      if (request.query.worker_instance_id !== device.worker) return refused(409, 'STALE_WORKER');
      // Both sides must be equal numbers; a missing epoch turns into NaN, which equals nothing,
      // and is refused as stale.
      if (Number(request.query.connection_epoch) !== device.epoch) return refused(409, 'STALE_CONNECTION_EPOCH');
      return handler(request, device);
    };
  const forInvocation = (
    handler: (request: SampleRequest, invocation: SampleInvocation, device: SampleDevice) => unknown,
  ) =>
    forDevice((request, device) => {
      const invocation = invocations.get(request.params.id ?? '');
      // An invocation of another account is answered like an unknown one.
      const isTheirs = invocation && (invocation.accountId ?? device.accountId) === device.accountId;
      return isTheirs ? handler(request, invocation, device) : refused(404, 'INVOCATION_NOT_FOUND');
    });
  // Gives the refusal, or undefined when the claim holds. The clock is not looked at: a holder
  // whose lease has run out may go on until another claim raises the token.
  const holdsLease = (
    request: SampleRequest,
    invocation: SampleInvocation,
    device: SampleDevice,
  ): Reply | undefined => {
    if (request.body.fencing_token !== invocation.fencing_token) return refused(409, 'STALE_FENCING_TOKEN');
    if (invocation.claimedEpoch !== device.epoch) return refused(409, 'STALE_INVOCATION_CONNECTION');
    if (invocation.outcome) return refused(409, 'RUN_ALREADY_TERMINAL');
    return undefined;
  };

  server.post('/api/agents/local-tool-devices/register/', ({ body, account }) => {
    const id = String(body.device_id ?? '');
    if (!id || !Array.isArray(body.tool_schemas)) return reply(400, { error: '设备信息不完整' });
    // A new registration replaces the record and its token but keeps counting from the old epoch.
    const epoch = devices.get(id)?.epoch ?? 0;
    const token = randomUUID();
    const worker = String(body.worker_instance_id);
    devices.get(id)?.stream?.close();
    devices.set(id, { id, token, accountId: account.id, worker, epoch, registration: body as never });
    return { device_token: token };
  });

  server.get('/api/agents/local-tool-devices/stream/', (request) => {
    const device = deviceOf(request);
    if (!device) return refused(401, 'STALE_DEVICE_SESSION');
    const earlier = device.stream;
    const stream = request.events();
    // The new stream is stored before the earlier one is closed. Otherwise the close handler of
    // the old stream could not tell that it has been replaced.
    device.stream = stream;
    device.worker = request.query.worker_instance_id ?? '';
    // Raised before ready is sent, since the device must put this number into its next requests.
    // Those with the previous number are refused from here on.
    device.epoch += 1;
    earlier?.send({ type: 'superseded' });
    earlier?.close();
    stream.onClose(() => {
      // Closing a superseded stream must not clear the one that took its place.
      if (device.stream === stream) device.stream = undefined;
    });
    stream.send({ type: 'ready', connection_epoch: device.epoch });
  });

  // Lists what has no outcome yet, claimed or not. The arguments are left out; the device gets
  // them with the single invocation or the claim.
  server.get(
    '/api/agents/local-tool-invocations/pending/',
    forDevice((_request, device) =>
      [...invocations.values()]
        .filter(({ outcome, accountId }) => !outcome && (accountId ?? device.accountId) === device.accountId)
        .map(({ arguments: _arguments, ...invocation }) => describe(invocation)),
    ),
  );

  server.post(
    '/api/agents/local-tool-invocations/:id/claim/',
    forInvocation(({ body }, invocation, device) => {
      // A claim blocks others only while its connection is current and its lease runs. After a
      // reconnect from epoch 3 to 4 the invocation can be claimed at once, without waiting for the
      // lease to end.
      const isHeld = invocation.claimedEpoch === device.epoch && Date.now() < invocation.leaseUntil;
      if (invocation.outcome || invocation.cancel_requested) return refused(409, 'RUN_ALREADY_TERMINAL');
      if (isHeld) return refused(409, 'INVOCATION_CLAIMED');
      // Shuts out the previous holder, whose token no longer matches.
      invocation.fencing_token += 1;
      invocation.version += 1;
      invocation.claimedEpoch = device.epoch;
      invocation.leaseUntil = Date.now() + control.leaseMs;
      invocation.status = body.awaiting_confirmation ? 'awaiting_confirmation' : 'claimed';
      if (body.awaiting_confirmation) publish(device, 'local_invocation_awaiting', invocation);
      return describe(invocation);
    }),
  );

  server.get(
    '/api/agents/local-tool-invocations/:id/',
    forInvocation((_request, invocation) => describe(invocation)),
  );

  server.post(
    '/api/agents/local-tool-invocations/:id/heartbeat/',
    forInvocation((request, invocation, device) => {
      const refusal = holdsLease(request, invocation, device);
      if (refusal) return refusal;
      // Counts from now, not from the old end: with 30000 ms a heartbeat after 10 seconds moves
      // the end to 40 seconds after the claim.
      invocation.leaseUntil = Date.now() + control.leaseMs;
      return { status: invocation.status, cancel_requested: invocation.cancel_requested };
    }),
  );

  server.post(
    '/api/agents/local-tool-invocations/:id/progress/',
    forInvocation((request, invocation, device) => {
      const refusal = holdsLease(request, invocation, device);
      if (refusal) return refusal;
      // Must come before the status is overwritten: the first progress after a confirmation tells
      // the user's other views that the question is settled.
      if (invocation.status === 'awaiting_confirmation') publish(device, 'local_invocation_resolved', invocation);
      invocation.status = 'running';
      invocation.progress.push(request.body.progress);
      return {};
    }),
  );

  server.post(
    '/api/agents/local-tool-invocations/:id/grant-for-conversation/',
    forInvocation((request, invocation, device) => {
      const refusal = holdsLease(request, invocation, device);
      // Later calls of the same tool in this conversation find the grant and need no confirmation,
      // unless they come from afar.
      if (!refusal) server.areas.agentService.grant(String(invocation.conversation_id), invocation.tool_name);
      return refusal ?? {};
    }),
  );

  server.post(
    '/api/agents/local-tool-invocations/:id/:action/',
    forInvocation(({ params, body }, invocation, device) => {
      const action = params.action ?? '';
      // The token is taken off so that the payload holds the outcome alone and repeated deliveries
      // can be compared.
      const { fencing_token, ...payload } = body;
      if (!OUTCOMES.includes(action)) return refused(400, 'UNKNOWN_OUTCOME');
      // An unclaimed invocation has token 0, so a report without a token is accepted for it, but
      // not once it has been claimed.
      if ((fencing_token ?? 0) !== invocation.fencing_token) return refused(409, 'STALE_FENCING_TOKEN');
      // The hash covers the JSON text, so the order of keys counts: the device has to hash the
      // result as it is serialized here.
      if (action === 'completed' && payload.result_hash !== digest(payload.result))
        return refused(400, 'RESULT_BROKEN');
      // Applies only when switched on and only to claims. A repeated delivery goes on to the
      // comparison below even after a reconnect.
      if (control.refusesOldClaims && fencing_token && invocation.claimedEpoch !== device.epoch && !invocation.outcome)
        return refused(409, 'STALE_INVOCATION_CONNECTION');
      const outcome: SampleOutcome = { action, payload };
      // The answer to the first delivery may have been lost: the same outcome again is no conflict.
      if (invocation.outcome) {
        const isSame = JSON.stringify(invocation.outcome) === JSON.stringify(outcome);
        return isSame ? {} : refused(409, 'RESULT_CONFLICT');
      }
      // Outcome and status are written before the promise settles, so whoever waits for it finds
      // the record finished. Repeated deliveries have returned above and get no further than that.
      invocation.outcome = outcome;
      invocation.status = action;
      publish(device, 'local_invocation_resolved', invocation);
      settle.get(invocation.id)?.(outcome);
      return {};
    }),
  );

  const control: LocalToolsControl = {
    leaseMs: 30_000,
    refusesOldClaims: false,
    invocations,
    devices,
    // isFromAfar is taken out here and so never reaches the record or the device; it shows only as
    // requires_confirmation, where it outweighs a grant.
    call({ isFromAfar = false, ...call }) {
      const { id = randomUUID() } = call;
      const granted = server.areas.agentService.grantsOf(String(call.conversation_id));
      const isGranted = granted.some(({ tool_name }) => tool_name === call.tool_name);
      // The function given to Promise runs at once, so the resolver is in place before a device
      // can hear of the call.
      const finished = new Promise<SampleOutcome>((resolve) => settle.set(id, resolve));
      // The order of members decides: a given expires_at replaces the ten minutes, while the
      // members after the spread cannot be set by the call.
      const invocation: SampleInvocation = {
        expires_at: new Date(Date.now() + 10 * 60_000).toISOString(),
        ...call,
        requires_confirmation: isFromAfar || (isGranted ? false : call.requires_confirmation),
        id,
        status: 'pending',
        cancel_requested: false,
        fencing_token: 0,
        version: 1,
        leaseUntil: 0,
        claimedEpoch: 0,
        progress: [],
        finished,
      };
      // Stored before it is announced, because the device asks for the id as soon as it gets the
      // event.
      invocations.set(id, invocation);
      announce(call.accountId, { type: 'invocation_available', invocation_id: id });
      return invocation;
    },
    cancel(id) {
      const invocation = invocations.get(id);
      // Once there is an outcome a cancel changes nothing and is not announced.
      if (!invocation || invocation.outcome) return;
      invocation.cancel_requested = true;
      announce(invocation.accountId, { type: 'cancel_requested', invocation_id: id });
    },
    // Stream, worker and token stay; only the number changes. Requests with the old number get
    // STALE_CONNECTION_EPOCH until the device uses the new one, and claims made under it no longer
    // count as held.
    renewEpochs() {
      for (const device of devices.values()) {
        if (!device.stream) continue;
        device.epoch += 1;
        device.stream.send({ type: 'ready', connection_epoch: device.epoch });
      }
    },
  };
  return control;
}

/** What the device is told of an invocation. */
function describe(invocation: Partial<SampleInvocation>) {
  const { finished, progress, outcome, leaseUntil, claimedEpoch, accountId, ...told } = invocation;
  // Token 0 turns into undefined and drops out of the JSON, so an unclaimed invocation shows none.
  return { ...told, fencing_token: told.fencing_token || undefined };
}

function digest(result: unknown): string {
  return createHash('sha256').update(JSON.stringify(result)).digest('hex');
}
